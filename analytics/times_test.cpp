/*
 * Feeds known times to both kinds of collections, `FrameTimes` and `RecordedTimes`, and compares
 * the figures they give. A template runs the same hundred times through either, which shows where
 * their percentiles differ.
 */
#include <gmock/gmock.h>

#include "analytics/frame_times.h"
#include "analytics/recorded_times.h"

namespace Qorvel::Metrics::Analytics {
namespace {

using testing::ElementsAre;

template <class Times>
void Add(Times& times, int count, double milliseconds) {
  for (int i = 0; i < count; ++i) times.Add(milliseconds);
}

template <class Times>
TimeFigures FiguresOfAHundred() {
  Times times{AnalyticsSettings()};
  Add(times, 50, 10);
  Add(times, 40, 20);
  Add(times, 9, 30);
  // The average is (500 + 800 + 270 + 100.4) / 100 = 16.7, told as 16. For the median, one kind
  // takes the 50th time, which is 10, the other the 51st, which is 20.
  Add(times, 1, 100.4);
  const auto figures = times.Take();
  EXPECT_FALSE(times.Take());
  EXPECT_EQ(figures->Count, 100);
  return *figures;
}

/// The services compare these figures with those of other games, so each kind keeps its own rule.
TEST(Times, HaveTwoRulesForPercentiles) {
  EXPECT_THAT(FiguresOfAHundred<FrameTimes>().Values, ElementsAre(16, 10, 20, 30, 30, 100));
  EXPECT_THAT(FiguresOfAHundred<RecordedTimes>().Values, ElementsAre(16, 20, 30, 30, 100, 100));
}

TEST(Times, OfASingleFrameAreRoundedUpUnlessItWasInTime) {
  FrameTimes frames{AnalyticsSettings()};
  const auto median = [&](double milliseconds) {
    // Taking the figures empties the collection, so the next median is that of one frame again.
    frames.Add(milliseconds);
    return frames.Take()->Values[1];
  };
  EXPECT_EQ(median(0), 0);
  EXPECT_EQ(median(16.2), 16);
  EXPECT_EQ(median(16.67), 17);
  EXPECT_EQ(median(20.2), 21);
  EXPECT_EQ(median(66.1), 66);
  EXPECT_EQ(median(1000), 249);
}

TEST(Times, KeepTheirProportionsHoweverManyThereAre) {
  RecordedTimes times{AnalyticsSettings()};
  // Two thirds are 10 and one third is 1000, which makes an average of 340.
  for (int i = 0; i < 300'000; ++i) times.Add(i % 3 == 0 ? 1000 : 10);
  EXPECT_THAT(times.Take()->Values, ElementsAre(testing::AllOf(testing::Ge(339), testing::Le(341)),
                                                10, 1000, 1000, 1000, 1000));
}

}  // namespace
}  // namespace Qorvel::Metrics::Analytics
