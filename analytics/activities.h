#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "analytics/activity_end.h"
#include "analytics/analytics_hooks.h"
#include "analytics/analytics_settings.h"
#include "analytics/metrics_log.h"
#include "analytics/recorded_times.h"
#include "analytics/report_times.h"

namespace Qorvel::Metrics::Analytics {

/// Measures how long activities take, without the time in the background, and counts how they end.
/// Telemetry hears of it now and then. For the main thread.
///
///     const auto loading = activities.BeginEvent("load board");  // how long does it take?
///     ...
///     activities.EndEvent(loading);
///
///     const auto buying = activities.BeginFlow("buy");  // how does it end?
///     ...
///     activities.EndFlow(buying, CodeFlow::EState::Failure, "no money");
///
/// A task is asked both: `co_await activities.WrapWithTelemetry("load board", Load())`.
class Activities : public std::enable_shared_from_this<Activities> {
 public:
  /// Stands for an activity until it has ended. 0 is none.
  using Id = std::uint32_t;

  /// `place` is always where the player is, and `session_id` that of the running session. `log` is
  /// optional.
  Activities(std::shared_ptr<BatchedTrackService> telemetry, const AnalyticsHooks& hooks,
             const GamePlace& place, const std::string& session_id,
             const AnalyticsSettings& settings, std::shared_ptr<MetricsLog> log)
      : _telemetry(std::move(telemetry)),
        _hooks(hooks),
        _place(place),
        _session_id(session_id),
        _settings(settings),
        _log(std::move(log)) {}
  /// Measures nothing from now on.
  void Dispose() { _is_disposed = true; }

  /// Whether activities are measured: only while the application runs.
  bool IsActive() const { return !_is_disposed && !_session_id.empty(); }

  // Beginning returns 0 for an activity without a name, and when too many are running. Ending
  // returns false for one that isn't running.

  Id BeginEvent(std::string name, std::string details = {});
  bool EndEvent(Id id);
  /// Adds an event that the caller has measured.
  bool AddEvent(std::string name, std::string details, Engine::Seconds duration);

  Id BeginFlow(std::string name, std::string details = {});
  /// A failure needs an `info` that says why.
  bool EndFlow(Id id, CodeFlow::EState state, std::string info = {});

  /// Measures the task until it ends, and returns it.
  template <class T>
  Engine::Task<T> WrapWithTelemetry(std::string name, Engine::Task<T> task,
                                    std::string details = {}) {
    if (IsActive()) {
      const Id flow = BeginFlow(name, details);
      const Id event = BeginEvent(std::move(name), std::move(details));
      EndWith(weak_from_this(), task, flow, event);
    }
    return task;
  }

  /// The application starts, in the foreground. The wait for the first reports begins anew.
  void Begin();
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
    std::size_t Size() const { return _running.size(); }
    Id Begin(Activity what, Engine::Seconds now);
    std::optional<Begun> End(Id id);
    /// Removes an activity that began at this time or earlier, and returns it.
    std::optional<Begun> TakeOld(Engine::Seconds latest);

   private:
    std::map<Id, Begun> _running;
    Id _last = 0;
  };

  template <class T>
  static Engine::Task<> EndWith(std::weak_ptr<Activities> weak, Engine::Task<T> task, Id flow,
                                Id event) {
    co_await task.Ended();
    const auto self = weak.lock();
    if (!self) co_return;
    const ActivityEnd end = EndOf(task);
    self->EndFlow(flow, end.State, end.Info);
    self->EndEvent(event);
  }

  bool CanRun(const char* operation) const;
  bool HasRoomForEvent(std::size_t count) const;
  bool HasRoomForFlow(std::size_t count) const;
  /// How long the game has been in the foreground.
  Engine::Seconds Foreground() const;
  bool Add(const RecordedEvent& event);
  void ReportEvents();
  void Add(const CodeFlow& flow);
  void ReportFlows();
  MetricsLog::Origin OriginOf(const Activity& what) const;

  const std::shared_ptr<BatchedTrackService> _telemetry;
  const AnalyticsHooks& _hooks;
  const GamePlace& _place;
  const std::string& _session_id;
  const AnalyticsSettings& _settings;
  const std::shared_ptr<MetricsLog> _log;
  bool _is_disposed = false;

  Running _events;
  std::map<Activity, RecordedTimes> _times;
  ReportTimes _event_reports{_settings.SentRecordedEventLimiterMultiplier};

  Running _flows;
  std::map<Activity, std::map<ActivityEnd, int>> _ends;
  ReportTimes _flow_reports{_settings.SentCodeFlowLimiterMultiplier};

  Engine::Seconds _background{0};
  std::optional<Engine::Seconds> _pause_time;
  Engine::Seconds _last_beat{0};
};

}  // namespace Qorvel::Metrics::Analytics
