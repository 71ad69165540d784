/*
 * Checks two static helpers without building a world: the lookup from a hit object's name to a
 * damage part, and the angles at which several arrows leave one bow.
 */
#include "game/battle/weapons/projectile.h"

#include "game/battle/weapons/multi_bows.h"
#include "tests/game/battle/weapons/shooting_range.h"

using CommonDefine::eDamageParts;

TEST(Projectile, FindsTheDamagedPartByTheHitObjectsName) {
    // The last name has no suffix and must fall back to the body.
    const std::pair<const char*, eDamageParts> cases[] = {{"car door_back", eDamageParts::CAR_DOOR},
                                                          {"car back", eDamageParts::CAR_BACK},
                                                          {"car windshield", eDamageParts::CAR_WIND_SHIELD},
                                                          {"car", eDamageParts::CAR_BODY}};
    for (const auto& [name, part] : cases) EXPECT_EQ(Projectile::GetDamagePart(name), part) << name;
}

TEST(MultiArrow, SpreadsItsArrowsSymmetrically) {
    using Fan = std::vector<float>;
    // 15 is the widest angle, not the gap between neighbours: five arrows stand at 0, 7.5 and 15
    // degrees to both sides. Order counts too, since the vectors are compared element by element.
    const std::pair<int, Fan> cases[] = {{0, {}},
                                         {1, {0}},
                                         {2, {7.5f, -7.5f}},
                                         {3, {0, 15, -15}},
                                         {4, {7.5f, -7.5f, 15, -15}},
                                         {5, {0, 7.5f, -7.5f, 15, -15}}};
    for (const auto& [count, angles] : cases) EXPECT_EQ(MultiArrow::Angles(count, 15), angles) << count;
}
