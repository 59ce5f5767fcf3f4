/*
 * Builds the settings of one game from its configuration and checks the numbers among them. The
 * two steps are separate: Read refuses text that can't be read, while Check judges values that
 * were read well but make no sense. Values that a program sets after Read are therefore judged
 * only when Check runs after that.
 */
#include "analytics/analytics_settings.h"

#include <chrono>

#include "analytics/read_settings.h"
#include "core/results/multi_preconditions.h"

namespace Qorvel::Metrics::Analytics {

using namespace std::chrono_literals;
AnalyticsSettings AnalyticsSettings::Read(const Engine::Configuration& configuration,
                                          const Core::QdkSettings& app) {
  // The members not named here start with the defaults of the header, and ReadSettings then
  // replaces those that the configuration names.
  AnalyticsSettings settings{.AppId = app.AppId, .AppVersion = app.AppVersion};
  ReadSettings(configuration, "analytics", settings);
  return settings;
}

Core::ErrorHandling::PreconditionsResult AnalyticsSettings::Check() const {
  Core::ErrorHandling::MultiPreconditions checks;
  checks.True(ColdStartLoadTime >= 0s, "ColdStartLoadTime >= 0");
  checks.True(LowFrameRateInMs >= 0, "LowFrameRateInMs >= 0");
  checks.True(FrameRateLimiterMultiplier > 0, "FrameRateLimiterMultiplier > 0");
  // 0 has to pass, because it switches the measurement of frames off.
  checks.True(MaxFrameTimeStored >= 0, "MaxFrameTimeStored >= 0");
  checks.True(SentRecordedEventLimiterMultiplier >= 0, "SentRecordedEventLimiterMultiplier >= 0");
  checks.True(SentCodeFlowLimiterMultiplier >= 0, "SentCodeFlowLimiterMultiplier >= 0");
  checks.True(MaxRecordedEventTime >= 1ms, "MaxRecordedEventTime >= 1 ms");
  // With a base of 1, no step would lead from one time to a longer one.
  checks.True(RecordedEventTimePowerBase > 1, "RecordedEventTimePowerBase > 1");
  checks.True(TelemetryHeartBeatPeriod > 0s, "TelemetryHeartBeatPeriod > TimeSpan.Zero");
  return checks.AsPreconditionsResult();
}

}  // namespace Qorvel::Metrics::Analytics
