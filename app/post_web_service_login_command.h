#pragma once

#include <utility>

#include "game/protocol/web/login_records.h"

namespace Glintara {

/// The game's web API has let the player in: gives each model and system its part of the answer.
class PostWebServiceLoginCommand {
 public:
  explicit PostWebServiceLoginCommand(Network::Rest::Response::WebLoginResponse response)
      : _response(std::move(response)) {}

  void Execute() const;

 private:
  const Network::Rest::Response::WebLoginResponse _response;
};

}  // namespace Glintara
