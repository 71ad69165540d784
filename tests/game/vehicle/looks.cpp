// Pictures of the vehicles in their arenas, and what must be there for them.
#include "race_world.h"
#include "tests/game/look.h"
#include "world/clip.h"

using CommonDefine::Team;

TEST(Looks, EveryArenaHasGroundAndScenery) {
    // Counts on across the arenas: 7 arenas with 3 vehicles each make 21, so each of the seven IDs
    // is used three times.
    int vehicle = 0;
    // The last pair has no ground name, and its picture is called "arena_none".
    for (const auto& [ground, arena] : {std::pair("desert_sand", 101), std::pair("desert_asphalt", 101),
                                        std::pair("winter_snow", 102), std::pair("winter_asphalt", 102),
                                        std::pair("jungle_grass", 103), std::pair("jungle_water", 103),
                                        std::pair("", 101)}) {
        RaceWorld race(ground, arena);
        const Ref<CircleBackground> ring = race.world->Find<CircleBackground>();
        ASSERT_TRUE(ring) << ground;
        // Places the three at x = -75, 0 and 75, side by side at the same distance.
        float x = -75;
        for (int i = 0; i < 3; ++i, x += 75) {
            // The remainder is taken before the sum, so a count of 8 gives 5000001.
            VehicleObject& one = race.Add(Team::ENEMY, 5000000 + vehicle++ % 7);
            one.PlayFixed();
            one.SetPos({x, 0, 120});
        }
        race.Run(1);
        Look(*race.world, std::string("arena_") + (ground[0] ? ground : "none"));
    }
}
