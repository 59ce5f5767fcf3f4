/*
 * Drives the notifications with a local push service, real preferences on a key-value store and a
 * tracker that records events. Tests build `OneSignalNotifications` themselves, since its
 * constructor already starts the service and clears what is shown. The prompt tests read three
 * things together: the service's permission, the stored preference and the events. The remaining
 * ones cover what is displayed, what is sent and what happens when ids can't be read.
 */
#include "framework/adapters/one_signal_notifications.h"

#include <gmock/gmock.h>

#include "engine/device/local_push_notifications.h"
#include "engine/storage/key_value_store.h"
#include "framework/adapters/tracked_events_fixture.h"

namespace Qtr::Notifications::Remote {
namespace {

using Permission = Engine::PushNotifications::Permission;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class OneSignalNotificationsTest : public testing::Test {
 protected:
  const std::shared_ptr<Engine::LocalPushNotifications> service =
      std::make_shared<Engine::LocalPushNotifications>();
  const std::shared_ptr<Tracking::TrackedEvents> tracked =
      std::make_shared<Tracking::TrackedEvents>();
  // Has to come before `preferences`, which is built on it.
  Engine::KeyValueStore store;
  const std::shared_ptr<Qorvel::Core::Util::Preferences> preferences =
      std::make_shared<Qorvel::Core::Util::Preferences>(store);
};

TEST_F(OneSignalNotificationsTest, ShowsWhatIsForThePlayer) {
  // Arrives before the game's object exists and is cleared by its constructor.
  service->Receive("yesterday");
  OneSignalNotifications notifications(service, "app", tracked, preferences);
  EXPECT_THAT(service->Shown(), IsEmpty());
  // The silent id is held back by the filter given to `Start`; "gift" passes it.
  service->Receive("silent_notif");
  service->Receive("gift");
  EXPECT_THAT(service->Shown(), ElementsAre("gift"));
  notifications.SetWanted(false);
  service->Receive("another gift");
  EXPECT_THAT(service->Shown(), ElementsAre("gift"));
  service->Open("gift");
  EXPECT_EQ(service->CurrentSettings().app_id, "app");
}

TEST_F(OneSignalNotificationsTest, TellsTheServiceWhoThePlayerIs) {
  OneSignalNotifications notifications(service, "app", tracked, preferences);
  notifications.SetUserId("12");
  notifications.SendTags({{"Trophy", "30"}, {"Coins", "250"}});
  // Replaces "Coins" and leaves "Trophy" as it was: tags are merged, not exchanged as a whole.
  notifications.SendTags({{"Coins", "200"}});
  EXPECT_EQ(service->ExternalUserId(), "12");
  EXPECT_THAT(service->Tags(), ElementsAre(Pair("Coins", "200"), Pair("Trophy", "30")));
}

TEST_F(OneSignalNotificationsTest, AsksUntilThePlayerHasAnswered) {
  OneSignalNotifications notifications(service, "app", tracked, preferences);
  // The first prompt ends undecided: one "seen" and no preference. The second is denied: "seen"
  // and "reject", and the preference becomes 1. The third returns early, which leaves three events
  // in all.
  service->SetAnswer(Permission::NotDetermined);
  notifications.PromptPushNotificationPermissionIfNeeded();
  service->SetAnswer(Permission::Denied);
  notifications.PromptPushNotificationPermissionIfNeeded();
  EXPECT_EQ(preferences->GetInt("NotificationPrefKey"), 1);
  notifications.PromptPushNotificationPermissionIfNeeded();
  EXPECT_THAT(tracked->Texts(), ElementsAre("notification_popup native_popup seen session",
                                            "notification_popup native_popup seen session",
                                            "notification_popup native_popup reject session"));

  // A new service with the old preferences acts as the next launch. Its permission stays
  // `NotDetermined`, which shows that the stored answer alone stops the prompt.
  const auto next_launch = std::make_shared<Engine::LocalPushNotifications>();
  OneSignalNotifications(next_launch, "app", tracked, preferences)
      .PromptPushNotificationPermissionIfNeeded();
  EXPECT_EQ(next_launch->CurrentPermission(), Permission::NotDetermined);
}

TEST_F(OneSignalNotificationsTest, AnEarlierPermissionIsNotedAndNotCounted) {
  // Settles the permission without the game's object. The prompt then finds it decided, so it
  // stores the preference but tracks neither "seen" nor "accept".
  service->AskForPermission();
  OneSignalNotifications notifications(service, "app", tracked, preferences);
  notifications.PromptPushNotificationPermissionIfNeeded();
  EXPECT_EQ(preferences->GetInt("NotificationPrefKey"), 1);
  EXPECT_THAT(tracked->events, IsEmpty());
}

TEST_F(OneSignalNotificationsTest, ADeviceThatCannotBeAskedHasNoIds) {
  // Both ids throw, as on a device where the push service can't be reached.
  struct Unreachable final : Engine::LocalPushNotifications {
    std::string UserId() const override { throw std::runtime_error("gone"); }
    std::string DeviceToken() const override { throw std::runtime_error("gone"); }
  };
  const auto unreachable = std::make_shared<Unreachable>();
  const OneSignalNotifications notifications(unreachable, "app", tracked, preferences, true);
  // The joined text is empty only if both ids are.
  EXPECT_EQ(notifications.GetUserId() + notifications.GetDeviceToken(), "");
  EXPECT_TRUE(unreachable->CurrentSettings().shows_fatal_errors);
}

}  // namespace
}  // namespace Qtr::Notifications::Remote
