/*
 * Reads from the current configuration which environment the game runs in, and which id belongs to
 * it.
 */
#include "app/environment.h"

#include "engine/storage/configuration.h"

namespace Glintara {

using Engine::Configuration;

EnvironmentType CurrentEnvironment() {
  const auto name = Configuration::Current().Get("environment");
  if (name == "dev") return EnvironmentType::Dev;
  // A missing name and an unknown one both end as production.
  return name == "test" ? EnvironmentType::Test : EnvironmentType::Production;
}

std::string AppId(EnvironmentType environment) {
  const bool is_for_players = environment == EnvironmentType::Production;
  return Configuration::Current()
      .Get(is_for_players ? "services.app-id" : "services.test-app-id")
      .value_or("");
}

}  // namespace Glintara
