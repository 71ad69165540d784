#include "game/presentation/sound/audio_clip_manager.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "core/flag.h"
#include "io/preferences.h"
#include "tests/platform/scratch.h"
#include "world/world.h"

namespace {
class SoundBanks : public testing::Test {
protected:
    SoundBanks() {
        Audio::Attach(world);
        firstClip.name = "Sounds/HIT/Bang";
        secondClip.name = "Sounds/HIT/Clang";
        const Ref<Object> host = Object::Create("banks");
        host->SetActive(false);
        const Ref<AudioClipManager> manager = host->Add<AudioClipManager>();
        manager->soundInfos.resize(3);
        manager->soundInfos[0].name = "HIT";
        manager->soundInfos[0].sounds = {&firstClip, &secondClip};
        manager->soundInfos[1].name = "hit";  // ignored, because the first one has the same name
        manager->soundInfos[2].name = "EMPTY";
        host->SetActive(true);
    }
    using M = AudioClipManager;
    static int CountPlaying() {
        return int(
            std::ranges::count_if(M::Effect(), [](const Ref<AudioSource>& source) { return source->IsPlaying(); }));
    }
    TemporaryDataFolder device;
    World world;
    AudioClip firstClip{std::vector<float>(48000)}, secondClip = firstClip;
};

TEST_F(SoundBanks, ReturnClipsByIndexNameOrAtRandom) {
    EXPECT_EQ(M::Get("hit", 1), Ref<AudioClip>(&secondClip));
    EXPECT_EQ(M::Get("Hit", "bang"), Ref<AudioClip>(&firstClip));
    EXPECT_EQ(M::GetMaxIndex("HIT"), 2);
    Ref<AudioClip> lastClip;
    for (int i = 0; i < 20; ++i) {
        const Ref<AudioClip> clip = M::Get("HIT");
        EXPECT_TRUE(clip);
        EXPECT_FALSE(clip == lastClip);
        lastClip = clip;
    }
    EXPECT_FALSE(M::Get("EMPTY"));
    EXPECT_FALSE(M::GetOverlap("EMPTY"));
    EXPECT_FALSE(M::Get("MISS", 0));
    EXPECT_FALSE(M::Get("HIT", "miss"));
}

TEST_F(SoundBanks, DropSoundsWhenAllSourcesAreBusyOrSoundIsOff) {
    for (int i = 0; i < 41; ++i) M::PlayEffect(&firstClip);
    EXPECT_EQ(CountPlaying(), 40);
    M::StopEffect();
    EXPECT_EQ(CountPlaying(), 0);
    Preferences::Set("SOUND_EFFECT", 0);
    EXPECT_FALSE(M::Key("HIT").PlayEffect());
    EXPECT_TRUE(M::Key("HIT").Loop(true).PlayMusic());
    EXPECT_EQ(CountPlaying(), 0);
    EXPECT_TRUE(M::IsPlayingMusic());
}

TEST_F(SoundBanks, CallBackAtTheEndAndAfterFadingIn) {
    int called = 0;
    const Callback<> count{nullptr, [&] { ++called; }};
    M::Key("HIT").Callback(count).PlayEffect();
    world.Run(Seconds(1.1f));
    EXPECT_EQ(called, 1);
    M::Key("HIT").Fade(0.5f).Callback(count).PlayEffect();
    world.Run(Seconds(0.25f));
    EXPECT_NEAR(M::Effect()[0]->volume, 0.5f, 0.05f);
    world.Run(Seconds(1));
    EXPECT_EQ(called, 3);
}

TEST_F(SoundBanks, CanPauseOneOfTwoMusicClips) {
    M::PlayMusic(&firstClip, LOOPING);
    M::PlayMusic(&secondClip, LOOPING);
    M::PauseMusic(&firstClip);
    EXPECT_TRUE(!M::IsPlaying(&firstClip) && M::IsPlaying(&secondClip));
    M::PauseMusic();
    M::ResumeMusic(&firstClip);
    EXPECT_TRUE(M::IsPlaying(&firstClip) && !M::IsPlaying(&secondClip));
    M::ResumeMusic();
    EXPECT_TRUE(M::IsPlaying(&firstClip) && M::IsPlaying(&secondClip));
}

TEST_F(SoundBanks, KeepNewMusicOnASourceThatWasFading) {
    int called = 0;
    M::PlayMusic(&firstClip, LOOPING);
    M::StopMusic(1, {nullptr, [&] { ++called; }});
    world.Run(Seconds(0.5f));
    M::StopAudio(&firstClip);
    M::PlayMusic(&secondClip, LOOPING);  // uses the source that is still being faded
    world.Run(Seconds(1));
    EXPECT_TRUE(M::IsPlaying(&secondClip));
    EXPECT_EQ(M::FindAudioSource(&secondClip)->volume, 1);
    EXPECT_EQ(called, 1);
    M::StopMusic(0);
    EXPECT_FALSE(M::IsPlayingMusic());
}
}  // namespace
