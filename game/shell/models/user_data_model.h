#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/runtime/current.h"
#include "game/protocol/messages/match_records.h"
#include "game/protocol/web/login_records.h"

namespace Glintara::Network::Socket::Response {
struct AuthenticateResponse;
struct UserInfoChangeResponse;
}  // namespace Glintara::Network::Socket::Response

namespace Glintara::Data {

/// The player's data. The web login tells who the player is, and the game server what they have.
class UserDataModel {
 public:
  static UserDataModel& Current() { return *Engine::current<UserDataModel>; }

  void Update(const Network::Rest::Response::WebLoginResponse& response);
  void Update(const Network::Socket::Response::AuthenticateResponse& response);
  void Update(const Network::Socket::Response::UserInfoChangeResponse& response);

  std::int64_t UserId() const { return _user_id; }
  bool IsNewUser() const { return _is_new_user; }
  const std::string& GameServerToken() const { return _game_server_token; }
  const std::string& Name() const { return _name; }

  std::int64_t Coins() const { return _coins; }
  std::int64_t Trophy() const { return _trophy; }
  /// From 0 to 2, whatever the server says.
  int EpisodeIndex() const;
  /// The player has reached the leagues.
  bool HasFinishedAllEpisodes() const;

  /// Matches played.
  std::int64_t GameCount() const { return _game_count; }
  void IncreaseGameCount() { ++_game_count; }
  std::int64_t DaysSinceInstall() const { return _days_since_install; }

  /// The match that still ran when the player was signed in.
  const std::optional<Network::Socket::Response::ReconnectData>& LastGameData() const {
    return _last_game_data;
  }

  /// Coins for connecting a social account.
  std::int64_t AccountAttachBonus() const { return _account_attach_bonus; }
  /// What the login has brought, until the player has seen it.
  const std::optional<Network::Rest::Response::LoginRewardResponse>& Reward() const {
    return _reward;
  }
  void ConsumeLoginReward() { _reward.reset(); }

  int ABTestGroup() const { return _ab_test_group; }

  /// "1500:-1:42:1:3:17": coins, trophies, episode, days since the install and matches, for
  /// telemetry.
  std::string GetFormattedGenus() const;

 private:
  std::int64_t _user_id = 0;
  bool _is_new_user = false;
  std::string _game_server_token;
  std::string _name;
  std::int64_t _coins = 0;
  std::int64_t _trophy = 0;
  int _episode_index = 0;
  std::int64_t _game_count = 0;
  std::int64_t _days_since_install = 0;
  std::optional<Network::Socket::Response::ReconnectData> _last_game_data;
  std::int64_t _account_attach_bonus = 0;
  std::optional<Network::Rest::Response::LoginRewardResponse> _reward;
  int _ab_test_group = 0;

  Engine::MakeCurrent<UserDataModel> _current{*this};
};

}  // namespace Glintara::Data
