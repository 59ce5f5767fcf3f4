#include "analytics/analytics_settings.h"

#include <chrono>
#include <optional>
#include <stdexcept>
#include <string_view>

#include "core/results/multi_preconditions.h"
#include "core/values/string_util.h"

namespace Qorvel::Metrics::Analytics {

using namespace std::chrono_literals;
using Core::Util::StringUtil::TryParseInvariant;

namespace {

bool Parse(std::string_view text, AnalyticsSettings::EEnvironment& value) {
  return Qorvel::Detail::FromEnumText(text, value);
}
bool Parse(std::string_view text, Engine::Seconds& value) {
  const auto seconds = TryParseInvariant<double>(text);
  if (seconds) value = Engine::Seconds{*seconds};
  return seconds.has_value();
}
template <class T>
bool Parse(std::string_view text, T& value) {
  const auto read = TryParseInvariant<T>(text);
  if (read) value = *read;
  return read.has_value();
}

}  // namespace

AnalyticsSettings AnalyticsSettings::Read(const Engine::Configuration& configuration,
                                          const Core::QdkSettings& app) {
  AnalyticsSettings settings{.AppId = app.AppId, .AppVersion = app.AppVersion};
  Members(settings, [&](const char* name, auto& value) {
    const std::string key = std::string("analytics.") + name;
    const auto text = configuration.Get(key);
    if (text && !Parse(*text, value)) {
      throw std::invalid_argument("The configuration has no such " + key + ": " + *text);
    }
  });
  return settings;
}

Core::ErrorHandling::PreconditionsResult AnalyticsSettings::Check() const {
  Core::ErrorHandling::MultiPreconditions checks;
  checks.True(ColdStartLoadTime >= 0s, "ColdStartLoadTime >= 0");
  checks.True(LowFrameRateInMs >= 0, "LowFrameRateInMs >= 0");
  checks.True(FrameRateLimiterMultiplier > 0, "FrameRateLimiterMultiplier > 0");
  checks.True(MaxFrameTimeStored >= 0, "MaxFrameTimeStored >= 0");
  checks.True(SentRecordedEventLimiterMultiplier >= 0, "SentRecordedEventLimiterMultiplier >= 0");
  checks.True(SentCodeFlowLimiterMultiplier >= 0, "SentCodeFlowLimiterMultiplier >= 0");
  checks.True(MaxRecordedEventTime >= 1ms, "MaxRecordedEventTime >= 1 ms");
  checks.True(RecordedEventTimePowerBase > 1, "RecordedEventTimePowerBase > 1");
  checks.True(TelemetryHeartBeatPeriod > 0s, "TelemetryHeartBeatPeriod > TimeSpan.Zero");
  return checks.AsPreconditionsResult();
}

}  // namespace Qorvel::Metrics::Analytics
