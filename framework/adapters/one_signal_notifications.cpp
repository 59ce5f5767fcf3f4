/*
 * Connects the game to the push service: starts it, asks the player for permission and passes on
 * ids and tags. The constructor does the setup, so a constructed object is ready for the other
 * calls. The permission prompt is a coroutine that stores a definite answer in the preferences,
 * which ends the asking in later launches too. Telemetry covers just the prompts that the player
 * could really see.
 */
#include "framework/adapters/one_signal_notifications.h"

#include <exception>
#include <utility>

#include "core/text/text.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Notifications::Remote {

using Engine::PushNotifications;
using Permission = PushNotifications::Permission;
using Qorvel::Core::Format;
using Systems::Logging::QtrLogger;

namespace {

/// A notification that isn't shown to the player.
constexpr auto SilentNotification = "silent_notif";

// Turns an exception from `read` into a warning and an empty text, so callers can't tell a failed
// read from a device without an id.
std::string TextOrEmpty(auto read) {
  try {
    return read();
  } catch (const std::exception& error) {
    QtrLogger::Warn(std::string("[OneSignalNotifications] An id can't be read: ") + error.what());
    return {};
  }
}

}  // namespace

OneSignalNotifications::OneSignalNotifications(
    std::shared_ptr<PushNotifications> service, std::string app_id,
    std::shared_ptr<Tracking::TrackSystemBase> track_system,
    std::shared_ptr<Qorvel::Core::Util::Preferences> preferences, bool is_debug)
    : _service(std::move(service)),
      _track_system(std::move(track_system)),
      _preferences(std::move(preferences)) {
  QtrLogger::Info(Format("[OneSignalNotifications]::Init IsDebug:{0}", is_debug));
  _service->Start(
      {.app_id = std::move(app_id),
       .is_verbose = is_debug,
       .shows_fatal_errors = is_debug,
       .is_shown_in_game = [](const std::string& id) { return id != SilentNotification; },
       .on_opened =
           [](PushNotifications::Action action) {
             QtrLogger::Info(Format("[OneSignalNotifications]::NotificationOpened => {0}", action));
           }});
  // Removes notifications that were shown before the game started.
  _service->ClearShown();
}

Engine::Task<> OneSignalNotifications::PromptPushNotificationPermissionIfNeeded() {
  if (_preferences->GetInt(NotificationPrefKey) == 1) co_return;
  // Copies for the time after the wait, when this object may have been destroyed.
  const auto preferences = _preferences;
  const auto track_system = _track_system;
  // Read before asking, since the answer changes it. If the player decided earlier, the request
  // shows nothing new and no event is sent.
  const bool is_tracked = _service->CurrentPermission() == Permission::NotDetermined;
  // The references are to locals of the coroutine, which outlast the wait. Don't use members in
  // here: the second call comes after it.
  const auto track = [&](const char* what) {
    if (!is_tracked) return;
    track_system->Track({.Counter = "notification_popup",
                         .Attribute = track_system->SessionId(),
                         .Kingdom = "native_popup",
                         .Phylum = what});
  };

  track("seen");
  const Permission answer = co_await _service->AskForPermission();
  // Without a clear answer the preference stays unset, and the next call asks again.
  if (answer != Permission::Denied && answer != Permission::Authorized) co_return;
  // Also reached when the permission had been settled before, so that later calls return at the
  // top.
  preferences->SetInt(NotificationPrefKey, 1);
  track(answer == Permission::Authorized ? "accept" : "reject");
}

std::string OneSignalNotifications::GetUserId() const {
  return TextOrEmpty([this] { return _service->UserId(); });
}

std::string OneSignalNotifications::GetDeviceToken() const {
  return TextOrEmpty([this] { return _service->DeviceToken(); });
}

void OneSignalNotifications::SendTags(const std::map<std::string, std::string>& tags) {
  if (!tags.empty()) _service->SendTags(tags);
}

}  // namespace Qtr::Notifications::Remote
