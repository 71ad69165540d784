#include "game/presentation/sound/speech.h"

#include <gtest/gtest.h>

#include "game/presentation/audio_manager.h"
#include "tests/platform/scratch.h"
#include "world/world.h"

namespace {

struct Voice : AudioClip {  // a spoken line of two seconds
    explicit Voice(const char* bank) : AudioClip(std::vector<float>(96000)) { name = std::string("Sounds/") + bank; }
};

TEST(Speech, LetsRidersTakeTurnsAndStopsThemForTheAnnouncer) {
    TemporaryDataFolder device;
    World world;
    Audio::Attach(world);
    AudioManager& audio = AudioManager::Instance();
    audio.Init();
    Voice ouch("VOX_HIT_PC/1"), hey("VOX_HIT_NPC_PHASE_1/2"), killed("VOX_KILL/3"), stunned("VOX_STUN/1"),
        five("VOX_COUNT_DOWN/5");
    AudioClip crash(std::vector<float>(96000));
    const auto play = [&](AudioClip& clip) {
        audio.PlayAudioClip(&clip);
        return audio.IsPlaying(&clip, AudioType::Effect);
    };
    EXPECT_TRUE(play(ouch));
    EXPECT_FALSE(play(stunned)) << "one at a time";
    EXPECT_TRUE(play(crash));
    world.Run(Seconds(3));
    EXPECT_FALSE(play(hey)) << "the last remark was too recent";
    EXPECT_TRUE(play(stunned)) << "this isn't a mere remark";
    EXPECT_TRUE(play(killed));
    EXPECT_FALSE(audio.IsPlaying(&stunned, AudioType::Effect));

    EXPECT_TRUE(play(five));
    EXPECT_FALSE(audio.IsPlaying(&killed, AudioType::Effect));
    world.Run(Seconds(2.5f));
    EXPECT_FALSE(play(killed)) << "the countdown continues";
    world.Run(Seconds(1));
    EXPECT_TRUE(play(killed));
    world.Run(Seconds(12));
    EXPECT_TRUE(play(hey));
}

}  // namespace
