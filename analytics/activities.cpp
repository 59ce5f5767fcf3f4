/*
 * Times events and counts how flows end, keeping kinds apart by name, details and place. Beginning
 * files an activity under a new id in a Running; ending takes it out and passes it to an Add
 * overload, which updates _times or _ends and raises the hook. Reports have no timer of their own:
 * Add, EndFlow and Beat ask the ReportTimes whether one is due, and it goes to the log if there is
 * one, otherwise to telemetry. Events are timed by the foreground clock, flows by real time.
 */
#include "analytics/activities.h"

#include "core/results/preconditions.h"
#include "core/text/text.h"

namespace Qorvel::Metrics::Analytics {

using namespace std::chrono_literals;
using Core::ToText;
using Core::ErrorHandling::Preconditions;
using Engine::Clock;
using Engine::Seconds;
using enum CodeFlow::EState;

namespace {

// The count is the one before adding: with a limit of 3, a count of 2 passes and 3 is refused.
// std::cmp_less compares by value, so a negative limit leaves no room instead of turning into a
// huge unsigned one.
bool HasRoom(std::size_t count, int limit, const char* name) {
  return Preconditions::True(std::cmp_less(count, limit), "The {0} of {1} has been reached", name,
                             limit);
}

}  // namespace

bool Activities::CanRun(const char* operation) const {
  return Preconditions::False(_is_disposed,
                              "AnalyticsTelemetry was already disposed when calling {0}()",
                              operation) &&
         IsActive();
}

bool Activities::HasRoomForEvent(std::size_t count) const {
  return HasRoom(count, _settings.TelemetryRecordEventLimit, "TelemetryRecordEventLimit");
}

bool Activities::HasRoomForFlow(std::size_t count) const {
  return HasRoom(count, _settings.TelemetryCodeFlowLimit, "TelemetryCodeFlowLimit");
}

Activities::Id Activities::BeginEvent(std::string name, std::string details) {
  if (!CanRun("BeginRecordedEvent")) return 0;
  if (!Preconditions::NotNullOrEmpty(name, "EventName can't be null or empty.")) return 0;
  if (!HasRoomForEvent(_events.Size())) return 0;
  return _events.Begin({std::move(name), std::move(details), _place}, Foreground());
}

bool Activities::EndEvent(Id id) {
  // Checked before the event is taken out, so that a refused call leaves it running.
  if (!CanRun("EndRecordedEvent")) return false;
  auto event = _events.End(id);
  return Preconditions::NotNullStruct(event, "Analytics Telemetry: EndRecordedEvent('unknown')") &&
         Add({.What = std::move(event->What), .Duration = Foreground() - event->Time});
}

// The running events play no part here, neither their ids nor their limit; the number of kinds in
// _times is what counts.
bool Activities::AddEvent(std::string name, std::string details, Seconds duration) {
  return CanRun("OnRecordedEvent") &&
         Add({.What = {std::move(name), std::move(details), _place}, .Duration = duration});
}

Activities::Id Activities::BeginFlow(std::string name, std::string details) {
  if (!CanRun("BeginCodeFlow")) return 0;
  if (!Preconditions::NotNullOrEmpty(name, "CodeFlowName can't be null or empty.")) return 0;
  if (!HasRoomForFlow(_flows.Size())) return 0;
  return _flows.Begin({std::move(name), std::move(details), _place}, Clock::Current().RealTime());
}

bool Activities::EndFlow(Id id, CodeFlow::EState state, std::string info) {
  // Comes before the flow is taken out: after a failure without info it still runs and can be
  // ended again with one.
  if (state == Failure &&
      !Preconditions::NotNullOrEmpty(info, "CodeFlowError can't be null or empty.")) {
    return false;
  }
  if (!CanRun("EndCodeFlow")) return false;
  auto flow = _flows.End(id);
  if (!flow) return false;
  Add({.What = std::move(flow->What), .State = state, .Info = std::move(info)});
  if (_flow_reports.HasCome(_settings.SendCodeFlowEveryTimeSpan)) ReportFlows();
  return true;
}

void Activities::Begin() {
  // A game that was stopped while paused is still paused here. Without this, Foreground() would go
  // on standing still.
  Resume();
  _event_reports.Begin();
  _flow_reports.Begin();
}

void Activities::Pause() {
  // A second pause keeps the first time, so that no background time is lost.
  if (!_pause_time) _pause_time = Clock::Current().RealTime();
}

void Activities::Resume() {
  if (_pause_time) _background += Clock::Current().RealTime() - *_pause_time;
  _pause_time.reset();
}

void Activities::Beat() {
  const Seconds now = Clock::Current().RealTime();
  if (now < _last_beat + _settings.TelemetryHeartBeatPeriod) return;
  _last_beat = now;
  // A discarded event bypasses Add: listeners hear of it with a duration of 0, and the figures
  // stay free of it.
  while (auto event = _events.TakeOld(Foreground() - _settings.DiscardRecordedEventTimeSpan)) {
    _hooks.Raise(RecordedEvent{.What = std::move(event->What), .IsDiscarded = true});
  }
  bool has_missing = false;
  while (auto flow = _flows.TakeOld(now - _settings.MissingCodeFlowTimeSpan)) {
    Add({.What = std::move(flow->What), .State = Missing});
    has_missing = true;
  }
  // Asked once after the loop, so that one report covers all the flows that have just gone
  // missing.
  if (has_missing && _flow_reports.HasCome(_settings.SendCodeFlowEveryTimeSpan)) ReportFlows();
}

Activities::Id Activities::Running::Begin(Activity what, Seconds now) {
  // Skips 0 when the counter wraps around, because 0 stands for no activity.
  if (++_last == 0) ++_last;
  _running.try_emplace(_last, std::move(what), now);
  return _last;
}

std::optional<Activities::Begun> Activities::Running::End(Id id) {
  auto ended = _running.extract(id);
  if (ended.empty()) return {};
  return std::move(ended.mapped());
}

std::optional<Activities::Begun> Activities::Running::TakeOld(Seconds latest) {
  // Ids rise as time goes on, so the first entry of the map is the oldest and one look is enough.
  // Beat calls this until it comes back empty.
  const auto oldest = _running.begin();
  if (oldest == _running.end() || oldest->second.Time > latest) return {};
  return End(oldest->first);
}

// Example: an event begins at 10 s, the game is paused at 11 s and resumed at 611 s, so
// _background is 600 s. At 613 s this returns 13 s, and the event has taken 3 s. During a pause
// the result stands still.
Seconds Activities::Foreground() const {
  return _pause_time.value_or(Clock::Current().RealTime()) - _background;
}

bool Activities::Add(const RecordedEvent& event) {
  const double milliseconds = event.Duration / 1ms;
  if (!IsTime(milliseconds)) return false;
  // When there are too many kinds, known ones aren't measured any more, either: figures that cover
  // only some of the activities would mislead.
  if (HasRoomForEvent(_times.size())) {
    _times.try_emplace(event.What, _settings).first->second.Add(milliseconds);
    if (_event_reports.HasCome(_settings.SendRecordedEventEveryTimeSpan)) ReportEvents();
  }
  // Listeners hear of the event even when there was no room to measure it.
  _hooks.Raise(event);
  return true;
}

// The entries stay in _times after a report, so the number of kinds never falls. ReportFlows, in
// contrast, starts over with an empty map.
void Activities::ReportEvents() {
  for (auto& [what, times] : _times) {
    const auto figures = times.Take();
    if (!figures) continue;
    if (_log) {
      _log->LogTimes("event_" + what.Name, *figures, OriginOf(what));
      continue;
    }
    // Values and Names share the index, so their order must agree.
    for (std::size_t i = 0; i < figures->Values.size(); ++i) {
      _telemetry->LogCount("event", figures->Values[i],
                           {.Kingdom = what.Name,
                            .Phylum = what.Place.ToString(),
                            .Class = TimeFigures::Names[i],
                            .Family = ToText(figures->Count),
                            .Genus = what.Details},
                           _session_id);
    }
  }
}

void Activities::Add(const CodeFlow& flow) {
  // Without room the flow is missing from the counts until a report has emptied _ends.
  if (HasRoomForFlow(_ends.size())) ++_ends[flow.What][{flow.State, flow.Info}];
  _hooks.Raise(flow);
}

void Activities::ReportFlows() {
  // The counts are swapped out first: a report through the log can itself be measured as a flow,
  // and whatever that adds goes into the new map, not the one being read.
  for (const auto& [what, ends] : std::exchange(_ends, {})) {
    int total = 0;
    for (const auto& [end, count] : ends) total += count;
    if (_log) {
      MetricsLog::Figures figures;
      for (const auto& [end, count] : ends) {
        // A failure of "buy" becomes "codeFlow_buy_Failure_no money". An empty info leaves the
        // last underscore in place, unlike in the telemetry below.
        figures.emplace_back("codeFlow_" + what.Name + '_' + ToText(end.State) + '_' + end.Info,
                             count);
      }
      _log->LogPerformance(figures, total, OriginOf(what));
      continue;
    }
    for (const auto& [end, count] : ends) {
      const auto& [state, info] = end;
      _telemetry->LogCount("code_flow", count,
                           {.Kingdom = what.Name,
                            .Phylum = what.Place.ToString(),
                            .Class = ToText(state) + (info.empty() ? "" : '_' + info),
                            .Family = ToText(total),
                            .Genus = what.Details},
                           _session_id);
    }
  }
}

// Details "board" in the place "InLoading" give "InLoading-board".
MetricsLog::Origin Activities::OriginOf(const Activity& what) const {
  return {what.Place.ToString() + (what.Details.empty() ? "" : '-' + what.Details), _session_id};
}

}  // namespace Qorvel::Metrics::Analytics
