/*
 * Gets the league's table, its rewards and the player's chest from the web API and stores them in
 * the `LeagueModel`. All requests go through `Ask`, which sorts the outcomes into content, an
 * error number or neither. A request that brings no content leaves the model as it was.
 */
#include "game/shell/systems/fetch_league.h"

#include <exception>
#include <optional>
#include <string>
#include <utility>

#include "core/json/record_json.h"
#include "core/tasks/task_timeouts.h"
#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "framework/log/qtr_logger.h"
#include "framework/web/web_service.h"
#include "game/protocol/connection/game_service.h"
#include "game/shell/error_popups.h"
#include "game/shell/models/league_model.h"

namespace Glintara::Systems {

using namespace std::chrono_literals;
using Data::LeagueModel;
using Engine::Task;
using Qorvel::Core::Format;
using Qtr::Systems::Logging::QtrLogger;
using Qtr::Web::WebService;

namespace {

// At most one of the two is set; both are empty when there is nothing to use and no number to
// report.
template <class Response>
struct Answer {
  std::optional<Response> Content;
  /// The HTTP status, or what the API has said. None when the answer got lost or makes no sense.
  std::optional<int> Error;
};

template <class Response>
Task<Answer<Response>> Ask(std::string path) {
  auto& web = WebService::Current();
  const auto answer =
      co_await web.SendRequestAsync(web.CreateRequest(Qtr::Web::WebMethod::Get, path));
  if (answer.HttpStatus == 0) co_return Answer<Response>();  // the connection's own popup tells
  // Starts as the HTTP status and gives way to the API's own code when the request itself went
  // well: 503 stays 503, but 200 with an `ErrorCode` of 7 becomes 7.
  int error = answer.HttpStatus;
  if (answer.IsSuccess) {
    try {
      auto response = Qorvel::FromJson<Response>(answer.RawResponse.value_or(""));
      if (!response) co_return Answer<Response>();
      if (response->ErrorCode == 0) co_return Answer<Response>{.Content = *std::move(response)};
      error = response->ErrorCode;
    } catch (const std::exception& reason) {
      QtrLogger::Error(Format("[League]::{0} {1}", path, reason.what()));
      co_return Answer<Response>();
    }
  }
  QtrLogger::Info(Format("[League]::{0} failed with {1}", path, error));
  co_return Answer<Response>{.Error = error};
}

Task<> FetchLeagueRewardDefinitions() {
  auto answer = co_await Ask<Data::LeagueRewardDefinitionResponse>("league/reward-definition");
  if (!answer.Content) co_return;
  LeagueModel::Current().InitializeLeagueRewardDefinition(*std::move(answer.Content));
}

Task<> Claim() {
  using Network::Socket::Response::UserInfoChangeResponse;
  bool has_changed = false;
  // Listens before it asks, because the game server's message may overtake the web answer. The
  // flag then holds it until the wait below, which ends at once.
  const Engine::Handle listening =
      Network::GameService::Current().RegisterForResponse<UserInfoChangeResponse>(
          [&has_changed](const auto&) { has_changed = true; });
  auto answer = co_await Ask<Data::LeagueRewardClaimResponse>("league/claim");
  // Without a claim no change is to be expected, so waiting for one would be in vain.
  if (!answer.Content) co_return;
  LeagueModel::Current().SaveRewardClaimResponse(*std::move(answer.Content));
  co_await Engine::Until([&has_changed] { return has_changed; });
}

}  // namespace

Task<bool> FetchLeagueLeaderboard() {
  // Already under way while the rankings are fetched, so the two waits overlap. If it fails, the
  // table can still be shown.
  const Task<> definitions = FetchLeagueRewardDefinitions();
  auto rankings = co_await Ask<Data::LeagueRankingData>("league/rankings");
  co_await definitions;
  if (rankings.Error) LeaguePopupHelper::ShowLeagueTaskFailPopup(*rankings.Error);
  if (!rankings.Content) co_return false;
  LeagueModel::Current().InitializeLeagueLeaderboard(*std::move(rankings.Content));
  co_return true;
}

Task<> FetchLeagueRewardData() {
  if (LeagueModel::Current().ClaimInfoFetched()) co_return;
  // `Claim` has no limit of its own for the game server's message, so the caller's wait gets one
  // here.
  co_await Qorvel::Core::Tasks::QTaskExtensions::EndsWithin(Claim(), 5s);
}

}  // namespace Glintara::Systems
