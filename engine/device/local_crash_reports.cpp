/*
 * Collects settings, user, breadcrumbs and errors in one record, guarded by a mutex as any thread
 * may report. After Start, console messages that are grave enough pass through ReportMessage into
 * Report, next to the errors that are reported directly.
 */
#include "engine/device/local_crash_reports.h"

#include "engine/device/crash_record.h"

namespace Engine {

LocalCrashReports::Record LocalCrashReports::Sent() const {
  const std::scoped_lock lock(_mutex);
  return _sent;
}

void LocalCrashReports::Start(Settings settings) {
  {
    const std::scoped_lock lock(_mutex);
    _sent.settings = std::move(settings);
  }
  // The settings have to be in place by now, as a message can arrive at once and is judged by
  // them.
  _listening = Console::Listen([this](const ConsoleMessage& message) { ReportMessage(message); });
  if (const CrashRecord* crash = current<const CrashRecord>) {
    Report({.name = crash->reason,
            .message = TimeText(crash->time, "%Y-%m-%d %H:%M:%S, ") + crash->version,
            .stack = crash->stack});
  }
}

void LocalCrashReports::SetUser(User user) {
  const std::scoped_lock lock(_mutex);
  _sent.user = std::move(user);
}

void LocalCrashReports::LeaveBreadcrumb(std::string name, Details details) {
  const std::scoped_lock lock(_mutex);
  _sent.breadcrumbs.emplace_back(std::move(name), std::move(details));
  if (std::ssize(_sent.breadcrumbs) > _sent.settings.maximum_breadcrumbs) {
    _sent.breadcrumbs.pop_front();
  }
}

void LocalCrashReports::Report(Error error) {
  const std::scoped_lock lock(_mutex);
  _sent.errors.push_back(std::move(error));
}

void LocalCrashReports::ReportMessage(const ConsoleMessage& message) {
  const Seconds now = Clock::Current().RealTime();
  {
    const std::scoped_lock lock(_mutex);
    if (message.kind < _sent.settings.notify_level) return;
    const auto [last, is_new] = _text_times.try_emplace(message.text, now);
    if (!is_new && now - last->second < _sent.settings.same_text_interval) return;
    // The time moves only with a report. With an interval of 5 seconds, a text reported at 0 is
    // dropped at 3 and reported again at 5.
    last->second = now;
  }
  // Report locks the same mutex, which a thread can't lock twice, so the block above has to
  // release it first.
  Report({.name = "Console", .message = message.text, .stack = message.stack});
}

}  // namespace Engine
