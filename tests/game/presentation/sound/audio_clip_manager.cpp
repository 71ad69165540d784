/*
 * Checks named banks of clips and the static functions that play them as effects or music. The
 * fixture fills the banks of an AudioClipManager before it wakes, and the tests then use only
 * static calls, which find clips by bank and index or name. Effects and music have separate
 * sources and options. Fades and callbacks advance with world.Run.
 */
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
        // The banks are read when the manager wakes, so they must be filled while the host is
        // inactive.
        host->SetActive(false);
        const Ref<AudioClipManager> manager = host->Add<AudioClipManager>();
        manager->soundInfos.resize(3);
        manager->soundInfos[0].name = "HIT";
        manager->soundInfos[0].sounds = {&firstClip, &secondClip};
        manager->soundInfos[1].name = "hit";  // ignored, because the first one has the same name
        manager->soundInfos[2].name = "EMPTY";
        host->SetActive(true);
    }
    using Manager = AudioClipManager;
    // Counts effect sources only, so music that plays doesn't change the result.
    static int CountPlaying() {
        return int(std::ranges::count_if(Manager::Effect(),
                                         [](const Ref<AudioSource>& source) { return source->IsPlaying(); }));
    }
    TemporaryDataFolder device;
    World world;
    AudioClip firstClip{std::vector<float>(48000)}, secondClip = firstClip;
};

TEST_F(SoundBanks, ReturnClipsByIndexNameOrAtRandom) {
    // Bank names ignore case, and indices start at 0. Had the empty bank "hit" replaced the first
    // one, this would find nothing.
    EXPECT_EQ(Manager::Get("hit", 1), Ref<AudioClip>(&secondClip));
    EXPECT_EQ(Manager::Get("Hit", "bang"), Ref<AudioClip>(&firstClip));
    EXPECT_EQ(Manager::GetMaxIndex("HIT"), 2);
    Ref<AudioClip> lastClip;
    for (int i = 0; i < 20; ++i) {
        const Ref<AudioClip> clip = Manager::Get("HIT");
        EXPECT_TRUE(clip);
        // A random choice never repeats the previous clip, so the two clips here must alternate.
        EXPECT_FALSE(clip == lastClip);
        lastClip = clip;
    }
    EXPECT_FALSE(Manager::Get("EMPTY"));
    EXPECT_FALSE(Manager::GetOverlap("EMPTY"));
    EXPECT_FALSE(Manager::Get("MISS", 0));
    EXPECT_FALSE(Manager::Get("HIT", "miss"));
}

TEST_F(SoundBanks, DropSoundsWhenAllSourcesAreBusyOrSoundIsOff) {
    // There are 40 effect sources, so the last of these 41 sounds is dropped.
    for (int i = 0; i < 41; ++i) Manager::PlayEffect(&firstClip);
    EXPECT_EQ(CountPlaying(), 40);
    Manager::StopEffect();
    EXPECT_EQ(CountPlaying(), 0);
    Preferences::Set("SOUND_EFFECT", 0);
    EXPECT_FALSE(Manager::Key("HIT").PlayEffect());
    EXPECT_TRUE(Manager::Key("HIT").Loop(true).PlayMusic());
    EXPECT_EQ(CountPlaying(), 0);
    EXPECT_TRUE(Manager::IsPlayingMusic());
}

TEST_F(SoundBanks, CallbackRunsAtTheSoundsEndAndAfterAFadeIn) {
    int callCount = 0;
    const Callback<> count{nullptr, [&] { ++callCount; }};
    Manager::Key("HIT").Callback(count).PlayEffect();
    world.Run(Seconds(1.1f));
    EXPECT_EQ(callCount, 1);
    Manager::Key("HIT").Fade(0.5f).Callback(count).PlayEffect();
    world.Run(Seconds(0.25f));
    EXPECT_NEAR(Manager::Effect()[0]->volume, 0.5f, 0.05f);
    world.Run(Seconds(1));
    // The faded sound calls back twice, at the end of its fade after 0.5 s and at its own end
    // after 1 s, which makes 3 with the earlier call.
    EXPECT_EQ(callCount, 3);
}

TEST_F(SoundBanks, CanPauseOneOfTwoMusicClips) {
    Manager::PlayMusic(&firstClip, LOOPING);
    Manager::PlayMusic(&secondClip, LOOPING);
    Manager::PauseMusic(&firstClip);
    EXPECT_TRUE(!Manager::IsPlaying(&firstClip) && Manager::IsPlaying(&secondClip));
    // Without a clip the call applies to all music, so resuming one clip afterwards must leave the
    // other paused.
    Manager::PauseMusic();
    Manager::ResumeMusic(&firstClip);
    EXPECT_TRUE(Manager::IsPlaying(&firstClip) && !Manager::IsPlaying(&secondClip));
    Manager::ResumeMusic();
    EXPECT_TRUE(Manager::IsPlaying(&firstClip) && Manager::IsPlaying(&secondClip));
}

TEST_F(SoundBanks, FadeOutDoesNotStopNewMusicOnTheSameSource) {
    int callCount = 0;
    Manager::PlayMusic(&firstClip, LOOPING);
    Manager::StopMusic(1, {nullptr, [&] { ++callCount; }});
    world.Run(Seconds(0.5f));
    Manager::StopAudio(&firstClip);
    Manager::PlayMusic(&secondClip, LOOPING);  // uses the source that is still being faded
    world.Run(Seconds(1));
    EXPECT_TRUE(Manager::IsPlaying(&secondClip));
    // The fade had halved the volume of this source, so new music has to set it back to 1.
    EXPECT_EQ(Manager::FindAudioSource(&secondClip)->volume, 1);
    // The callback of the interrupted fade still runs, and only once.
    EXPECT_EQ(callCount, 1);
    // A duration of 0 stops the music at once, without a frame in between.
    Manager::StopMusic(0);
    EXPECT_FALSE(Manager::IsPlayingMusic());
}
}  // namespace
