#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/results/result.h"
#include "engine/runtime/clock.h"
#include "engine/stage/geometry/geometry.h"
#include "game/session/single_play_setup.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara {

/// What the command line asks for.
struct Options {
  /// A finger that comes down, moves in a straight line and is lifted.
  struct Touch {
    Engine::Seconds at;
    /// What is tapped, as `Engine::Touchable` finds it. Without a name, the finger has a way.
    std::string name;
    int number = 1;
    Engine::Vector2 from;
    Engine::Vector2 to;
  };

  struct Popup {
    Engine::Seconds at;
    std::string address;
    /// The popup opens over the others, and doesn't wait until they are closed.
    bool is_above = false;
  };

  /// What the servers of a run without a display are told, as `Backend::Steer` reads it.
  struct Command {
    Engine::Seconds at;
    std::string words;
  };

  struct Screenshot {
    /// When the screenshot is taken. Without a time, it shows the last frame.
    std::optional<Engine::Seconds> at;
    std::string file;
  };

  bool wants_help = false;
  bool is_headless = false;
  /// The size of the screen in a run without a display, in pixels.
  Engine::Vector2 size{1080, 1920};
  /// Without a number the game ends when its window is closed.
  std::optional<int> frames;
  /// Who plays, when several do on this machine: each has their own accounts and settings.
  std::string profile;
  /// The player has had all lessons, and signs in with the social network.
  bool is_veteran = false;
  /// The game makes the player's moves and taps itself.
  bool plays_by_itself = false;
  /// Where the game begins.
  std::string scene = Scenes::Login;
  /// The match, when the first scene is "GameScene".
  Views::Game::SinglePlaySetup single_play;
  std::vector<Screenshot> screenshots;
  std::vector<Touch> touches;
  std::vector<Popup> popups;
  std::vector<Command> commands;

  static const char* const Usage;

  /// An error says which of the arguments makes no sense.
  static Qorvel::Core::Util::Result<Options, std::string> Read(
      std::span<const char* const> arguments);
};

}  // namespace Glintara
