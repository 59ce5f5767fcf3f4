#include "analytics/sessions.h"

#include <algorithm>
#include <chrono>
#include <cstdint>

#include "core/dispatchers/time_util.h"
#include "core/values/guid.h"
#include "telemetry/events/calls.h"

namespace Qorvel::Metrics::Analytics {

using namespace std::chrono_literals;
using Engine::Clock;
using Engine::Seconds;
using Engine::UtcTime;
using Qdk::Services::Track::CountCall;
using Qdk::Services::Track::SessionCall;

namespace {

constexpr auto IdKey = "previous_session_id";
constexpr auto StartKey = "previous_start_utc_timestamp";
constexpr auto ActiveKey = "previous_active_utc_timestamp";
constexpr auto EndKey = "previous_end_utc_timestamp";

std::int64_t WholeSeconds(Seconds time) {
  return std::chrono::floor<std::chrono::seconds>(time).count();
}

}  // namespace

Seconds Sessions::Length() const {
  return _id.empty() ? 0s : Clock::Current().RealTime() - _start;
}

bool Sessions::Start() {
  const Record last = Stored();
  Forget();
  const Seconds now = Clock::Current().RealTime();
  _last_change = now;
  if (!last.Id.empty()) {
    const Seconds length = last.End - last.Start;
    // Less than nothing when the clock was set back.
    const Seconds away = Clock::Current().UtcNow() - last.End;
    if (length > 0s && std::chrono::abs(away) < LongBreak) {
      _id = last.Id;
      _start = now - std::max(away, Seconds{0}) - length;
      if (last.Active) _active = *last.Active - last.Start;
      Store();
      return false;
    }
    TellOfEnd(last, false);
  }
  Begin(true);
  return true;
}

void Sessions::Pause() {
  if (_id.empty() || _pause_time) return;
  Store();
  const Seconds now = Clock::Current().RealTime();
  Count(WholeSeconds(now - _last_change), "backgrounded", "background");
  _last_change = now;
  _pause_time = Clock::Current().UtcNow();
}

void Sessions::Resume() {
  if (!_pause_time) return;
  const Seconds now = Clock::Current().RealTime();
  const Seconds paused = now - _last_change;
  // While a device sleeps, real time may stand still.
  const Seconds away = std::max(paused, Seconds(Clock::Current().UtcNow() - *_pause_time));
  Count(WholeSeconds(away), "foregrounded", "warm_start");
  const Record before = Until(_last_change, *_pause_time);
  _last_change = now;
  _pause_time.reset();
  if (away >= LongBreak) {
    TellOfEnd(before, false);
    Begin(false);
  } else {
    _start -= away - paused;
    Store();
  }
}

void Sessions::Stop() {
  if (_id.empty()) return;
  TellOfEnd(UntilNow(), true);
  Forget();
  _preferences->Save();
  _id.clear();
  _active.reset();
  _pause_time.reset();
}

void Sessions::Renew(bool is_offline) {
  TellOfEnd(UntilNow(), true);
  _is_offline = is_offline;
  Begin(false);
}

void Sessions::SetActive() {
  if (!_active) _active = Length();
}

void Sessions::Beat() {
  if (_id.empty() || _pause_time) return;
  if (Clock::Current().RealTime() >= _stored + 1min) Store();
}

std::string Sessions::Key(const char* name) const {
  return std::string("Qorvel_Metrics_Analytics_") + name + '_' + _app_id;
}

Sessions::Record Sessions::Stored() const {
  const auto time = [&](const char* name) {
    return UtcTime(std::chrono::seconds(_preferences->GetInt(Key(name))));
  };
  Record session{
      .Id = _preferences->GetString(Key(IdKey)), .Start = time(StartKey), .End = time(EndKey)};
  if (_preferences->GetInt(Key(ActiveKey)) != 0) session.Active = time(ActiveKey);
  return session;
}

void Sessions::Store() {
  const Record session = UntilNow();
  const auto set = [&](const char* name, UtcTime time) {
    _preferences->SetInt(
        Key(name), static_cast<std::int32_t>(Core::Util::TimeUtil::DateTimeToTimestamp(time)));
  };
  _preferences->SetString(Key(IdKey), _id);
  set(StartKey, session.Start);
  set(ActiveKey, session.Active.value_or(UtcTime()));
  set(EndKey, session.End);
  _preferences->Save();
  _stored = Clock::Current().RealTime();
}

void Sessions::Forget() {
  for (const char* name : {IdKey, StartKey, ActiveKey, EndKey}) _preferences->DeleteKey(Key(name));
}

Sessions::Record Sessions::Until(Seconds end, UtcTime utc) const {
  const auto before = [&](Seconds time) {
    return utc - std::chrono::round<UtcTime::duration>(end - time);
  };
  Record session{.Id = _id, .Start = before(_start), .End = utc};
  if (_active) session.Active = before(_start + *_active);
  return session;
}

Sessions::Record Sessions::UntilNow() const {
  return Until(Clock::Current().RealTime(), Clock::Current().UtcNow());
}

void Sessions::Begin(bool is_cold) {
  _id = Core::Util::NewGuid();
  _start = Clock::Current().RealTime();
  if (_active) _active = 0s;
  Store();
  Count(1, "started", is_cold ? "cold_start" : "warm_start");
}

void Sessions::TellOfEnd(const Record& session, bool is_normal) const {
  if (session.Start > session.End) return;  // somebody has changed the preferences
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
