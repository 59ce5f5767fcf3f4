/*
 * Decides when the offer to connect is shown and keeps count of it. SetMatchWon() has to come
 * before CheckAndShow(), which asks IsDue(), shows the popup and writes the count and the time to
 * the player's preferences, where the next IsDue() reads them. TakeOver() moves the same two
 * values there from the device's preferences.
 */
#include "game/systems/facebook_connect_system.h"

#include <chrono>
#include <cstdint>

#include "engine/runtime/clock.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/screens/popup_system.h"
#include "game/shell/models/player_preferences.h"

namespace Glintara::Systems {

using Data::PlayerPreferences;
using Qtr::Systems::Authentication::QisAuthentication;

namespace {

constexpr auto FacebookConnectCounterKey = "FBCCounterKey";
constexpr auto FacebookConnectLastShownKey = "FFBCLastShownKey";  // in Unix seconds

std::int64_t Now() {
  return Engine::UnixMilliseconds(Engine::Clock::Current().UtcNow()) / 1000;
}

}  // namespace

void FacebookConnectSystem::TakeOver() {
  Qorvel::Core::Util::Preferences device;
  // The counter stands for both values. It's deleted below, so a second call ends here and doesn't
  // overwrite what the player has counted since.
  if (!device.HasKey(FacebookConnectCounterKey)) return;
  auto& player = PlayerPreferences::Current();
  player.SetInt(FacebookConnectCounterKey, device.GetInt(FacebookConnectCounterKey));
  player.SetLong(FacebookConnectLastShownKey, device.GetLong(FacebookConnectLastShownKey));
  device.DeleteKey(FacebookConnectCounterKey);
  device.DeleteKey(FacebookConnectLastShownKey);
}

bool FacebookConnectSystem::IsDue() const {
  constexpr int MaxShow = 2;
  constexpr std::int64_t DelayDays = 7;
  constexpr std::int64_t Day = 24 * 60 * 60;
  if (_shown_in_session || !_match_won || QisAuthentication::Current().IsAccountSecured())
    return false;

  const auto& preferences = PlayerPreferences::Current();
  if (preferences.GetInt(FacebookConnectCounterKey) < MaxShow) return true;
  const std::int64_t last_shown = preferences.GetLong(FacebookConnectLastShownKey);
  // Only whole days count, so it takes eight: after 7 days and 23 hours the quotient is 7, which
  // isn't more than DelayDays. With a time of 0 there is no offer.
  return last_shown != 0 && (Now() - last_shown) / Day > DelayDays;
}

Engine::Task<> FacebookConnectSystem::CheckAndShow() {
  if (!IsDue()) co_return;
  // Both flags change before the first wait, so a second call finds IsDue() false while the popup
  // is still opening.
  _match_won = false;
  _shown_in_session = true;
  const auto popup = co_await Qtr::Popups::PopupSystem::Current().ShowPopup<Qtr::Popups::PopupBase>(
      "Popup - FacebookConnect");
  // A popup that didn't open isn't counted, but there's no other try in this run.
  if (!popup) co_return;

  auto& preferences = PlayerPreferences::Current();
  preferences.SetInt(FacebookConnectCounterKey, preferences.GetInt(FacebookConnectCounterKey) + 1);
  preferences.SetLong(FacebookConnectLastShownKey, Now());
  co_await popup->Closed();
}

}  // namespace Glintara::Systems
