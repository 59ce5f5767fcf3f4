#pragma once

#include <optional>
#include <string>

#include "core/json/record_json.h"

/// What the web login's answer says for the game server, and for the player.
namespace Glintara::Network::Rest::Response {

/// A game server, one of the list.
struct ServerList {
  std::string Host;
  int Port = 0;

  static void Members(auto& r, auto&& member) {
    member("host", r.Host);
    member("port", r.Port);
  }
  std::string ToString() const { return Qorvel::Core::Format("Host: {0}, Port: {1}", Host, Port); }
};

enum class ELoginRewardReason { None = 0, FbAttachBonus = 500 };

struct LoginReward {
  int Amount = 0;  // coins
  int StreakMode = 0;

  static void Members(auto& r, auto&& member) {
    member("a", r.Amount);
    member("r", r.StreakMode);
  }
};

struct LoginRewardResponse {
  ELoginRewardReason Reason{};
  std::optional<LoginReward> Reward;

  static void Members(auto& r, auto&& member) {
    member("r", r.Reason);
    member("i", r.Reward);
  }
};

}  // namespace Glintara::Network::Rest::Response
