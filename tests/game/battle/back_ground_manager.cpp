/*
 * Tests how a battle's scenery picks its ground, turns it and switches the music. The fixture
 * copies the land template into a world with the built content and finds the BackGroundManager in
 * the copy. The tests then call that manager and step the world, because a ground is created by a
 * routine and the music changes over several frames. The asset lists live in a singleton, so the
 * destructor resets them after each test.
 */
#include "game/battle/back_ground_manager.h"

#include "audio/audio.h"
#include "core/random.h"
#include "game/battle/circle_background.h"
#include "game/content/asset_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/audio_manager.h"
#include "io/files.h"
#include "io/preferences.h"
#include "tests/game/built_content.h"
#include "tests/game/lobby_world.h"
#include "world/template.h"

namespace {
class Scenery : public testing::Test {
protected:
    struct SceneryWorld : BuiltContent, LobbyWorld {};
    Scenery() {
        DataFolders::Use(BuiltContent::Folder(), world.device.folder);
        for (const auto& file : std::filesystem::directory_iterator(BuiltContent::Folder() / "Android"))
            if (file.path().extension() == ".av")
                AssetManager::Instance().LoadAssetList(AssetManager::ATTACHED_LIST, Files::Read(file.path()).value());
        Audio::Attach(*world.world);
        AudioManager::Instance().Init();
        scenery = FindTemplate("Battle/Land")->Copy()->Below<BackGroundManager>();
        world.Step();
    }
    ~Scenery() override { AssetManager::Reset(); }

    std::string BuildGroundAndGetName(int arena) {
        // Steps the world until the routine ends, with 60 as the limit of the wait. The name is
        // that of the host's last child, or empty if the host has no children.
        const RoutineHandle creation = scenery->Start("ground", scenery->CreateGround(arena));
        MainThreadQueue::RunUntil(
            [&] {
                world.Step();
                return !creation.IsRunning();
            },
            60);
        return scenery->Host()->Count() ? scenery->Host()->Child(scenery->Host()->Count() - 1)->name : "";
    }
    bool IsHeard(const Ref<AudioClip>& clip) { return AudioManager::Instance().IsPlaying(clip, AudioType::BGM); }

    SceneryWorld world;
    Ref<BackGroundManager> scenery;
};
}  // namespace

TEST_F(Scenery, GroundIsChosenByBattleIDAfterTheFirstBattle) {
    EXPECT_EQ(BuildGroundAndGetName(101), "desert_sand");
    AccountManager::Instance().TotalPlayCount = 3;
    const std::string ground = BuildGroundAndGetName(101);
    const char* const grounds[] = {"desert_sand", "desert_salt", "desert_asphalt"};
    // The expected index comes from the same kind of generator, seeded with 0, so the test doesn't
    // depend on which of the three grounds that is. The next call must pick the same one again.
    EXPECT_EQ(ground, grounds[SeededRandom(0).NextBelow(3)]);
    EXPECT_EQ(BuildGroundAndGetName(101), ground);
    EXPECT_EQ(BuildGroundAndGetName(999), "BG_Western_A_Sample");
    EXPECT_TRUE(scenery->GetMixerData());
}

TEST_F(Scenery, ShowsADefaultGroundIfTheArenaIsNotDownloaded) {
    EXPECT_EQ(BuildGroundAndGetName(103), "BG_Western_A_Sample");
    EXPECT_TRUE(scenery->GetMixerData());
}

TEST_F(Scenery, MovesFasterInTheLastThirtySeconds) {
    BuildGroundAndGetName(999);
    CircleBackground& ring = *scenery->Host()->Below<CircleBackground>();
    const Ref<Object> ground = ring.m_bgObjects.at(0).m_trans;
    // The speed is in degrees per second: at 10, one second turns the ground by 10 degrees.
    ring.m_bgObjects[0].m_speed = 10;
    const auto turnAngle = [&] {
        const Vector3 oldDirection = ground->Right();
        world.Run(1);
        return Angle(oldDirection, ground->Right());
    };
    world.Step();
    EXPECT_NEAR(turnAngle(), 10, 0.3f);
    scenery->SetThirtySecBGM();
    EXPECT_NEAR(turnAngle(), 13, 0.3f);
    // The argument isn't the ring's whole speed: 0 brings back its own 10 degrees per second
    // instead of stopping it.
    scenery->SetSpeed(0);
    EXPECT_NEAR(turnAngle(), 10, 0.3f);
}

TEST_F(Scenery, MusicChangesDuringSuperPowerAndTheLastSeconds) {
    scenery->CreateBGM();
    world.Run(0.5f);
    EXPECT_TRUE(IsHeard(scenery->BGMClip()));
    scenery->SetSuperPowerBGM(false);  // a death without super power restarts the music
    world.Run(0.5f);
    EXPECT_TRUE(IsHeard(scenery->BGMClip()));
    // The music has run for a second in total, so a time below 0.5 shows that it started again.
    EXPECT_LT(AudioManager::Instance().FindAudioSource(scenery->BGMClip(), AudioType::BGM)->src->Time(), 0.5f);
    scenery->SetSuperPowerBGM(true);
    world.Run(1);
    EXPECT_TRUE(IsHeard(scenery->SuperPowerBGMClip));
    EXPECT_FALSE(IsHeard(scenery->BGMClip()));
    scenery->SetThirtySecBGM();
    world.Run(4);
    EXPECT_TRUE(IsHeard(scenery->SuperPowerBGMClip));  // super power's music has priority
    // The clip for the last seconds was requested during super power. It must be heard now without
    // a second request.
    scenery->SetSuperPowerBGM(false);
    world.Run(4);
    EXPECT_TRUE(IsHeard(scenery->ThirtySecBGMClip));
    EXPECT_FALSE(IsHeard(scenery->SuperPowerBGMClip));
    scenery->SetSuperPowerBGM(true);
    scenery->SetSuperPowerBGM(false);  // cancels the change of music that has just begun
    world.Run(4);
    EXPECT_TRUE(IsHeard(scenery->ThirtySecBGMClip));
    scenery->Host()->SetActive(false);
    world.Run(0.1f);
    EXPECT_FALSE(IsHeard(scenery->ThirtySecBGMClip));
}
