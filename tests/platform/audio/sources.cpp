// Audio sources advance their playing time even if no sound device is open.
#include <cmath>
#include <memory>

#include "core/preparing.h"
#include "stage.h"
#include "tests/platform/ogg.h"

class AudioSources : public AudioTest {};

// With a scale of 0 the game's clock stands still, and the sound must advance all the same.
TEST_F(AudioSources, PlayAtTheirPitchEvenWhileTheGameIsPaused) {
    for (const float scale : {1.f, 0.f}) {
        world.clock.scale = scale;
        Ref<AudioSource> source = AddSource(Clip(1));
        source->pitch = 2;
        source->Play();
        // At pitch 2 the 1 s clip lasts 0.5 s. Four frames give 4 / 60 * 2 = 0.133 s of sound, 0.4
        // s more lead to 0.933 s, and after another 0.1 s it is over.
        Run(4 * FRAME_SECONDS);
        EXPECT_GT(source->Time(), 0.12f);
        Run(0.4f);
        EXPECT_TRUE(source->IsPlaying());
        Run(0.1f);
        EXPECT_FALSE(source->IsPlaying());
    }
}

TEST_F(AudioSources, PlayOneShotsOverALoop) {
    Ref<AudioSource> source = AddSource(Clip(0.3f));
    source->isLooping = true;
    source->Play();
    source->PlayOnce(Clip(0.5f));
    Run(1);
    EXPECT_TRUE(source->IsPlaying());
    // Three rounds of 0.3 s fit into 1 s, which leaves 0.1 s. The one-shot doesn't affect the time
    // of the loop.
    EXPECT_NEAR(source->Time(), 0.1f, 0.02f);
    source->PlayOnce(Clip(5));
    source->Stop();
    EXPECT_FALSE(source->IsPlaying());
    source->Play();
    source->isLooping = false;
    // The 0.3 s clip no longer loops, so it is over after 0.4 s.
    Run(0.4f);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioSources, ContinueAfterAPauseButNotAfterHiding) {
    const struct {
        const char* name;
        // act interrupts the source and undo reverts that. Resume picks the sound up where it was,
        // while showing or enabling the source again doesn't bring it back.
        std::function<void(AudioSource&)> act, undo;
        bool continuesPlaying;
    } cases[] = {
        {"pause", [](AudioSource& source) { source.Pause(); }, [](AudioSource& source) { source.Resume(); }, true},
        {"hide", [](AudioSource& source) { source.Host()->SetActive(false); },
         [](AudioSource& source) { source.Host()->SetActive(true); }, false},
        {"disable", [](AudioSource& source) { source.SetEnabled(false); },
         [](AudioSource& source) { source.SetEnabled(true); }, false},
    };
    for (const auto& test : cases) {
        Ref<AudioSource> source = AddSource(Clip(1));
        source->Play();
        Run(0.5f);
        test.act(*source);
        EXPECT_FALSE(source->IsPlaying()) << test.name;
        if (!test.continuesPlaying) source->Play();  // does nothing while hidden or disabled
        // Longer than the whole clip, so a sound whose time went on during the pause would be
        // over. It is held at 0.5 s instead and still plays 0.4 s after undo, at 0.9 s.
        Run(2);
        EXPECT_FALSE(source->IsPlaying()) << test.name;
        test.undo(*source);
        EXPECT_EQ(source->IsPlaying(), test.continuesPlaying) << test.name;
        Run(0.4f);
        EXPECT_EQ(source->IsPlaying(), test.continuesPlaying) << test.name;
    }
}

