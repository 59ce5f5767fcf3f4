/*
 * Passes the answer of a web login on to the parts of the game that work for the signed-in player.
 * The user's data, the web token and the game servers come from the response, but the legal system
 * and the crash reporter get their player from `QisAuthentication`, which has to be signed in by
 * then.
 */
#include "app/post_web_service_login_command.h"

#include <vector>

#include "analytics/acquisition/tracker.h"
#include "core/text/text.h"
#include "framework/adapters/bug_snag_crash_reporter.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/log/qtr_logger.h"
#include "framework/web/legal_system.h"
#include "framework/web/web_service.h"
#include "game/protocol/connection/game_service.h"
#include "game/shell/models/user_data_model.h"
#include "game/systems/push_tags.h"

namespace Glintara {

using Network::Rest::Response::WebLoginResponse;
using Qtr::Network::GameServer;
using Qtr::Systems::Authentication::QisAuthentication;

namespace {

std::vector<GameServer> GetGameServers(const WebLoginResponse& response) {
  // Missing servers are logged and become an empty list, so the steps after the login still run.
  if (!response.Servers) {
    Qtr::Systems::Logging::QtrLogger::Error("[WebLoginTask]::GetGameServers GameServers are null.");
    return {};
  }
  std::vector<GameServer> servers;
  for (const auto& [host, port] : *response.Servers) servers.push_back({host, port});
  return servers;
}

}  // namespace

void PostWebServiceLoginCommand::Execute() const {
  Data::UserDataModel::Current().Update(_response);
  Qtr::Web::WebService::Current().Update(Qorvel::Core::ToText(_response.UserId),
                                         _response.WebToken);
  Network::GameService::Current().SetAvailableServers(GetGameServers(_response));
  const auto& player = QisAuthentication::Current();
  Qtr::Legal::LegalSystem::Current().Init(player.PlayerId(), player.QisToken());
  Qtr::Monitoring::BugSnag::BugSnagCrashReporter::Current().SetUserData(player.PlayerId());
  Qorvel::Metrics::UserAcquisition::Tracker::Enable();
  // Gets no arguments and can rely only on what is already current, so it stays behind the updates
  // above.
  Systems::SetPushUser();
}

}  // namespace Glintara
