#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "analytics/analytics_hooks.h"
#include "analytics/metrics_log.h"
#include "analytics/recorded_times.h"
#include "analytics/report_times.h"

namespace Qorvel::Metrics::Analytics {

/// Measures how long activities take, without the time in the background, and counts how they end.
/// Telemetry hears of it now and then. For the main thread.
///
///     const auto loading = activities.BeginEvent("load board");
///     ...
///     activities.EndEvent(loading);
class Activities {
 public:
  /// Stands for an activity until it has ended. 0 is none.
  using Id = std::uint32_t;

  /// At most so many activities run at a time, and so many kinds of them are measured.
  static constexpr std::size_t Most = 500;
  /// An activity that takes longer is given up.
  static constexpr Engine::Seconds LongestTime{5 * 60};

  /// `place` is always where the player is, and `session_id` that of the running session. `log` is
  /// optional.
  Activities(std::shared_ptr<BatchedTrackService> telemetry, const AnalyticsHooks& hooks,
             const GamePlace& place, const std::string& session_id, std::shared_ptr<MetricsLog> log)
      : _telemetry(std::move(telemetry)),
        _hooks(hooks),
        _place(place),
        _session_id(session_id),
        _log(std::move(log)) {}

  // Beginning returns 0 for an activity without a name, and when too many are running. Ending
  // returns false for one that isn't running.

  Id BeginEvent(std::string name, std::string details = {});
  bool EndEvent(Id id);
  /// Adds an event that the caller has measured.
  void AddEvent(std::string name, std::string details, Engine::Seconds duration);

  Id BeginFlow(std::string name, std::string details = {});
  /// A failure needs an `info` that says why.
  bool EndFlow(Id id, CodeFlow::EState state, std::string info = {});

  void Pause();
  void Resume();
  /// Call this often: it gives up activities that take too long.
  void Beat();

 private:
  struct Begun {
    Activity What;
    Engine::Seconds Time;
  };
  class Running {
   public:
    Id Begin(Activity what, Engine::Seconds now);
    std::optional<Begun> End(Id id);
    /// Removes an activity that began at this time or earlier, and returns it.
    std::optional<Begun> TakeOld(Engine::Seconds latest);

   private:
    std::map<Id, Begun> _running;
    Id _last = 0;
  };

  /// How long the game has been in the foreground.
  Engine::Seconds Foreground() const;
  void Add(const RecordedEvent& event);
  void ReportEvents();
  void Add(const CodeFlow& flow);
  void ReportFlows();
  MetricsLog::Origin OriginOf(const Activity& what) const;

  const std::shared_ptr<BatchedTrackService> _telemetry;
  const AnalyticsHooks& _hooks;
  const GamePlace& _place;
  const std::string& _session_id;
  const std::shared_ptr<MetricsLog> _log;

  Running _events;
  std::map<Activity, RecordedTimes> _times;
  ReportTimes _event_reports;

  Running _flows;
  using End = std::pair<CodeFlow::EState, std::string>;
  std::map<Activity, std::map<End, int>> _ends;
  ReportTimes _flow_reports;

  Engine::Seconds _background{0};
  std::optional<Engine::Seconds> _pause_time;
};

}  // namespace Qorvel::Metrics::Analytics
