/*
 * Gets the lobby's data from the web API and puts it into the models. The API tasks share one
 * pattern: ask, return early on failure so that the model isn't touched, else store the answer.
 * Boosters and episodes get a second attempt, the daily bonus does not. The products go through
 * the store's purchaser instead, with nothing to await.
 */
#include "game/start/fetch_tasks.h"

#include <string>

#include "core/signals/signal_bus.h"
#include "framework/web/web_service.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/daily_bonus_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/tracking/sumo_logic_tracker.h"
#include "purchases/in_app_purchaser.h"

namespace Glintara::Tasks {

using Engine::Task;
using Qtr::Web::WebService;

namespace {

/// Asks twice if need be, because the lobby would be empty without this answer.
template <Qorvel::Record Record>
WebService::Reply<Record> GetInTwoAttempts(std::string path) {
  auto answer = co_await WebService::Current().Get<Record>(path);
  // The second answer replaces the first, so callers see a failure only when both attempts failed.
  if (!answer.IsSuccessful()) answer = co_await WebService::Current().Get<Record>(path);
  co_return answer;
}

}  // namespace

Task<> GetBoostersTask::Execute() {
  auto boosters = co_await GetInTwoAttempts<Data::BoosterResponse>("booster/definition");
  if (!boosters.IsSuccessful()) co_return;
  Data::BoostersModel::Current().SetBoostersResponse(std::move(boosters).SuccessValue());
}

Task<> GetEpisodesTask::Execute() {
  const auto episodes = co_await GetInTwoAttempts<Data::EpisodesResponse>("episode");
  if (!episodes.IsSuccessful()) co_return;
  Data::EpisodesModel::Current().SetEpisodes(episodes.SuccessValue().Episodes);
}

Task<> GetDailyBonusTask::Execute() {
  const auto answer = co_await WebService::Current().Get<Data::DailyBonusResponse>("daily_bonus");
  if (!answer.IsSuccessful()) co_return;
  auto& model = Data::DailyBonusModel::Current();
  model.SetResponse(answer.SuccessValue());
  // Today's coins are the player's already, but are only counted when they fly in, in the lobby.
  const auto& bonus = model.Response().TodayBonus;
  // Without a bonus today this sends 0, so the signal goes out after each successful answer; a
  // failed one has returned above.
  Pennoro::Core::Signals::SignalBus::Get<Config::SetCoinDifferenceSignal>().Emit(
      bonus ? bonus->CoinAward : 0);
}

void FetchProductsTask::Execute() {
  auto& purchaser = Qorvel::Payments::InAppPurchaser::Current();
  purchaser.Initialize();
  purchaser.FetchProducts();
}

Task<> LoginCompleteTask::Execute() {
  Tracking::SumoLogicTracker::Current().OnSuccessfulLogin();
  // Waits for both; an unsuccessful answer to one doesn't keep the other from filling its model.
  co_await Engine::WhenAll(GetBoostersTask::Execute(), GetEpisodesTask::Execute());
}

}  // namespace Glintara::Tasks
