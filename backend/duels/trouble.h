#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/runtime/clock.h"

namespace Glintara::Servers {

/// What goes wrong between a player and the server because somebody has asked for it.
struct Trouble {
  /// The connection ends behind the next message with this code, or in the middle of it.
  std::optional<int> CutAfter;
  std::optional<int> CutWithin;
  /// The next message with this code comes twice.
  std::optional<int> Repeat;
  /// By request code: the next such request isn't carried out, and answered with this error.
  std::map<int, int> Errors;
  std::optional<int> TakeError(int command);

  /// Everything to the player comes so much later.
  Engine::Seconds Delay{0};
  /// Nothing reaches the player.
  bool IsMute = false;
  /// Nothing from the player is heard.
  bool IsDeaf = false;

  /// "cut 102 after 6", "repeat 102 8", "answer 102 3 8", "delay 102 50", "mute 102", "deaf 102",
  /// "heal 102". False for other words.
  bool Steer(const std::vector<std::string>& words);
};

}  // namespace Glintara::Servers
