#pragma once

#include <array>
#include <string>

#include "core/container/qdk.h"
#include "core/results/preconditions.h"
#include "engine/runtime/clock.h"
#include "engine/storage/configuration.h"
#include "telemetry/events/calls.h"

namespace Qorvel::Metrics::Analytics {

/// What differs from game to game in how its players are measured. The configuration names the
/// values that aren't as here, with times in seconds: `analytics.BetweenVisitLogTimeSpan = 3600`.
/// What only the program knows, such as the `Demographic`, it sets with a decorator.
struct AnalyticsSettings {
  enum class EEnvironment { Development, Sandbox, Production };
  friend constexpr auto EnumTexts(EEnvironment) {
    return std::array{"development", "sandbox", "production"};
  }

  std::string AppId;
  std::string AppVersion;
  /// The version of the engine that the game is made with.
  std::string EngineVersion = "unknown";
  EEnvironment Environment = EEnvironment::Development;
  /// True for a game that was played before it had analytics: it tells of no installation.
  bool WasAlreadyInstalled = false;
  /// Whether telemetry hears of events that `AnalyticsHooks::OnAsked` decides about, when nobody
  /// does.
  bool TrackNonCritical = true;
  /// What is known of the player. Without a locale, it is the device's.
  Qdk::Services::Track::DemographicCall Demographic{};

  /// A player who was away for so long comes back to a new session.
  Engine::Seconds NewSessionAfterInactivityTimeSpan{15 * 60};
  /// How often the running session is stored, in case the game is killed.
  Engine::Seconds AutoSaveEndSessionAfterTimeSpan{60};

  // How long telemetry isn't told the same again.

  Engine::Seconds BetweenVisitLogTimeSpan{12 * 60 * 60};
  Engine::Seconds BetweenLanguageLogTimeSpan{7 * 24 * 60 * 60};
  Engine::Seconds BetweenDemographicLogTimeSpan{7 * 24 * 60 * 60};
  Engine::Seconds BetweenNotificationLogTimeSpan{7 * 24 * 60 * 60};

  /// How long players have waited already when the game starts.
  Engine::Seconds ColdStartLoadTime{0};

  /// So many milliseconds are told apart. 0 switches the measurement of frames off.
  int MaxFrameTimeStored = 250;
  /// When frames take so many milliseconds on average, they are slow.
  float LowFrameRateInMs = 66.666664f;
  // The first report of frames comes after one of these times, the next ones each so many times
  // later.
  Engine::Seconds SendFpsToBackendForHighFrameRatesTimeSpan{60};
  Engine::Seconds SendFpsToBackendForLowFrameRatesTimeSpan{15};
  float FrameRateLimiterMultiplier = 2;

  // The same for activities: how long they take, and how they end. See `Activities`.

  Engine::Seconds SendRecordedEventEveryTimeSpan{60};
  float SentRecordedEventLimiterMultiplier = 2;
  Engine::Seconds SendCodeFlowEveryTimeSpan{60};
  float SentCodeFlowLimiterMultiplier = 2;

  // An activity that takes longer is given up.
  Engine::Seconds DiscardRecordedEventTimeSpan{5 * 60};
  Engine::Seconds MissingCodeFlowTimeSpan{5 * 60};
  // At most so many run at a time, and so many kinds of them are measured.
  int TelemetryRecordEventLimit = 500;
  int TelemetryCodeFlowLimit = 500;
  /// Longer times aren't told apart.
  Engine::Seconds MaxRecordedEventTime{60};
  /// Two times that are told apart differ by this factor.
  double RecordedEventTimePowerBase = 1.5;
  /// How often activities are looked through for those that take too long.
  Engine::Seconds TelemetryHeartBeatPeriod{1};
  /// Whether the calls of the remote log are such activities, in games that have one.
  bool LogServiceAnalyticsRequired = true;

  /// Throws an `std::invalid_argument` for a value that can't be read.
  static AnalyticsSettings Read(const Engine::Configuration& configuration,
                                const Core::QdkSettings& app);
  /// Names every value that makes no sense.
  Core::ErrorHandling::PreconditionsResult Check() const;
  /// Where the preferences keep a value of this game.
  std::string Key(const char* name) const {
    return std::string("Qorvel_Metrics_Analytics_") + name + '_' + AppId;
  }

  static void Members(auto& r, auto&& member) {
    member("Environment", r.Environment);
    member("WasAlreadyInstalled", r.WasAlreadyInstalled);
    member("TrackNonCritical", r.TrackNonCritical);
    member("NewSessionAfterInactivityTimeSpan", r.NewSessionAfterInactivityTimeSpan);
    member("AutoSaveEndSessionAfterTimeSpan", r.AutoSaveEndSessionAfterTimeSpan);
    member("BetweenVisitLogTimeSpan", r.BetweenVisitLogTimeSpan);
    member("BetweenLanguageLogTimeSpan", r.BetweenLanguageLogTimeSpan);
    member("BetweenDemographicLogTimeSpan", r.BetweenDemographicLogTimeSpan);
    member("BetweenNotificationLogTimeSpan", r.BetweenNotificationLogTimeSpan);
    member("ColdStartLoadTime", r.ColdStartLoadTime);
    member("MaxFrameTimeStored", r.MaxFrameTimeStored);
    member("LowFrameRateInMs", r.LowFrameRateInMs);
    member("SendFpsToBackendForHighFrameRatesTimeSpan",
           r.SendFpsToBackendForHighFrameRatesTimeSpan);
    member("SendFpsToBackendForLowFrameRatesTimeSpan", r.SendFpsToBackendForLowFrameRatesTimeSpan);
    member("FrameRateLimiterMultiplier", r.FrameRateLimiterMultiplier);
    member("SendRecordedEventEveryTimeSpan", r.SendRecordedEventEveryTimeSpan);
    member("SentRecordedEventLimiterMultiplier", r.SentRecordedEventLimiterMultiplier);
    member("SendCodeFlowEveryTimeSpan", r.SendCodeFlowEveryTimeSpan);
    member("SentCodeFlowLimiterMultiplier", r.SentCodeFlowLimiterMultiplier);
    member("DiscardRecordedEventTimeSpan", r.DiscardRecordedEventTimeSpan);
    member("MissingCodeFlowTimeSpan", r.MissingCodeFlowTimeSpan);
    member("TelemetryRecordEventLimit", r.TelemetryRecordEventLimit);
    member("TelemetryCodeFlowLimit", r.TelemetryCodeFlowLimit);
    member("MaxRecordedEventTime", r.MaxRecordedEventTime);
    member("RecordedEventTimePowerBase", r.RecordedEventTimePowerBase);
    member("TelemetryHeartBeatPeriod", r.TelemetryHeartBeatPeriod);
    member("LogServiceAnalyticsRequired", r.LogServiceAnalyticsRequired);
  }
};

}  // namespace Qorvel::Metrics::Analytics
