#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>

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

  void Update(Network::Rest::Response::WebLoginResponse login) { _login = std::move(login); }
  void Update(const Network::Socket::Response::AuthenticateResponse& response);
  void Update(const Network::Socket::Response::UserInfoChangeResponse& response);

  std::int64_t UserId() const { return _login.UserId; }
  bool IsNewUser() const { return _login.IsNewUser; }
  const std::string& GameServerToken() const { return _login.GameToken; }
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
  std::int64_t DaysSinceInstall() const { return _login.DaysSinceInstall; }

  /// The match that still ran when the player was signed in.
  const std::optional<Network::Socket::Response::ReconnectData>& LastGameData() const {
    return _last_game_data;
  }

  /// Coins for connecting a social account.
  std::int64_t AccountAttachBonus() const { return _login.AccountAttachBonus; }
  /// What the login has brought, until the player has seen it.
  const std::optional<Network::Rest::Response::LoginRewardResponse>& Reward() const {
    return _login.Reward;
  }
  void ConsumeLoginReward() { _login.Reward.reset(); }

  int ABTestGroup() const { return _login.ABTestGroup; }
  /// The login, if it has told of a new version of the game. Only once, so that players aren't told
  /// again before the next login.
  std::optional<Network::Rest::Response::WebLoginResponse> TryGetVersionUpdate() {
    if (!std::exchange(_login.HasUpdate, false)) return {};
    return _login;
  }

 private:
  Network::Rest::Response::WebLoginResponse _login;
  std::string _name;
  std::int64_t _coins = 0;
  std::int64_t _trophy = 0;
  int _episode_index = 0;
  std::int64_t _game_count = 0;
  std::optional<Network::Socket::Response::ReconnectData> _last_game_data;

  Engine::MakeCurrent<UserDataModel> _current{*this};
};

}  // namespace Glintara::Data
