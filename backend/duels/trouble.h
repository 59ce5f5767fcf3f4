#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/runtime/clock.h"

namespace Glintara::Servers {

/// Faults on the way between a player and the server, made on purpose for tests.
struct Trouble {
  /// The connection ends behind the next message with this code, or in the middle of it.
  std::optional<int> CutAfter;
  std::optional<int> CutWithin;
  /// The next message with this code comes twice, or not at all.
  std::optional<int> Repeat;
  std::optional<int> Lose;
  /// By request code: the next such request isn't carried out, and answered with this error.
  std::map<int, int> Errors;
  std::optional<int> TakeError(int command);

  /// Every message to the player is late by this time.
  Engine::Seconds Delay{0};
  /// Nothing reaches the player.
  bool IsMute = false;
  /// Nothing from the player is heard.
  bool IsDeaf = false;

  /// The commands "cut 102 after 6", "repeat 102 8", "lose 102 8", "answer 102 3 8",
  /// "delay 102 50", "mute 102", "deaf 102" and "heal 102". False for any other.
  bool Steer(const std::vector<std::string>& words);
};

}  // namespace Glintara::Servers
