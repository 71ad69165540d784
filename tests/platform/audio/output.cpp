// Tests the output of the mixer that is used without a sound card.
#include <algorithm>
#include <functional>
#include <optional>

#include "audio/speaker.h"
#include "stage.h"

class AudioOutput : public AudioTest {
protected:
    // The base class has attached the world by now. Opening without a sound card lets the tests
    // read the mixed samples from Audio::Output() after a step.
    AudioOutput() {
        Audio::Open(NO_SOUND_CARD);
        Run(0.1f);  // until the mixer voices of the previous test are free
    }
    struct Loudness {
        float left = 0, right = 0;
    };
    // Measures the loudness of one frequency on each side during the next frames.
    Loudness Measure(float hertz, float seconds = 0.1f) {
        Run(0.05f);  // waits while the mixer fades changes in
        // Sums the products with a sine and a cosine of the wanted frequency, for each side. Other
        // tones average out towards zero, and having both sums makes the result independent of the
        // phase at which the tone is met.
        double sums[2][2] = {};
        size_t sampleCount = 0;
        for (float t = 0; t < seconds; t += FRAME_SECONDS) {
            world.Step(FRAME_SECONDS);
            const std::span<const float> output = Audio::Output();
            // Left and right samples alternate. sampleCount counts pairs and runs on across
            // frames, so the phase doesn't jump at a frame border.
            for (size_t i = 0; i + 1 < output.size(); i += 2, ++sampleCount)
                for (size_t side = 0; side < 2; ++side) {
                    const double phase = double(sampleCount) * hertz * 6.283185307 / 48000;
                    sums[side][0] += output[i + side] * std::sin(phase);
                    sums[side][1] += output[i + side] * std::cos(phase);
                }
        }
        // A tone of amplitude A adds up to A * n / 2 over n samples, hence the factor 2: 0.5 over
        // 4800 samples gives 1200, and 1200 * 2 / 4800 is 0.5 again.
        auto amplitude = [&](const double* sum) { return float(std::hypot(sum[0], sum[1]) * 2 / double(sampleCount)); };
        return {amplitude(sums[0]), amplitude(sums[1])};
    }
};

TEST_F(AudioOutput, ComesFromTheSourcesPosition) {
    Ref<Object> camera = Object::Create("camera");
    camera->Add<Camera>();
    Ref<AudioSource> source = AddSource(Clip(60), {10, 0, 0});
    source->is3D = true;
    source->Play();
    Loudness output = Measure(440);
    EXPECT_GT(output.right, output.left * 2);
    // Turns the listener around while the source stays where it is, so the sides swap.
    camera->SetAngles({0, 180, 0});
    output = Measure(440);
    EXPECT_GT(output.left, output.right * 2);
    source->Host()->SetPosition({2, 0, 0});
    output = Measure(440);
    EXPECT_LT(output.left, output.right * 1.5f) << "a sound close to the listener must come from all sides";

    // Both positions compared lie on one line through the listener, so the share of the left side
    // cancels out in the ratio. The volume falls linearly: (800 - 407.5) / (800 - 15) = 0.5.
    source->Host()->SetPosition({0, 0, 407.5f});  // halfway between full volume at 15 and silence at 800
    const float halfwayVolume = Measure(440).left;
    source->Host()->SetPosition({0, 0, 15});
    EXPECT_NEAR(halfwayVolume / Measure(440).left, 0.5f, 0.05f);
    // Out of range the source is silent but still counts as playing.
    source->Host()->SetPosition({0, 0, 801});
    EXPECT_LT(Measure(440).left, 0.001f);
    EXPECT_TRUE(source->IsPlaying());
}

TEST_F(AudioOutput, FollowsVolumeMuteAndPitch) {
    MixerGroup group;
    Ref<AudioSource> source = AddSource(Clip(60, 440));
    source->group = &group;
    source->Play();
    const float fullVolume = Measure(440).left;
    EXPECT_GT(fullVolume, 0.2f);
    source->volume = 0.5f;
    group.volume = 0.5f;
    // The volumes of source and group multiply: 0.5 * 0.5 = 0.25.
    EXPECT_NEAR(Measure(440).left / fullVolume, 0.25f, 0.02f);
    source->isMuted = true;
    EXPECT_LT(Measure(440).left, 0.001f);
    source->isMuted = false;
    group.pitch = 2;
    // The result is ignored: the call lets about 0.15 s pass so that the new pitch has taken
    // effect. At pitch 2 the 440 Hz tone is heard at 880 Hz.
    Measure(440);
    EXPECT_LT(Measure(440).left, 0.02f);
    EXPECT_GT(Measure(880).left, 0.05f);
}

