/*
 * Plays two-second voices and an ordinary effect through one AudioManager and advances the world's
 * clock between them, to check which voice may start, which is refused and which one cuts off
 * another. The cases share one timeline, so an expectation depends on the clips started before it.
 */
#include "game/presentation/sound/speech.h"

#include <gtest/gtest.h>

#include "game/presentation/audio_manager.h"
#include "tests/platform/scratch.h"
#include "world/world.h"

namespace {

struct Voice : AudioClip {  // a spoken line of two seconds
    explicit Voice(const char* clipPath) : AudioClip(std::vector<float>(96000)) {
        name = std::string("Sounds/") + clipPath;
    }
};

TEST(Speech, LetsRidersTakeTurnsAndStopsThemForTheAnnouncer) {
    TemporaryDataFolder device;
    World world;
    Audio::Attach(world);
    AudioManager& audio = AudioManager::Instance();
    audio.Init();
    Voice teamHitVoice("VOX_HIT_PC/1"), enemyHitVoice("VOX_HIT_NPC_PHASE_1/2"), killVoice("VOX_KILL/3"),
        stunVoice("VOX_STUN/1"), countdownVoice("VOX_COUNT_DOWN/5");
    AudioClip crash(std::vector<float>(96000));
    const auto startsPlaying = [&](AudioClip& clip) {
        audio.PlayAudioClip(&clip);
        return audio.IsPlaying(&clip, AudioType::Effect);
    };
    EXPECT_TRUE(startsPlaying(teamHitVoice));
    EXPECT_FALSE(startsPlaying(stunVoice)) << "one at a time";
    EXPECT_TRUE(startsPlaying(crash));
    world.Run(Seconds(3));
    EXPECT_FALSE(startsPlaying(enemyHitVoice)) << "the last remark was too recent";
    EXPECT_TRUE(startsPlaying(stunVoice)) << "this isn't a mere remark";
    // The stun line has only just started, yet the kill line replaces it at once instead of being
    // refused.
    EXPECT_TRUE(startsPlaying(killVoice));
    EXPECT_FALSE(audio.IsPlaying(&stunVoice, AudioType::Effect));

    EXPECT_TRUE(startsPlaying(countdownVoice));
    EXPECT_FALSE(audio.IsPlaying(&killVoice, AudioType::Effect));
    // The countdown clip ends after two seconds, but it still blocks riders at 2.5 seconds and no
    // longer at 3.5.
    world.Run(Seconds(2.5f));
    EXPECT_FALSE(startsPlaying(killVoice)) << "the countdown continues";
    world.Run(Seconds(1));
    EXPECT_TRUE(startsPlaying(killVoice));
    world.Run(Seconds(12));
    EXPECT_TRUE(startsPlaying(enemyHitVoice));
}

}  // namespace
