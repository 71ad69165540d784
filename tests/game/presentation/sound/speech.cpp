#include "game/presentation/sound/speech.h"

#include <gtest/gtest.h>

#include "game/presentation/audio_manager.h"
#include "tests/platform/scratch.h"
#include "world/world.h"

namespace {

struct Line : AudioClip {  // of two seconds
    explicit Line(const char* bank) : AudioClip(std::vector<float>(96000)) { name = std::string("Sounds/") + bank; }
};

TEST(Speech, RidersTakeTurnsAndLeaveTheFloorToTheAnnouncer) {
    Scratch device;
    World world;
    Audio::Attach(world);
    AudioManager& audio = AudioManager::Instance();
    audio.Init();
    Line ouch("VOX_HIT_PC/1"), hey("VOX_HIT_NPC_PHASE_1/2"), killed("VOX_KILL/3"), stunned("VOX_STUN/1"),
        five("VOX_COUNT_DOWN/5");
    AudioClip crash(std::vector<float>(96000));
    const auto isHeard = [&](AudioClip& one) {
        audio.PlayAudioClip(&one);
        return audio.IsPlaying(&one, AudioType::Effect);
    };
    EXPECT_TRUE(isHeard(ouch));
    EXPECT_FALSE(isHeard(stunned)) << "one at a time";
    EXPECT_TRUE(isHeard(crash));
    world.Run(Seconds(3));
    EXPECT_FALSE(isHeard(hey)) << "somebody has complained just now";
    EXPECT_TRUE(isHeard(stunned)) << "but this is news";
    EXPECT_TRUE(isHeard(killed));
    EXPECT_FALSE(audio.IsPlaying(&stunned, AudioType::Effect));

    EXPECT_TRUE(isHeard(five));
    EXPECT_FALSE(audio.IsPlaying(&killed, AudioType::Effect));
    world.Run(Seconds(2.5f));
    EXPECT_FALSE(isHeard(killed)) << "he counts on";
    world.Run(Seconds(1));
    EXPECT_TRUE(isHeard(killed));
    world.Run(Seconds(12));
    EXPECT_TRUE(isHeard(hey));
}

}  // namespace
