// Controls the local player's weapons: change, aim, shoot, raise the shield.
#pragma once
#include <string_view>
#include <vector>

#include "core/event.h"
#include "core/flag.h"
#include "core/maths.h"
#include "core/type.h"
#include "game/foundation/concern_of.h"
#include "game/refdata/common_enums.h"
#include "world/object.h"
#include "world/routine.h"

class Arm;
class AudioClip;
class GameManager;
class NetworkPlayer;
class Shield;
class Weapon;
class WeaponSystem;

struct WeaponChange {
    bool immediate = false;  // skips `IsChange`, so it also equips the held weapon again
    bool isMute = false;     // without the rider's voice
    bool isUnsent = false;   // the server isn't notified, except about the shield
};

class WeaponControl : public ConcernOf<GameManager, WeaponControl> {
public:
    struct Hands {
        Ref<WeaponSystem> m_weaponSystem;
        Ref<Arm> m_arm;
        Ref<AudioClip> m_audioChangeWeapon;
        FIELDS(m_weaponSystem, m_arm, m_audioChangeWeapon)
    } hands;
    // The first-person weapon in the local player's hand. Only `WeaponSystem::ChangeWeapon` sets it. Read it here
    // instead of storing a copy elsewhere.
    Ref<Weapon> m_weapon;
    bool ZoomFinish = false, IsZoom = false;
    float PullAnimationTime = 0, RELOAD_SPEED = 1;
    Event<> onShotCancelled;  // for the tutorial

    // Called each frame during a touch. `isOnFireButton` is always false, because there is no fire button.
    void Pull(bool isOnFireButton);
    void Shoot();
    void RotationVelocity(Vector3 drag);

    // Returns false if the player is stunned or dead, or if the slot is unusable or already selected.
    bool ChangeCombat(CommonDefine::eCombatType slot, const WeaponChange& change = {});
    void ReplaceWeapon();                           // calls ChangeCombat with the first usable slot
    void CheckAndChangeWeapon(float delaySeconds);  // calls ReplaceWeapon after a delay, if still needed
    void ReloadAllWeapons();                        // at a rebirth: reloads all weapons and equips the first one
    Ref<Weapon> CurrentAttackWeapon() const;        // the held weapon; while the shield is raised, the previous one
    bool HasScope() const;
    bool IsAiming() const;                                           // from touch to shot, if the weapon is ranged
    std::vector<CommonDefine::eWeaponType> RecommendWeapon() const;  // weapons that suit the enemies' debuffs

    void EquipForcedWeapon(int32_t serverWeaponID);  // replaces the held weapon until the server takes it back
    void RemoveForcedWeapon();

    Ref<Shield> WeaponShield() const;
    using WithLowering = Flag<struct WithLoweringTag>;
    static constexpr WithLowering WITH_LOWERING = true;
    // Starts a raised shield's recharge. WITH_LOWERING also lowers it, even during a stun or at death.
    void ReloadShield(WithLowering withLowering = false);
    float ShieldCooldown() const;  // remaining share of the recharge, 1 to 0

    float PlayArmAnimation(std::string_view clip, float speed = 1, bool crossFade = false);
    void ArmAttachChild(const Ref<Object>& weapon);
    void ArmAttachAxeChild(const Ref<Object>& weapon);
    void ArmAttachShotGun(const Ref<Object>& weapon);
    void ArmAttachCrossBow(const Ref<Object>& weapon);
    void ShowArm(bool on);  // when the arm appears again, the held weapon gets ready

protected:
    void StepHeldWeapon();  // called each frame

private:
    void BeginPull(NetworkPlayer& player);
    void ShootWeapon();
    Routine CoFreezeAfterShot(float delay);
    bool Equip(CommonDefine::eCombatType slot, const WeaponChange& change);
    CommonDefine::eCombatType UsableSlot() const;
    void ResetRushView();
    void LowerShield(NetworkPlayer& player);
    void RaiseShield(NetworkPlayer& player, CommonDefine::eCombatType previousSlot);

    double m_shieldReadyTime = 0;  // game time at which the shield has recharged
};
