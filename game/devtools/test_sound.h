// Lets developers hear a weapon from several distances and directions: up to three dummies on each side carry it.
#pragma once
#include <vector>

#include "game/refdata/common_enums.h"
#include "world/component.h"

class TestSoundPlayer;

class TestSound : public Component {
public:
    enum class PositionType { NONE = -1, INTRO, LONG, MIDDLE, SHORT, MELEE };
    // These two can be changed while the scene runs.
    CommonDefine::eWeaponType weaponType = CommonDefine::eWeaponType::TOTAL;  // TOTAL: no weapon yet
    PositionType positionType = PositionType::INTRO;
    std::vector<Ref<TestSoundPlayer>> teamList, enmeyList;
    FIELDS(weaponType, positionType, teamList, enmeyList)
    OPERATIONS(NextWeapon, NextPosition)

    void NextWeapon();
    void NextPosition();

protected:
    void OnFrame() override;

private:
    void PlacePlayers(const std::vector<Ref<TestSoundPlayer>>& players, float depth) const;
    CommonDefine::eWeaponType m_prevWeaponType = CommonDefine::eWeaponType::TOTAL;
    PositionType m_prevPositionType = PositionType::NONE;
};
NAMES(TestSound::PositionType, NONE, INTRO, LONG, MIDDLE, SHORT, MELEE)
