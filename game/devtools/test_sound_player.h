// A dummy that carries the tested weapon. The local player has only the weapon, others also have a vehicle and a rider.
#pragma once
#include "game/battle/weapons/weapon.h"
#include "game/devtools/test_sound.h"
#include "game/foundation/mono_behaviour_object.h"

class TestSoundPlayer : public MonoBehaviourObject {
public:
    enum class SubPositionType { NONE = -1, LONG, MIDDLE, SHORT };
    Ref<Weapon> weapon;
    Ref<Object> root;             // placed according to subPositionType
    Ref<Object> objectCahracter;  // the rider's template
    CommonDefine::Team team{};
    SubPositionType subPositionType = SubPositionType::MIDDLE;
    FIELDS(weapon, root, objectCahracter, team, subPositionType)
    OPERATIONS(Ready, Pull, Shot, Reload, StopSound)

    void SetWeapon(CommonDefine::eWeaponType type);
    void SetPosition(TestSound::PositionType type);
    void Ready();
    void Pull();
    void Shot();
    void Reload();
    void StopSound();

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    bool IsUser() const { return team == CommonDefine::Team::USER; }
    void SeatRider(const Ref<Object>& vehicle);
    Routine LoadWeapon(int32_t type);

    SubPositionType m_prevSubPositionType = SubPositionType::NONE;
    Ref<Object> m_weaponParent;  // null while the vehicle loads
    Ref<ClipPlayer> m_characterAnimation;
    TestSound::PositionType m_positionType = TestSound::PositionType::NONE;
    Vector3 m_rootBasePosition{0, 0, 0};
};
NAMES(TestSoundPlayer::SubPositionType, NONE, LONG, MIDDLE, SHORT)
