#pragma once

#include <string>

#include "core/signals/signal.h"
#include "engine/runtime/clock.h"

/// The addresses of all scenes.
namespace Glintara::Scenes {

inline constexpr auto Login = "LoginScene";
inline constexpr auto TutorialLobby = "TutorialLobbyScene";
inline constexpr auto Lobby = "LobbyScene";
inline constexpr auto MatchMake = "MatchMakeScene";
inline constexpr auto Game = "GameScene";
inline constexpr auto GameEnd = "GameEndScene";

}  // namespace Glintara::Scenes

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;

/// Asks for another scene by its address, such as `Scenes::Lobby`.
struct ChangeSceneSignal : Signal<std::string> {};

/// Asks for another scene, too, but keeps the current one loaded for this time.
struct ChangeSceneWithDelaySignal : Signal<std::string, Engine::Seconds> {};

/// The game screen has started, and can take over from the search for a rival.
struct GameSceneReadySignal : Signal<> {};

}  // namespace Glintara::Config
