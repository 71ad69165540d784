/*
 * Checks that scenery can move on endlessly with a fixed set of objects. One test moves a lane of
 * tiles and measures the distances between them; the other moves a stream of separate objects and
 * counts them. The fixture seeds the random numbers before each test and resets TrackManager
 * afterwards, so that no state is carried over.
 */
#include "game/battle/vehicle/track_manager.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "world/world.h"

namespace {
struct MovingScenery : testing::Test {
    MovingScenery() { Random::Seed(4); }
    ~MovingScenery() override { TrackManager::Reset(); }
    World world;
};
}  // namespace

TEST_F(MovingScenery, ReusedTilesLeaveNoGap) {
    const Ref<Object> tile = Object::CreateTemplate("tile");
    const Ref<Track> track = tile->Add<Track>();
    track->m_transStart = Object::CreateTemplate("start", tile);
    track->m_transEnd = Object::CreateTemplate("end", tile);
    // The distance from start to end makes a tile 100 wide, hence the expected places -150, -50
    // and 50.
    track->m_transEnd->SetLocalPosition({100, 0, 0});
    tile->SetPosition({0, 2, 7});
    const Ref<Object> host = Object::Create("rows");
    host->SetLocalScale(Vector3(0.003f));  // as in the interface
    TrackLane lane;
    lane.m_trackPrefab = track;
    lane.CreateTracks(host);
    const auto places = [&] {
        std::vector<float> xPositions;
        // Rounded to hundredths, so that the exact comparison below isn't upset by the host's tiny
        // scale. Sorting makes the result independent of which tile is currently leftmost.
        for (const Object* child : host->Children())
            xPositions.push_back(std::round(child->LocalPosition().x * 100) / 100);
        std::sort(xPositions.begin(), xPositions.end());
        return xPositions;
    };
    EXPECT_EQ(places(), (std::vector<float>{-150, -50, 50}));
    for (int i = 0; i < 500; ++i) {
        lane.Move(1 / 60.f);
        const std::vector<float> newPlaces = places();
        EXPECT_NEAR(newPlaces[1] - newPlaces[0], 100, 0.1f);
        EXPECT_NEAR(newPlaces[2] - newPlaces[1], 100, 0.1f);
        // Leaves 5 units beyond -200 for the last step before a tile is reused.
        EXPECT_GE(newPlaces[0], -205);
    }
    EXPECT_EQ(host->Child(0)->LocalPosition().z, 7);
}

TEST_F(MovingScenery, ObjectsAreReused) {
    const Ref<Object> host = Object::Create("stream");
    TrackView view;
    view.m_goPrefabs = {Object::CreateTemplate("cactus")};
    view.m_objectCount = 6;
    view.m_scale = {1, 2};
    view.m_leftStartPosX = 300;
    view.m_spawnTerm = {100, 150};
    view.CreateViewObjects(host);
    EXPECT_EQ(host->Count(), 6);
    for (int i = 0; i < 1000; ++i) {
        view.Move(1 / 60.f);
        int activeObjects = 0;
        for (const Object* child : host->Children()) {
            activeObjects += child->IsActive();
            // An object must be switched off soon after it passes -300, the mirror image of the
            // start at 300; inactive ones may be anywhere.
            EXPECT_TRUE(!child->IsActive() || child->Position().x >= -306);
        }
        EXPECT_GE(activeObjects, 3);
    }
    // After more than 16 seconds of movement there are still six objects, so none was added or
    // destroyed.
    EXPECT_EQ(host->Count(), 6);
}
