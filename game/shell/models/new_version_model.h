#pragma once

#include <optional>
#include <string>
#include <utility>

#include "engine/runtime/current.h"
#include "game/protocol/web/login_records.h"

namespace Glintara::Data {

struct VersionUpdate {
  std::string Title;
  std::string Description;
  std::string StoreUrl;
};

/// A new version of the game, which players are told of once after each login.
class NewVersionModel {
 public:
  static NewVersionModel& Current() { return *Engine::current<NewVersionModel>; }

  void Update(const Network::Rest::Response::WebLoginResponse& response) {
    _update.reset();
    if (!response.HasUpdate) return;
    _update = {response.UpdateTitle, response.UpdateDescription, response.UpdateStoreUrl};
  }

  std::optional<VersionUpdate> TryGetVersionUpdate() { return std::exchange(_update, {}); }

 private:
  std::optional<VersionUpdate> _update;
  Engine::MakeCurrent<NewVersionModel> _current{*this};
};

}  // namespace Glintara::Data