TEST_F(AudioOutput, OneShotsHaveTheirOwnLoudness) {
    // The source has no clip of its own, so what is heard comes from PlayOnce.
    Ref<AudioSource> source = AddSource({});
    source->PlayOnce(Clip(1, 440));
    const float fullVolume = Measure(440).left;
    EXPECT_GT(fullVolume, 0.2f);
    // The first clip lasts 1 s and still sounds here; Measure tells the two apart by their
    // frequency.
    source->PlayOnce(Clip(1, 880), 0.25f);
    EXPECT_NEAR(Measure(880).left / fullVolume, 0.25f, 0.02f);
}

TEST_F(AudioOutput, ReducedTrebleLowersHighFrequenciesOnly) {
    MixerGroup group;
    // Both tones play together through one group, so the same treble setting acts on both. Each is
    // compared with its own volume from before the change.
    Ref<AudioSource> lowTone = AddSource(Clip(60, 200)), highTone = AddSource(Clip(60, 12000));
    for (const Ref<AudioSource>& source : {lowTone, highTone}) {
        source->group = &group;
        source->Play();
    }
    const float lowToneVolume = Measure(200).left, highToneVolume = Measure(12000).left;
    group.treble = 0.1f;
    // Ignored too: it lets the change of treble settle before the measurements that count.
    Measure(200);
    EXPECT_NEAR(Measure(200).left / lowToneVolume, 1, 0.1f);
    EXPECT_LT(Measure(12000).left / highToneVolume, 0.3f);
}

TEST_F(AudioOutput, ResumesASoundAtTheRightPositionWhenLouderOnesEnd) {
    std::vector<float> samples = ToneSamples(1, 500), secondTone = ToneSamples(1, 1500);  // 500 Hz, then 1500 Hz
    samples.insert(samples.end(), secondTone.begin(), secondTone.end());
    AudioClip tune(samples);
    Ref<AudioSource> softSource = AddSource(&tune);
    softSource->volume = 0.5f;
    softSource->Play();
    EXPECT_GT(Measure(500).left, 0.1f);

    // These clips hold nothing but zeros, so they can't cover the tune by their sound. The 48
    // sources outrank the one at volume 0.5 by their volume setting and take its place in the
    // mixer.
    const Ref<AudioClip> silence = Clip(60, 100, 0);
    std::vector<Ref<AudioSource>> sources;
    for (int i = 0; i < 48; ++i) {
        sources.push_back(AddSource(silence));
        sources.back()->Play();
    }
    Run(0.1f);
    EXPECT_LT(Measure(500).left, 0.01f);
    // A source that lost its place in the mixer still counts as playing, and its time goes on.
    EXPECT_TRUE(softSource->IsPlaying());
    // About 1.3 s of the tune have passed after this, so it must come back in its 1500 Hz part and
    // not at the 500 Hz where it fell silent.
    Run(0.9f);
    sources[0]->Stop();
    EXPECT_LT(Measure(500).left, 0.01f);
    EXPECT_GT(Measure(1500).left, 0.1f);
}

// A loop setting left over from the first sound would make the music start again instead of ending
// after 11 s.
TEST_F(AudioOutput, SoundEndsEvenIfItsMixerVoicePlayedALoopBefore) {
    Ref<AudioSource> loop = AddSource(Clip(0.1f, 3000));
    loop->isLooping = true;
    loop->Play();
    Run(0.3f);
    loop->Stop();
    Run(0.1f);
    Ref<AudioSource> music = AddSource(Clip(11, 500));
    music->Play();
    // The measurement that follows ends at about 10.95 s, just before the music does. The 0.5 s
    // after it lead past the end.
    Run(10.8f);
    EXPECT_GT(Measure(500).left, 0.1f);
    Run(0.5f);
    EXPECT_FALSE(music->IsPlaying());
    EXPECT_LT(Measure(500).left, 0.001f);
}

