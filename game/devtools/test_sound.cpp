/*
 * Applies the chosen weapon and position to the dummies. On each frame it compares both settings
 * with the values applied last, so NextWeapon and NextPosition only change a setting and OnFrame
 * does the rest.
 */
#include "game/devtools/test_sound.h"

#include "game/devtools/test_models.h"
#include "game/devtools/test_sound_player.h"

COMPONENT(TestSound, Component)

static constexpr float HALF_DISTANCES[] = {240, 150, 100, 70, 8};  // half the distance between sides, by PositionType
static constexpr float POS[] = {0, 180, -180};                     // x of each dummy on a side

void TestSound::NextWeapon() { weaponType = CommonDefine::eWeaponType(WeaponAfter(int32_t(weaponType))); }
void TestSound::NextPosition() {
    // MELEE, the last value, wraps to INTRO; NONE is -1, so it also leads to INTRO.
    positionType = positionType == PositionType::MELEE ? PositionType::INTRO : PositionType(int(positionType) + 1);
}

void TestSound::OnFrame() {
    if (weaponType > CommonDefine::eWeaponType::TOTAL && weaponType != m_prevWeaponType) {
        for (const auto* players : {&teamList, &enmeyList})
            for (const Ref<TestSoundPlayer>& player : *players)
                if (player) player->SetWeapon(weaponType);
        m_prevWeaponType = weaponType;
    }
    // NONE must stop here, since -1 can't index the distances.
    if (positionType == m_prevPositionType || positionType == PositionType::NONE) return;
    // SHORT has index 3 and gives 70, which puts the sides at -70 and 70, 140 apart.
    const float halfDistance = HALF_DISTANCES[size_t(positionType)];
    PlacePlayers(teamList, -halfDistance);
    PlacePlayers(enmeyList, halfDistance);
    m_prevPositionType = positionType;
}

void TestSound::PlacePlayers(const std::vector<Ref<TestSoundPlayer>>& players, float depth) const {
    for (size_t i = 0; i < players.size() && i < std::size(POS); ++i) {
        // An empty entry still uses up its place, so the others keep their x.
        if (!players[i]) continue;
        players[i]->_localPosition({POS[i], 0, depth});
        players[i]->SetPosition(positionType);
    }
}
