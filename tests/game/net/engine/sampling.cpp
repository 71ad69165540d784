/*
 * Checks how a bounded series of measurements yields an average and a deviation, and how reading
 * them changes the series.
 */
#include "game/net/engine/sampling.h"

#include <gtest/gtest.h>

namespace {

// GetValue returns the average and writes the deviation to its argument. Constructing this is
// therefore a reading, which may remove samples.
struct SampleValues {
    int32_t average, deviation;
    explicit SampleValues(CSampling& sample) { average = sample.GetValue(deviation); }
};

TEST(Sampling, ReadingTheAverageRemovesOutliers) {
    CSampling sample;
    for (int value : {100, 102, 98, 400, 0, -5}) sample.Regist(value);
    EXPECT_EQ(sample.LastValue(), 400);  // ignores values below 1
    const SampleValues first(sample);
    EXPECT_EQ(first.average, 100);
    // Still includes 400: the mean of 100, 102, 98 and 400 is 175 and the deviation 129.9, cut to
    // 129.
    EXPECT_EQ(first.deviation, 129);
    EXPECT_EQ(SampleValues(sample).deviation, 1);  // the first reading has removed the outlier, 400
}

TEST(Sampling, AverageIsZeroWhenAllSamplesCountAsOutliers) {
    CSampling sample;
    sample.Regist(10);
    sample.Regist(11);
    EXPECT_EQ(SampleValues(sample).average, 0);
    EXPECT_EQ(sample.FirstValue(), 0);
}

TEST(Sampling, KeepsTheNewestHundredSamples) {
    CSampling sample;
    // The 101st sample pushes out the oldest, 1.
    for (int i = 1; i <= 101; ++i) sample.Regist(i);
    EXPECT_EQ(sample.FirstValue(), 2);
}

}  // namespace