// Plays each of the nine sounds after each of the nine, itself included, and compares its first
// 0.1 s with an earlier playback. Volume, pitch, treble, looping or position left over from the
// preceding sound would show as a difference.
TEST_F(AudioOutput, BeginsTheSameWhateverItsMixerVoicePlayedBefore) {
    Object::Create("camera")->Add<Camera>();
    MixerGroup muffledGroup;
    muffledGroup.treble = 0.1f;
    struct Sound {
        const char* name;
        float seconds = 0.05f, volume = 1, pitch = 1;
        MixerGroup* group = nullptr;
        bool isLooping = false;
        // Without a position the sound isn't 3D, so its place relative to the camera plays no
        // part.
        std::optional<Vector3> position;
        float maxDistance = 800;
    };
    const Sound sounds[] = {{"plain"},
                            {.name = "soft", .volume = 0.3f},
                            {.name = "high", .pitch = 2},
                            {.name = "muffled", .group = &muffledGroup},
                            {.name = "repeated", .seconds = 0.03f, .isLooping = true},
                            {.name = "long", .seconds = 11},
                            {.name = "on the left", .position = Vector3(-50, 0, 0)},
                            {.name = "far away", .position = Vector3(90, 0, 400)},
                            {.name = "of short range", .position = Vector3(0, 0, 17), .maxDistance = 20}};
    const auto play = [&](const Sound& sound) {  // returns the first 0.1 s
        const Ref<AudioSource> source = AddSource(Clip(sound.seconds, 2000, 0.1f), sound.position.value_or(Vector3()));
        source->volume = sound.volume;
        source->pitch = sound.pitch;
        source->group = sound.group;
        source->isLooping = sound.isLooping;
        source->is3D = sound.position.has_value();
        source->maxDistance = sound.maxDistance;
        source->Play();
        std::vector<float> samples;
        // Six frames of 1/60 s make 0.1 s. The output is collected after each step, before the
        // next one renders new samples.
        for (int i = 0; i < 6; ++i) {
            world.Step(FRAME_SECONDS);
            samples.insert(samples.end(), Audio::Output().begin(), Audio::Output().end());
        }
        source->Stop();
        // Gives the stopped sound time to fade out, so that its tail doesn't mix into the next
        // recording.
        Run(0.1f);
        return samples;
    };
    for (const Sound& sound : sounds) {
        const std::vector<float> expectedSamples = play(sound);
        for (const Sound& earlierSound : sounds) {
            play(earlierSound);
            const std::vector<float> samples = play(sound);
            float difference = 0;
            for (size_t i = 0; i < samples.size(); ++i)
                difference = std::max(difference, std::abs(samples[i] - expectedSamples[i]));
            EXPECT_LT(difference, 0.001f) << sound.name << " after " << earlierSound.name;
        }
    }
}

TEST_F(AudioOutput, PlaysShortSoundsAfterALongOne) {  // the sound reuses the music's mixer voice
    Ref<AudioSource> sound = AddSource(Clip(5, 500));
    sound->Play();
    // The reference from before the music. Settings kept from the long clip would change the
    // loudness at 500 Hz when the sound plays again.
    const float clearVolume = Measure(500).left;
    sound->Stop();
    Run(0.1f);
    Ref<AudioSource> music = AddSource(Clip(11, 3000));
    music->Play();
    Run(1.9f);
    music->Stop();
    Run(0.1f);
    sound->Play();
    EXPECT_NEAR(Measure(500).left / clearVolume, 1, 0.02f);
}

TEST_F(AudioOutput, LoopsRepeatWithoutPause) {
    for (const float seconds : {0.5f, 11.f}) {  // long sounds are decoded in pieces
        // Both lengths hold whole periods of 500 Hz (250 and 5500), so a correct loop continues
        // the wave without a jump at the seam.
        const Ref<AudioSource> loop = AddSource(Clip(seconds, 500));
        loop->isLooping = true;
        loop->Play();
        const float volume = Measure(500).left;
        // The step of 0.15 s is about what one Measure takes. 2.5 lengths cross the seam twice: at
        // 0.5 and 1 s for the short clip.
        for (float time = 0; time < seconds * 2.5f; time += 0.15f)
            ASSERT_NEAR(Measure(500).left / volume, 1, 0.02f) << "after " << time << " of " << seconds << " s";
        loop->Stop();
        Run(0.1f);
    }
}

