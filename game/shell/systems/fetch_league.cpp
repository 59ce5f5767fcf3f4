#include "game/shell/systems/fetch_league.h"

#include <exception>
#include <optional>
#include <string>
#include <utility>

#include "core/json/record_json.h"
#include "core/text/text.h"
#include "framework/log/qtr_logger.h"
#include "framework/web/web_service.h"
#include "game/shell/error_popups.h"
#include "game/shell/models/league_model.h"

namespace Glintara::Systems {

using Qorvel::Core::Format;
using Qtr::Systems::Logging::QtrLogger;
using Qtr::Web::WebService;

namespace {

/// None for a text that is no such answer.
std::optional<Data::LeagueRankingData> ReadRankings(const std::string& text) {
  try {
    return Qorvel::FromJson<Data::LeagueRankingData>(text);
  } catch (const std::exception& error) {
    QtrLogger::Error(Format("[League]::Rankings {0}", error.what()));
    return {};
  }
}

/// Says why the player sees no table.
bool Refuse(int error) {
  QtrLogger::Error(Format("[League]::Rankings failed with {0}", error));
  LeaguePopupHelper::ShowLeagueTaskFailPopup(error);
  return false;
}

}  // namespace

Engine::Task<bool> FetchLeagueLeaderboard() {
  auto& web = WebService::Current();
  const auto answer =
      co_await web.SendRequestAsync(web.CreateRequest(Qtr::Web::WebMethod::Get, "league/rankings"));
  if (answer.HttpStatus == 0) co_return false;  // the connection's own popup tells
  if (!answer.IsSuccess) co_return Refuse(answer.HttpStatus);
  auto rankings = ReadRankings(answer.RawResponse.value_or(""));
  if (!rankings) co_return false;
  if (rankings->ErrorCode != 0) co_return Refuse(rankings->ErrorCode);
  Data::LeagueModel::Current().InitializeLeagueLeaderboard(*std::move(rankings));
  co_return true;
}

}  // namespace Glintara::Systems
