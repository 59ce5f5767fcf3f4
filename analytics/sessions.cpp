/*
 * Follows one session at a time through launches, breaks and endings. In memory its beginning is a
 * point in real time; `UntilNow` turns that into dates when the session is stored or told. `Start`
 * either takes up the stored session or begins another, and has to come before the calls that need
 * a beginning, such as `Store` and `Renew`. `Pause` and `Resume` share `_last_change`, from which
 * the length of a break is measured. `Stop` deletes the stored session, so that the next launch
 * doesn't go on with it.
 */
#include "analytics/sessions.h"

#include <algorithm>

#include "core/results/multi_preconditions.h"
#include "core/values/guid.h"
#include "telemetry/events/calls.h"

namespace Qorvel::Metrics::Analytics {

using namespace std::chrono_literals;
using Engine::Clock;
using Engine::Moment;
using Engine::Seconds;
using Engine::UtcTime;
using Qdk::Services::Track::CountCall;
using Qdk::Services::Track::SessionCall;

namespace {

constexpr auto IdKey = "previous_session_id";
constexpr auto StartKey = "previous_start_utc_timestamp";
constexpr auto ActiveKey = "previous_active_utc_timestamp";
constexpr auto EndKey = "previous_end_utc_timestamp";

/// Stored in place of a time.
constexpr std::chrono::sys_seconds Never{};

std::int64_t WholeSeconds(Seconds time) {
  return std::chrono::floor<std::chrono::seconds>(time).count();
}

}  // namespace

Seconds Sessions::Length() const {
  return _start ? Clock::Current().RealTime() - *_start : 0s;
}

bool Sessions::Start() {
  _last_change = {};
  if (const auto last = Stored()) {
    const Seconds length = last->End - last->Start;
    // Negative when the clock was set back.
    const Seconds away = Clock::Current().UtcNow() - last->End;
    // The absolute value makes a clock that was set back by a day as much of a long break as a
    // day's absence. A session stored with no length isn't taken up either.
    if (length > 0s && !IsLongBreak(std::chrono::abs(away))) {
      _id = last->Id;
      // The break becomes part of the session. Stored from 0 to 700 and taken up at 800, it has
      // begun 800 seconds ago. With a clock set back, the break counts as 0 and just the stored
      // length remains.
      _start = _last_change.real_time - std::max(away, Seconds{0}) - length;
      if (last->Active) _active = *last->Active - last->Start;
      Store();
      return false;
    }
    TellOfEnd(*last, false);
  }
  Begin(true);
  return true;
}

void Sessions::Pause() {
  if (_id.empty() || _is_in_background) return;
  // This has to come before the flag is set: the session still ends now, not at the last change.
  Store();
  const Moment now;
  Count(WholeSeconds(now.real_time - _last_change.real_time), "backgrounded", "background");
  _last_change = now;
  _is_in_background = true;
}

void Sessions::Resume() {
  if (!_is_in_background) return;
  const Moment now;
  const Seconds away = Away();
  // Real time may have stood still meanwhile.
  const Seconds asleep = away - (now.real_time - _last_change.real_time);
  // Taken before `_last_change` and the flag are overwritten, since `UntilNow` needs both to end
  // the session where a long break began.
  const Record before = UntilNow();
  Count(WholeSeconds(away), "foregrounded", "warm_start");
  _last_change = now;
  _is_in_background = false;
  if (IsLongBreak(away)) {
    TellOfEnd(before, false);
    Begin(false);
  } else {
    *_start -= asleep;
    Store();
  }
}

void Sessions::Stop() {
  // Without an id, `Pause` and `Beat` do nothing either, so a stopped session isn't stored again
  // by them.
  if (_id.empty()) return;
  TellOfEnd(UntilNow(), true);
  for (const char* name : {IdKey, StartKey, ActiveKey, EndKey})
    _preferences->DeleteKey(_settings.Key(name));
  _preferences->Save();
  _id.clear();
  _active.reset();
  _is_in_background = false;
}

void Sessions::Renew(bool is_offline) {
  // Told before `_is_offline` changes, so the old session still goes by its own state.
  TellOfEnd(UntilNow(), true);
  _is_offline = is_offline;
  // `Begin` resets this only when it is there. Set here, it makes the new session active from its
  // first second.
  _active = 0s;
  if (_is_in_background) _last_change = {};  // the new session has only been away since now
  Begin(false);
}

void Sessions::SetActive() {
  if (!_active) _active = Length();
}

void Sessions::Beat() {
  if (_id.empty() || _is_in_background) return;
  const Seconds next = _last_stored + _settings.AutoSaveEndSessionAfterTimeSpan;
  if (Clock::Current().RealTime() >= next) Store();
}

std::optional<Sessions::Record> Sessions::Stored() const {
  const auto time = [&](const char* name) {
    return std::chrono::sys_seconds(
        std::chrono::seconds(_preferences->GetInt(_settings.Key(name))));
  };
  Record session{.Id = _preferences->GetString(_settings.Key(IdKey)),
                 .Start = time(StartKey),
                 .End = time(EndKey)};
  if (time(ActiveKey) != Never) session.Active = time(ActiveKey);
  if (session.Id.empty() || session.End == Never) return {};
  Core::ErrorHandling::MultiPreconditions checks;
  checks.True(session.Start > Never, "startSessionUtc != ZeroUtcValue");
  checks.True(session.Start <= session.End, "startSessionUtc <= endSessionUtc");
  // A missing time of activity compares as less than any date, so it passes.
  checks.True(session.Active <= session.End, "activeSessionUtc <= endSessionUtc");
  return checks.IsSuccessful() ? std::optional(session) : std::nullopt;
}

void Sessions::Store() {
  const Record session = UntilNow();
  const auto set = [&](const char* name, std::chrono::sys_seconds time) {
    _preferences->SetInt(_settings.Key(name),
                         static_cast<std::int32_t>(time.time_since_epoch().count()));
  };
  _preferences->SetString(_settings.Key(IdKey), _id);
  set(StartKey, session.Start);
  set(ActiveKey, session.Active.value_or(Never));
  set(EndKey, session.End);
  _preferences->Save();
  _last_stored = Clock::Current().RealTime();
}

Seconds Sessions::Away() const {
  return _is_in_background ? _last_change.Ago() : 0s;
}

Sessions::Record Sessions::UntilNow() const {
  const Moment end = IsLongBreak(Away()) ? _last_change : Moment();
  // Counts back from the end's date by the real time in between. When the clock is set forward by
  // an hour during play, both dates move by an hour and the length stays right.
  const auto at = [&](Seconds time) {
    return std::chrono::round<std::chrono::seconds>(
        end.date - std::chrono::round<UtcTime::duration>(end.real_time - time));
  };
  Record session{.Id = _id, .Start = at(*_start), .End = at(end.real_time)};
  // Players may have stopped waiting while the game was in the background.
  if (_active) session.Active = std::min(at(*_start + *_active), session.End);
  return session;
}

void Sessions::Begin(bool is_cold) {
  _id = Core::Util::NewGuid();
  _start = Clock::Current().RealTime();
  // Who was already playing goes on playing in the new session; who still waits has no active time
  // yet.
  if (_active) _active = 0s;
  Store();
  Count(1, "started", is_cold ? "cold_start" : "warm_start");
}

void Sessions::TellOfEnd(const Record& session, bool is_normal) const {
  // Carries the date of the session's end, because it may be told much later, as after a launch on
  // the next day.
  _telemetry->Log(
      CountCall{.Counter = "session",
                .Value = WholeSeconds(session.End - session.Start),
                .Classes = {.Kingdom = "ended", .Phylum = is_normal ? "cold_close" : "background"},
                .Attribute = session.Id,
                .Time = session.End});
  _telemetry->Log(SessionCall{.StartTs = session.Start,
                              .EndTs = session.End,
                              .ActiveTime = session.Active,
                              .Classes = {.Kingdom = _is_offline ? "offline" : "online"},
                              .Attribute1 = session.Id});
}

void Sessions::Count(std::int64_t value, const char* kingdom, const char* phylum) const {
  _telemetry->LogCount("session", value, {.Kingdom = kingdom, .Phylum = phylum}, _id);
}

}  // namespace Qorvel::Metrics::Analytics
