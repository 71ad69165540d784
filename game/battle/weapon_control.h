// The own weapons as the thumb uses them: change, pull, shoot, raise the shield.
#pragma once
#include <functional>
#include <string_view>

#include "core/maths.h"
#include "core/type.h"
#include "game/foundation/concern_of.h"
#include "game/refdata/common_enums.h"
#include "world/object.h"

class Arm;
class GameManager;
class Shield;
class Weapon;
class WeaponSystem;

class WeaponControl : public ConcernOf<GameManager, WeaponControl> {
public:
    struct Hands {
        Ref<WeaponSystem> m_weaponSystem;
        Ref<Arm> m_arm;
        FIELDS(m_weaponSystem, m_arm)
    } hands;
    Ref<Weapon> m_weapon;  // in front of the lens now
    bool ZoomFinish = false;
    float PullAnimationTime = 0, RELOAD_SPEED = 1;

    void Pull(bool isControl);
    void Shoot();
    bool ChangeCombat(CommonDefine::eCombatType slot, std::function<void()> done = {}, bool immediate = false,
                      bool isFirst = false, bool isAuto = false);
    void CheckAndChangeWeapon(float delaySeconds);  // to the first that can be used
    void ReloadShield(bool isAutoChange);
    void RotationVelocity(Vector3 drag);
    float PlayArmAnimation(std::string_view clip, float speed, bool crossFade);
    void ArmAttachChild(const Ref<Object>& weapon);
    void ArmAttachAxeChild(const Ref<Object>& weapon);
    void ArmAttachShotGun(const Ref<Object>& weapon);
    void ArmAttachCrossBow(const Ref<Object>& weapon);
    bool HasScope() const;
    Ref<Shield> WeaponShield() const;
};
