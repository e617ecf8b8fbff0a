// Estimates of the time that an encode still needs.
#include <gtest/gtest.h>

#include "frontend/src/Panels/EncodeUIManager.h"

using RWT::Frontend::EncodeUIManager;

TEST(EncodingTimes, AreTheMeanOfTheLatestEstimates) {
    struct Step {
        double progress, elapsed;
        double remaining, total;  // -1: not known yet
    };
    Step const steps[] = {
        {0.001, 1, -1, -1},  // too early to tell anything
        {0.5, 10, -1, -1},   // 20 s
        {0.5, 11, -1, -1},   // 22 s
        {0.5, 12, 10, 22},   // 24 s
        {0.5, 12, 10.5, 22},   {0.5, 12, 10.8, 22},  {0.5, 12, 11, 23},
        {0.5, 12, 11.143, 23}, {0.5, 12, 11.25, 23}, {0.5, 12, 11.75, 23},  // the first one is forgotten
        {1, 30, 0, 24},                                                     // the end
        {1, 99, 0, 24},                                                     // no news after it
    };
    EncodeUIManager::Samples samples;
    double lastProgress = 0;
    for (Step const& step : steps) {
        EncodeUIManager::CalculateProgressTime(samples, lastProgress, step.progress, step.elapsed);
        double total = 0;
        EXPECT_NEAR(EncodeUIManager::CalculateRemainingTime(samples, step.elapsed, total), step.remaining, 0.001)
            << step.elapsed;
        EXPECT_EQ(total, step.total) << step.elapsed;
    }
}
