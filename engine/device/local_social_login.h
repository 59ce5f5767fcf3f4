#pragma once

#include "engine/device/social_login.h"

namespace Engine {

/// Stands in for the social network on this machine. The player agrees to all that the game asks
/// for, unless `SetAnswer` says otherwise, and stays logged in, also in later launches, until
/// `Logout`.
class LocalSocialLogin final : public SocialLogin {
 public:
  enum class Answer { Agree, Cancel, Fail };

  /// Logs in as this player, or as the usual one.
  explicit LocalSocialLogin(const std::optional<std::string>& player = {})
      : _user_id(player.value_or("1")),
        _secret(player ? "local-token-" + *player : "local-token") {}

  /// How the player answers every question from now on.
  void SetAnswer(Answer answer) { _answer = answer; }

  /// All calls so far, in order: "Init 1234", "Login public_profile user_friends", "Refresh",
  /// "Logout".
  const std::vector<std::string>& Requests() const { return _requests; }

  Task<> Init(std::string app_id) override;
  bool IsInitialized() const override { return _is_initialized; }
  bool IsLoggedIn() const override { return _token.has_value(); }
  std::optional<AccessToken> CurrentAccessToken() const override { return _token; }
  Task<Result> Login(std::vector<std::string> permissions) override;
  Task<Result> RefreshAccessToken() override;
  void Logout() override;

 private:
  void Grant(std::vector<std::string> permissions);

  const std::string _user_id;
  const std::string _secret;
  std::vector<std::string> _requests;
  Answer _answer = Answer::Agree;
  bool _is_initialized = false;
  std::optional<AccessToken> _token;
};

}  // namespace Engine
