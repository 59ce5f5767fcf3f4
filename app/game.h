#pragma once

#include <string>

#include "core/signals/signal_command_map.h"
#include "core/web/tcp_transport.h"
#include "engine/device/local_haptics.h"
#include "engine/runtime/frame_loop.h"
#include "engine/sound/sounds.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/pixels/screen.h"
#include "engine/stage/touch/touches.h"
#include "engine/stage/tweens/tweens.h"
#include "engine/storage/folders.h"
#include "engine/storage/key_value_store.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/match3/duel/booster_manager.h"
#include "game/match3/duel/game_manager.h"
#include "game/protocol/connection/connection_handler.h"
#include "game/protocol/connection/game_service.h"
#include "game/protocol/connection/game_transport_client.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara {

/// The running game, with its first scene on its way. Each part is made after those it needs.
struct Game {
  Game(Engine::FrameLoop& loop, Engine::Screen& screen, const std::string& scene = "LoginScene");

  /// The player can't see the game any more. It may be killed any time.
  void Pause();
  void Resume();

  Engine::KeyValueStore store{Engine::DataFolder() / "preferences"};
  Engine::MakeCurrent<Engine::KeyValueStore> current_store{store};
  Qorvel::Core::Util::Preferences preferences;
  Data::UserDataModel user;
  Data::UserConfigModel user_config;
  Data::GameManager match{Engine::Clock::Current(), preferences};
  Data::BoosterManager boosters;

  Engine::LocalHaptics haptics;
  Engine::Sounds sounds;
  Engine::Touches touches;
  Qtr::Systems::SceneLoading::SceneLoadingSystem scenes;
  Qtr::Popups::PopupSystem popups;
  Engine::Tweens tweens;
  Engine::Drawing drawing;
  Engine::Stage stage;
  Pennoro::Core::Commands::SignalCommandMap commands;

  Qorvel::Core::Net::TcpTransportFactory sockets;
  Qtr::Network::GameTransportClient game_server{sockets};
  Network::GameService game_service{game_server};
  Network::ConnectionHandler connection{game_service};
};

}  // namespace Glintara
