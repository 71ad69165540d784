/*
 * Plays clips through the AudioManager singleton in a world of its own, to check how many sounds
 * fit, when stored options take effect and how fades end. The fixture attaches audio to the world
 * before it initialises the manager. Time passes only in world.Run, so a test can look at a volume
 * in the middle of a fade.
 */
#include "game/presentation/audio_manager.h"

#include <gtest/gtest.h>

#include "io/preferences.h"
#include "tests/platform/scratch.h"
#include "world/world.h"

namespace {
class Sound : public testing::Test {
protected:
    Sound() {
        Audio::Attach(world);
        audio.Init();
        lobbyMusic.name = "BGM_LOBBY_01";
    }
    Ref<AudioSource> Play(AudioClip& clip, AudioType type, float volume = 1) {
        return audio.PlayAudioClip(&clip, volume, type);
    }
    TemporaryDataFolder device;
    World world;
    AudioManager& audio = AudioManager::Instance();
    // lobbyMusic copies the samples of music, so only the name that the constructor gives it can
    // select another volume option.
    AudioClip shot{std::vector<float>(48000 * 10)}, music{std::vector<float>(48000 * 10)}, lobbyMusic = music;
};

TEST_F(Sound, IsDroppedWhenAllSourcesAreBusy) {
    for (const auto& [type, count] : {std::pair(AudioType::Effect, 20), {AudioType::Voice, 10}, {AudioType::BGM, 2}}) {
        for (int i = 0; i < count; ++i) EXPECT_TRUE(Play(shot, type));
        EXPECT_FALSE(Play(shot, type));
        audio.StopAudioClip(type);
        // The sound started here keeps playing while the next type is counted, so 10 voices fit
        // only if effects don't use up their sources.
        EXPECT_TRUE(Play(shot, type));
    }
}

TEST_F(Sound, MutingTakesEffectWhenTheNextSoundStarts) {
    const Ref<AudioSource> firstSource = Play(shot, AudioType::Effect, 0.5f);
    Preferences::Set("SOUND_EFFECT", 0);
    EXPECT_EQ(firstSource->volume, 0.5f);
    const Ref<AudioSource> secondSource = Play(shot, AudioType::Effect, 0.25f);
    // A muted sound still plays and holds its source, with volume 0.
    EXPECT_TRUE(secondSource->IsPlaying());
    EXPECT_EQ(firstSource->volume + secondSource->volume, 0);
    Preferences::Set("SOUND_EFFECT", 1);
    Play(shot, AudioType::Effect);
    // The requested volumes outlive muting: the next start brings back 0.5 and 0.25.
    EXPECT_EQ(firstSource->volume, 0.5f);
    EXPECT_EQ(secondSource->volume, 0.25f);
}

TEST_F(Sound, HasSeparateOptionsForLobbyAndBattleMusic) {
    Preferences::Set("LOBBY_BGM", 0);
    EXPECT_EQ(Play(lobbyMusic, AudioType::BGM)->volume, 0);
    EXPECT_EQ(Play(music, AudioType::BGM)->volume, 1);
}

TEST_F(Sound, CanFadeEffectsInAndOut) {
    audio.PlayEffectFadeOut(&shot, 1);
    audio.PlayEffectFadeIn(&music, 1);
    EXPECT_EQ(audio.GetVolume(&music), 0);
    world.Run(Seconds(0.5f));
    EXPECT_NEAR(audio.GetVolume(&shot), 0.5f, 0.05f);
    EXPECT_NEAR(audio.GetVolume(&music), 0.5f, 0.05f);
    world.Run(Seconds(0.6f));
    EXPECT_FALSE(audio.IsPlaying(&shot, AudioType::Effect));
    EXPECT_TRUE(audio.IsPlaying(&music, AudioType::Effect));
}

TEST_F(Sound, CanFadeMusicInStepsOrSmoothly) {
    audio.PlayBGMClip(&music);
    audio.StopFadeBGM();
    world.Run(Seconds(2));
    audio.StopFadeBGM();  // starts a new fade of 4 s from the current volume
    // The first fade would have ended by now, 5.9 s after its start, so music that still plays
    // proves the restart.
    world.Run(Seconds(3.9f));
    EXPECT_TRUE(audio.IsPlaying(&music, AudioType::BGM));
    world.Run(Seconds(0.3f));
    EXPECT_FALSE(audio.IsPlaying(&music, AudioType::BGM));

    audio.PlayBGMClip(&music);
    audio.StopFadeBGM(0.5f);
    world.Run(Seconds(0.25f));
    EXPECT_NEAR(audio.GetVolume(&music), 0.5f, 0.1f);
    world.Run(Seconds(0.4f));
    EXPECT_FALSE(audio.IsPlaying(&music, AudioType::BGM));
}

TEST_F(Sound, FadeOutDoesNotStopMusicThatStartsMeanwhile) {
    audio.PlayBGMClip(&music);
    audio.StopFadeBGM(0.2f);
    world.Run(Seconds(0.1f));
    audio.StopFadeBGM(0.5f);
    world.Run(Seconds(0.1f));
    // The fades would end 0.2 s and 0.6 s after the first one began. The new clip starts at 0.2 s
    // and is checked at 1.2 s, after both.
    audio.PlayBGMClip(&shot);
    world.Run(Seconds(1));
    EXPECT_FALSE(audio.IsPlaying(&music, AudioType::BGM));
    EXPECT_TRUE(audio.IsPlaying(&shot, AudioType::BGM));
    EXPECT_EQ(audio.GetVolume(&shot), 1);
}
}  // namespace