TEST_F(AudioOutput, HasNoClicksWhenSoundsAreInterrupted) {
    Ref<AudioSource> source = AddSource(Clip(5, 200));
    float lastSample = 0, largestStep = 0;  // largestStep: between neighbouring samples
    const auto runFrame = [&] {
        world.Step(FRAME_SECONDS);
        const std::span<const float> output = Audio::Output();
        // Looks at the left side alone. lastSample is kept from frame to frame, so a jump at a
        // frame border counts too.
        for (size_t i = 0; i < output.size(); i += 2) {
            largestStep = std::max(largestStep, std::abs(output[i] - lastSample));
            lastSample = output[i];
        }
    };
    source->Play();
    for (int i = 0; i < 7; ++i) runFrame();
    // The steepest step of the undisturbed tone. In the clip it is 0.5 * 2 pi * 200 / 48000 =
    // 0.013, while a hard cut at the peak would jump by 0.5.
    const float toneStep = largestStep;
    // The order matters: Play needs the source stopped by the act before it, and Resume needs it
    // paused. The last act hides the object, so the next round has to show it again.
    const std::function<void()> interruptions[] = {[&] { source->Stop(); }, [&] { source->Play(); },
                                                   [&] { source->Pause(); }, [&] { source->Resume(); },
                                                   [&] { source->Host()->SetActive(false); }};
    for (const float seconds : {5.f, 12.f}) {  // short sounds are decoded at once, long ones while they play
        source->Host()->SetActive(true);
        source->clip = Clip(seconds, 200);
        source->Play();
        for (const auto& interrupt : interruptions) {
            // Seven frames hold 23 1/3 periods of 200 Hz, so the first interruption meets the wave
            // away from its zero.
            for (int i = 0; i < 7; ++i) runFrame();
            interrupt();
        }
        for (int i = 0; i < 7; ++i) runFrame();
        EXPECT_LT(largestStep, toneStep * 2) << seconds;
        // The object was hidden seven frames ago, so the fade must have reached silence.
        EXPECT_LT(std::abs(lastSample), 0.0001f) << seconds;
    }
}

TEST_F(AudioOutput, ContinuesWhenTheDeviceIsReopened) {
    std::vector<float> samples = ToneSamples(1, 500), secondTone = ToneSamples(11, 1500);  // 500 Hz, then 1500 Hz
    samples.insert(samples.end(), secondTone.begin(), secondTone.end());
    AudioClip tune(samples);
    // The 5 s clips are decoded at once and the 12 s tune while it plays, so both kinds have to
    // survive the reopening.
    Ref<AudioSource> effect = AddSource(Clip(5, 3000)), music = AddSource(&tune), speech = AddSource(Clip(5, 4000));
    for (const Ref<AudioSource>& source : {effect, music, speech}) source->Play();
    Run(0.8f);
    // Stopped right before the reopening, this source must not come back with the two that still
    // play.
    speech->Stop();
    Speaker::Instance().Reopen();
    // Ends about 0.95 s into the tune, just before it changes to 1500 Hz. The check for 1500 Hz
    // ends at about 1.3 s; had the tune restarted from its beginning, it would still be at 500 Hz
    // then.
    EXPECT_GT(Measure(500).left, 0.1f);
    EXPECT_GT(Measure(3000).left, 0.1f);
    Run(0.2f);
    EXPECT_GT(Measure(1500).left, 0.1f);
    EXPECT_LT(Measure(4000).left, 0.01f);
}

// Twelve equal tones started together add up to 12 * 0.9 = 10.8, far above the limit of 1. The
// lower bound makes sure that the mixer doesn't keep the limit by making the sum too soft.
TEST_F(AudioOutput, StaysBelowFullVolumeWithManySounds) {
    std::vector<Ref<AudioSource>> sources;
    for (int i = 0; i < 12; ++i) {
        sources.push_back(AddSource(Clip(1, 300, 0.9f)));
        sources.back()->Play();
    }
    float loudestSample = 0;
    for (int i = 0; i < 30; ++i) {
        world.Step(FRAME_SECONDS);
        for (const float sample : Audio::Output()) loudestSample = std::max(loudestSample, std::abs(sample));
    }
    EXPECT_GT(loudestSample, 0.8f);
    EXPECT_LE(loudestSample, 1.f);
}
