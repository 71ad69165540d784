/*
 * Plays short recipes and songs and measures the samples, since exact waveforms would be too
 * brittle to compare. PlaySynth and PlaySong take a file name for error messages and the text
 * itself, and return a Sound. The tests then check its length, its peak in decibels, its power or
 * the level at chosen moments. Errors must arrive as SourceError.
 */
#include "tools/builder/sound.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "tools/builder/synth.h"

using namespace Content;

// Full scale is 0 decibels and quieter peaks are negative: a peak of 0.708 gives -3. A silent
// sound gives minus infinity, which fails the comparisons here.
static float PeakDecibels(const Sound& sound) {
    float peak = 0;
    for (const float sample : sound.samples) peak = std::max(peak, std::abs(sample));
    return 20 * std::log10(peak);
}

static float SampleDifference(const Sound& sound, std::size_t from, std::size_t to) {
    return std::abs(sound.samples.at(to) - sound.samples.at(from));
}

TEST(Synth, NormalisesThePeakAndIsSilentAtBothEnds) {
    // Without hall=0 the echo would make the sound longer than its notes. The pad delays the
    // second note by 0.1 s, so the two follow each other and last 0.2 s.
    const Sound sound =
        PlaySynth("a.synth", "// two notes\nhall=0\nsynth 0.1 triangle C5\nsynth 0.1 square C4 pad 0.1\n");
    EXPECT_NEAR(double(sound.Length()) / sound.rate, 0.2, 0.001);
    EXPECT_NEAR(PeakDecibels(sound), -3, 0.1);
    EXPECT_LT(std::abs(sound.samples.front()) + std::abs(sound.samples.back()), 0.05f);
    EXPECT_LT(std::abs(sound.samples[std::size_t(sound.rate) / 10]), 0.05f);  // silent where the second note starts
}

TEST(Synth, AddsTheEchoOfTheStadium) {
    const Sound sound = PlaySynth("a.synth", "synth 0.05 whitenoise\n");
    const auto peakBetween = [&](double from, double to) {
        const auto at = [&](double seconds) { return sound.samples.begin() + std::ptrdiff_t(seconds * sound.rate); };
        return std::abs(
            *std::max_element(at(from), at(to), [](float a, float b) { return std::abs(a) < std::abs(b); }));
    };
    ASSERT_GT(double(sound.Length()) / sound.rate, 0.4);
    // The noise ends at 0.05 s, so whatever is heard from 0.06 s on is echo.
    EXPECT_GT(peakBetween(0.06, 0.12), 0.01f);
    EXPECT_LT(peakBetween(0.06, 0.12), peakBetween(0, 0.05) * 0.4f);
    EXPECT_LT(std::abs(sound.samples.back()), 0.0005f);
}

TEST(Synth, LoopsSeamlessly) {
    const Sound sound = PlaySynth("a.synth", "gain=-9\nloop=0.2\nsynth 1 sine 97.3\n");
    // The 0.2 s of the loop setting are taken from the length of 1 s. At 97.3 Hz the remaining 0.8
    // s hold 77.84 waves, so a plain cut would leave a jump between the end and the start.
    EXPECT_NEAR(double(sound.Length()) / sound.rate, 0.8, 0.001);
    EXPECT_NEAR(PeakDecibels(sound), -9, 0.1);
    EXPECT_LT(SampleDifference(sound, sound.Length() - 1, 0), 0.02f);
}

TEST(Synth, UsesDifferentNoiseForEachLineOfTheRecipe) {
    const Sound sound = PlaySynth("a.synth", "synth 0.1 whitenoise\nsynth 0.1 whitenoise pad 0.1\n");
    const std::size_t halfLength = sound.Length() / 2;
    double correlation = 0, power = 0;
    for (std::size_t i = 0; i < halfLength; ++i) {
        correlation += double(sound.samples[i]) * double(sound.samples[halfLength + i]);
        power += double(sound.samples[i]) * double(sound.samples[i]);
    }
    // Dividing by the power makes the result 1 if the second half repeats the first, and close to
    // 0 for unrelated noise.
    EXPECT_LT(std::abs(correlation / power), 0.1);
}

TEST(Synth, DriveSettingMakesASoundLouderAtTheSamePeak) {
    const auto power = [](const char* text) {
        double sum = 0;
        for (const float sample : PlaySynth("a.synth", text).samples) sum += double(sample) * double(sample);
        return sum;
    };
    const char* const recipe = "synth 0.3 sine 100 fade l 0 0.3 0.3\n";
    // Both sounds are brought to the same peak, so more power can only come from a fuller
    // waveform.
    EXPECT_GT(power(("drive=9\n" + std::string(recipe)).c_str()), 2 * power(recipe));
}

TEST(Synth, ReportsTheLineOfAnError) {
    for (const char* text : {"synth 0.1 sine A4\nsinth 1", "synth 0.1 sine A4\nloud=1"}) try {
            PlaySynth("a.synth", text);
            ADD_FAILURE() << text;
        } catch (const SourceError& problem) {
            EXPECT_NE(std::string(problem.what()).find("a.synth:2:"), std::string::npos) << problem.what();
        }
}

TEST(Song, PlaysItsPartsInOrder) {
    const Sound song = PlaySong("a.song",
                                "tempo=120 order=[A, B] gain=-12\n"
                                "A bass \"a...............\"\n"
                                "B drums \"................\"\n");
    EXPECT_EQ(song.channels, 2);
    // At 120 beats per minute a beat takes 0.5 s and a bar of 16 steps 2 s. The silent bar of B
    // counts in full.
    EXPECT_NEAR(double(song.Length()) / song.rate, 4, 0.001);  // two bars of four beats
    EXPECT_NEAR(PeakDecibels(song), -12, 0.1);
    // These are an order that names an unknown part, a bar with 4 steps instead of 16, and a
    // letter that is no note.
    EXPECT_THROW(PlaySong("a.song", "order=[C]\nA bass \"a...............\"\n"), SourceError);
    EXPECT_THROW(PlaySong("a.song", "order=[A]\nA bass \"a...\"\n"), SourceError);
    EXPECT_THROW(PlaySong("a.song", "order=[A]\nA bass \"x...............\"\n"), SourceError);
}

TEST(Song, FadesAfterItsLastNoteUnlessItLoops) {
    // The note starts at step 14 of 16, or 1.75 s, and rings past the end of the bar at 2 s. A
    // loop, which is the default, keeps its length and carries the rest over to its start. With
    // loop=false the song gets longer instead, and its start stays silent.
    const Sound loop = PlaySong("a.song", "tempo=120 order=[A]\nA picking \"..............a.\"\n"),
                tune = PlaySong("a.song", "tempo=120 loop=false order=[A]\nA picking \"..............a.\"\n");
    EXPECT_NEAR(double(loop.Length()) / loop.rate, 2, 0.001);
    EXPECT_GT(std::abs(loop.samples.at(1000)), 0.001f) << "the end of the note must be heard in the next round";
    EXPECT_GT(double(tune.Length()) / tune.rate, 3);
    EXPECT_EQ(tune.samples.at(1000), 0);
    EXPECT_LT(std::abs(tune.samples.back()), 0.0005f);
}
