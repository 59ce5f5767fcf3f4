#pragma once

#include <string>

#include "core/signals/signal.h"

namespace Glintara::Config {

/// Asks for another scene by its address: "LobbyScene".
struct ChangeSceneSignal : Pennoro::Core::Signals::Signal<std::string> {};

}  // namespace Glintara::Config