TEST_F(AudioSources, CanStartWhenTheirObjectIsShown) {
    Ref<AudioSource> source = AddSource(Clip(1));
    source->playOnShow = true;
    // The object was already visible when playOnShow was set, so it has to be hidden and shown
    // again for the setting to act.
    source->Host()->SetActive(false);
    source->Host()->SetActive(true);
    EXPECT_TRUE(source->IsPlaying());
    source->clip = nullptr;  // doesn't affect playing sounds
    EXPECT_TRUE(source->IsPlaying());
    // Once stopped, the source has no clip left to start with.
    source->Stop();
    source->Play();
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioSources, PlayAtThePitchOfTheirMixerGroup) {
    std::unique_ptr<Mixer> mixer = Mixer::Read(AsBytes(R"({"groups":["Background","Weapon"]})"));
    EXPECT_TRUE(mixer->Set("Weapon_Pitch", 1.5f));
    // This setting is accepted but leaves the playing time alone: the source below advances by 1.5
    // s per second, not by 4.5.
    EXPECT_TRUE(mixer->Set("Weapon_PitchRatio", 3));
    // An unknown group, an unknown setting, a missing setting and a group in the wrong case.
    for (const char* invalidName : {"Nothing_Pitch", "Weapon_Nothing", "Weapon", "weapon_Pitch"})
        EXPECT_FALSE(mixer->Set(invalidName, 1)) << invalidName;

    Ref<AudioSource> source = AddSource(Clip(10));
    source->group = mixer->Group("Weapon");
    source->Play();
    Run(1);
    EXPECT_NEAR(source->Time(), 1.5f, 0.02f);
    // The groups go away with their mixer, which empties the source's reference. The sound
    // continues at the source's own pitch: 1.5 + 1 = 2.5 s.
    mixer.reset();
    EXPECT_FALSE(source->group);
    Run(1);
    EXPECT_NEAR(source->Time(), 2.5f, 0.02f);
    EXPECT_THROW((void)Mixer::Read(AsBytes("{\"groups\":[1]}")), DataError);
}

TEST_F(AudioSources, IgnoreNumbersThatAreNotFinite) {
    int reportCount = 0;
    // The handler captures a local variable, so OnLog.Clear() has to run before the test returns.
    OnLog.Set(nullptr, [&](const LogEntry&) { ++reportCount; });
    Ref<AudioSource> source = AddSource(Clip(1));
    source->Play();
    source->pitch = NAN;
    Run(0.5f);
    // The second invalid value is ignored like the first but not reported again. Time runs at
    // normal speed: 0.5 + 0.25 = 0.75 s.
    source->pitch = NAN;
    Run(0.25f);
    EXPECT_NEAR(source->Time(), 0.75f, 0.02f);
    EXPECT_EQ(reportCount, 1);

    MixerGroup group;
    source->group = &group;
    source->Play();
    // An invalid pitch of the group gets a report of its own, which makes two.
    group.pitch = NAN;
    Run(0.5f);
    EXPECT_NEAR(source->Time(), 0.5f, 0.02f);
    EXPECT_EQ(reportCount, 2);
    OnLog.Clear();
}

// Computes the root mean square over both sides together, so unlike Measure it needs no frequency.
// Without samples the result is 0, which avoids a division by zero.
static double LoudnessOf(std::span<const float> samples) {
    double sum = 0;
    for (const float source : samples) sum += double(source) * source;
    return samples.empty() ? 0 : std::sqrt(sum / double(samples.size()));
}

TEST_F(AudioSources, PlayOggVorbis) {
    Audio::Open(NO_SOUND_CARD);
    for (const float seconds : {0.5f, 12.f}) {  // short sounds are decoded at once, long ones while they play
        const std::unique_ptr<AudioClip> clip = AudioClip::Read(ToOgg(ToneSamples(seconds, 440, 0.5f, 2), 2, 48000));
        EXPECT_NEAR(clip->Length(), seconds, 0.03f);
        Run(FRAME_SECONDS);
        // Taken before Play, so work that playing leaves pending would show as another count.
        const int slowWorkCount = Preparing::Count();
        Ref<AudioSource> source = AddSource(clip.get());
        source->Play();
        Run(0.25f);
        EXPECT_NEAR(LoudnessOf(Audio::Output()), 0.187f, 0.015f) << seconds;
        EXPECT_EQ(Preparing::Count(), slowWorkCount) << "short sounds must be decoded before they play";
        // Leads to 0.05 s before the end of the clip (0.25 + seconds - 0.3). The 0.2 s after it
        // lead past the end.
        Run(seconds - 0.3f);
        EXPECT_NEAR(LoudnessOf(Audio::Output()), 0.187f, 0.025f) << seconds;
        Run(0.2f);
        EXPECT_FALSE(source->IsPlaying());
        EXPECT_LT(LoudnessOf(Audio::Output()), 0.01f) << seconds;
    }
    Bytes brokenFile = ToOgg(ToneSamples(0.1f, 440), 1, 48000);
    // An Ogg page header alone has 27 bytes, so not even the first page is complete.
    brokenFile.resize(20);
    for (const Bytes& source : {brokenFile, Bytes(), Bytes(100, 7)})
        EXPECT_THROW((void)AudioClip::Read(source), DataError);
}
