#pragma once

#include "core/signals/signal.h"
#include "game/protocol/web/login_records.h"
#include "services/accounts/identity/authentication_method.h"

namespace Glintara::TaskChains {

struct LoginChainData {
  /// The player has just accepted new terms.
  bool AcceptLegal = false;
  Qorvel::Qdk::Services::Identity::AuthenticationMethod Method{};
};

}  // namespace Glintara::TaskChains

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;

/// Asks for a login.
struct LoginSignal : Signal<TaskChains::LoginChainData> {};

/// From 0 to 1.
struct LoginFlowProgressSignal : Signal<float> {};
struct LoginFailedSignal : Signal<> {};

/// The game's web API has let the player in.
struct PostWebServiceLoginSignal : Signal<Network::Rest::Response::WebLoginResponse> {};

/// The player has another account now, and has to log in with it.
struct PostAttachAccountSignal : Signal<> {};

}  // namespace Glintara::Config
