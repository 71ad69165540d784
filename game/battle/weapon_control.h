// The own weapons as the thumb uses them: change, pull, shoot, raise the shield.
#pragma once
#include <functional>
#include <string_view>
#include <vector>

#include "core/event.h"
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

class WeaponControl : public ConcernOf<GameManager, WeaponControl> {
public:
    struct Hands {
        Ref<WeaponSystem> m_weaponSystem;
        Ref<Arm> m_arm;
        Ref<AudioClip> m_audioChangeWeapon;
        FIELDS(m_weaponSystem, m_arm, m_audioChangeWeapon)
    } hands;
    Ref<Weapon> m_weapon;  // in front of the lens now
    bool ZoomFinish = false, IsZoom = false;
    float PullAnimationTime = 0, RELOAD_SPEED = 1;
    Event<> onCancel;  // the player has let go before it was drawn: the tutorial explains it

    void Pull(bool isControl);  // each frame while the thumb is down; `isControl`: it is on the fire button
    void Shoot();
    void RotationVelocity(Vector3 drag);
    // False when it is refused: stunned, or a slot that can't be had now.
    bool ChangeCombat(CommonDefine::eCombatType slot, std::function<void()> done = {}, bool immediate = false,
                      bool isFirst = false, bool isAuto = false);
    void CheckAndChangeWeapon(float delaySeconds);  // to the first that can be used
    void ReloadShield(bool isAutoChange);
    Ref<Shield> WeaponShield() const;
    bool HasScope() const;
    std::vector<CommonDefine::eWeaponType> RecommendWeapon() const;  // by what clings to the enemies

    float PlayArmAnimation(std::string_view clip, float speed, bool crossFade);
    void ArmAttachChild(const Ref<Object>& weapon);
    void ArmAttachAxeChild(const Ref<Object>& weapon);
    void ArmAttachShotGun(const Ref<Object>& weapon);
    void ArmAttachCrossBow(const Ref<Object>& weapon);
    void ShowArm(bool on);

private:
    void BeginPull(NetworkPlayer& player);
    void ShootWeapon();
    Routine CoFreezeAfterShot(float delay);
    void ResetRushView();
    void LowerShield(NetworkPlayer& player);
    void RaiseShield(NetworkPlayer& player, CommonDefine::eCombatType before);
    Routine CoReloadShield();
    void ChangeToUsable();
};
