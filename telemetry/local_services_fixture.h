/*
 * Answers requests to the services within the test's own process. The constructor creates an
 * account and keeps its token in `player`, and `Answer` then takes the requests that a test sends.
 */
#pragma once

#include <memory>
#include <string_view>

#include "backend/services/web_services.h"
#include "core/json/json.h"
#include "services/service_session.h"

namespace Qorvel::Qdk::Services {

/// For tests: the services that a game brings along, with an account of a player.
struct LocalServices {
  explicit LocalServices(Engine::Clock& clock) : world(clock, chance, {}) {
    // Goes straight to `services`, as this url is already a path without a host.
    const auto account = services.Answer({.method = "POST",
                                          .url = "/qis/v2/app/5000001/account/create",
                                          .body = R"({"locale":"en_US","custom_attributes":{}})"});
    // The ids are fixed here; only the token is read from the answer.
    player = std::make_shared<Common::ServiceSession>(
        Common::ServiceSession{.Qid = Common::Qid(3001000),
                               .PlayerId = Common::Pid(3001000),
                               .Token = Core::JsonUtil::Json::Deserialize(account.body)
                                            .As<Core::JsonUtil::JsonObject>()
                                            ->GetDictionary("data")
                                            .GetDictionary("qis_token")
                                            .GetString("token")});
  }

  Engine::HttpResponse Answer(Engine::HttpRequest request) {
    // Cuts the host off by its length without comparing it, so another host must be just as long.
    // A shorter url makes `substr` throw.
    request.url = request.url.substr(std::string_view("https://services.example").size());
    return services.Answer(request);
  }

  // The order of these members matters: `world` is built with `chance`, and `services` with
  // `world`.
  Engine::Random chance{3};
  Glintara::Servers::World world;
  Glintara::Servers::WebServices services{world};
  Common::SharedSession player;
};

}  // namespace Qorvel::Qdk::Services
