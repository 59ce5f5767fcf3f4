#include "game/start/fetch_tasks.h"

#include <exception>
#include <optional>
#include <string>

#include "core/json/record_json.h"
#include "core/signals/signal_bus.h"
#include "core/tasks/task_timeouts.h"
#include "framework/log/qtr_logger.h"
#include "framework/web/web_service.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/daily_bonus_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/tracking/sumo_logic_tracker.h"
#include "purchases/in_app_purchaser.h"

namespace Glintara::Tasks {

using Engine::Task;
using Qorvel::Core::Format;
using Qtr::Systems::Logging::QtrLogger;
using Qtr::Web::WebService;

namespace {

constexpr Engine::Seconds ProductsPatience{10};

/// None when the answer is no `Response`, or doesn't come.
template <class Response>
Task<std::optional<Response>> Fetch(std::string path) {
  WebService& service = WebService::Current();
  const auto answer =
      co_await service.SendRequestAsync(service.CreateRequest(Qtr::Web::WebMethod::Get, path));
  const std::string text = answer.RawResponse.value_or("");
  if (!answer.IsSuccess) {
    QtrLogger::Error(Format("[Fetch] {0}: {1} {2}", path, answer.HttpStatus, answer.ErrorMessage));
    co_return std::nullopt;
  }
  QtrLogger::Info(Format("[Fetch] {0} >> {1}", path, text));
  try {
    co_return Qorvel::FromJson<Response>(text);
  } catch (const std::exception& error) {
    QtrLogger::Error(Format("[Fetch] {0}: {1}", path, error.what()));
    co_return std::nullopt;
  }
}

}  // namespace

Task<> GetBoostersTask::Execute() {
  auto boosters = co_await Fetch<Data::BoosterResponse>("booster/definition");
  if (boosters) Data::BoostersModel::Current().SetBoostersResponse(std::move(*boosters));
}

Task<> GetEpisodesTask::Execute() {
  auto episodes = co_await Fetch<Data::EpisodesResponse>("episode");
  if (episodes) Data::EpisodesModel::Current().SetEpisodes(std::move(episodes->Episodes));
}

Task<> GetDailyBonusTask::Execute() {
  auto bonus = co_await Fetch<Data::DailyBonusResponse>("daily_bonus");
  if (!bonus) co_return;
  // Today's coins are the player's already, but are only counted when they fly in, in the lobby.
  Pennoro::Core::Signals::SignalBus::Get<Config::SetCoinDifferenceSignal>().Emit(
      bonus->TodayBonus ? bonus->TodayBonus->CoinAward : 0);
  Data::DailyBonusModel::Current().SetResponse(std::move(*bonus));
}

Task<> FetchProductsTask::Execute() {
  auto& purchaser = Qorvel::Payments::InAppPurchaser::Current();
  purchaser.Initialize();
  co_await Qorvel::Core::Tasks::QTaskExtensions::EndsWithin(purchaser.FetchProducts(),
                                                            ProductsPatience);
}

Task<> LoginCompleteTask::Execute() {
  Tracking::SumoLogicTracker::Current().OnSuccessfulLogin();
  co_await Engine::WhenAll(GetBoostersTask::Execute(), GetEpisodesTask::Execute(),
                           FetchProductsTask::Execute());
  Data::EpisodesModel::Current().SetEpisodeBoosters(Data::BoostersModel::Current());
}

}  // namespace Glintara::Tasks
