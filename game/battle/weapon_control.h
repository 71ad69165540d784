// The own weapons as the thumb uses them: change, pull, shoot, raise the shield.
#pragma once
#include <functional>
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
    bool immediate = false;  // asks nothing: what is held already is taken up anew
    bool isFirst = false;    // of the battle or of a life: the rider says nothing about it
    bool isAuto = false;     // the server knows of it
    std::function<void()> done = {};
};

class WeaponControl : public ConcernOf<GameManager, WeaponControl> {
public:
    struct Hands {
        Ref<WeaponSystem> m_weaponSystem;
        Ref<Arm> m_arm;
        Ref<AudioClip> m_audioChangeWeapon;
        FIELDS(m_weaponSystem, m_arm, m_audioChangeWeapon)
    } hands;
    // In the player's hand, before the lens. What he holds is known here alone: slots, buttons and the participant ask,
    // and only `WeaponSystem::ChangeWeapon` writes it.
    Ref<Weapon> m_weapon;
    bool ZoomFinish = false, IsZoom = false;
    float PullAnimationTime = 0, RELOAD_SPEED = 1;
    Event<> onCancel;  // the player has let go before it was drawn: the tutorial explains it

    void Pull(bool isControl);  // each frame while the thumb is down; `isControl`: it is on the fire button
    void Shoot();
    void RotationVelocity(Vector3 drag);

    // By the player's wish. False when it is refused: stunned or dead, or a slot that can't be had now.
    bool ChangeCombat(CommonDefine::eCombatType slot, const WeaponChange& how = {});
    void ChangeToUsable();                          // the first that he can use, or an empty hand
    void CheckAndChangeWeapon(float delaySeconds);  // the same, when what he holds by then can't be used
    void Rearm();                                   // at a rebirth: all loaded, the first one in the hand
    Ref<Weapon> WeaponInUse() const;                // in the hand; behind a raised shield the one that comes back
    bool HasScope() const;
    bool IsAiming() const;                                           // a gun is drawn, or about to be
    std::vector<CommonDefine::eWeaponType> RecommendWeapon() const;  // by what clings to the enemies

    void TakeForcedWeapon(int32_t serverWeaponID);  // what the held one turns into, until the server ends it
    void DropForcedWeapon();

    Ref<Shield> WeaponShield() const;
    using AutoChange = Flag<struct AutoChangeTag>;
    static constexpr AutoChange AUTO_CHANGE = true;
    // It rests; with AUTO_CHANGE once it is laid down, whatever state he is in.
    void ReloadShield(AutoChange isAutoChange = false);
    float ShieldRest() const;  // how much of that is left, 1 to 0

    float PlayArmAnimation(std::string_view clip, float speed = 1, bool crossFade = false);
    void ArmAttachChild(const Ref<Object>& weapon);
    void ArmAttachAxeChild(const Ref<Object>& weapon);
    void ArmAttachShotGun(const Ref<Object>& weapon);
    void ArmAttachCrossBow(const Ref<Object>& weapon);
    void ShowArm(bool on);  // what it holds is made ready then

protected:
    void StepHands();  // each frame

private:
    void BeginPull(NetworkPlayer& player);
    void TurnAfterShot();
    void ShootWeapon();
    Routine CoFreezeAfterShot(float delay);
    bool TakeUp(CommonDefine::eCombatType slot, const WeaponChange& how);
    CommonDefine::eCombatType FirstUsable() const;
    void ResetRushView();
    void LowerShield(NetworkPlayer& player);
    void RaiseShield(NetworkPlayer& player, CommonDefine::eCombatType before);

    double m_shieldReady = 0;  // when it has rested
    Vector3 m_turn{0, 0, 0};   // steps of the thumb during a shot
};
