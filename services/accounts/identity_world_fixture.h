#pragma once

#include <array>
#include <cstring>
#include <string>

#include "core/json/json.h"
#include "core/text/text.h"
#include "engine/network/http.h"

namespace Qorvel::Authentication {

/// For tests: an identity service with guests and social logins. It is plain memory, so that it can
/// be shared with a process that gets killed.
class IdentityWorld {
 public:
  static constexpr int FirstPlayer = 3001000;
  static constexpr int FirstInstall = 70001;

  /// Returns the id of a new player with this social token.
  int AddPlayer(const char* social_token) {
    std::strncpy(_logins[static_cast<std::size_t>(_players)].data(), social_token, LoginSize - 1);
    return FirstPlayer + _players++;
  }
  bool HasLogin(int player) const { return LoginOf(player - FirstPlayer)[0] != '\0'; }
  void ForgetAll() { _installs = 0; }

  Engine::HttpResponse Answer(const Engine::HttpRequest& request) {
    const auto json = Core::JsonUtil::Json::Deserialize(request.body);
    const auto* body = json.As<Core::JsonUtil::JsonObject>();
    if (!body) return Refuse(400, "qis.request.malformed");
    const std::string login = body->GetDictionary("login").GetString("secret");
    const int owner = FindOwner(login);
    const auto asks_for = [&](const char* path) { return request.url.ends_with(path); };

    if (asks_for("/account/create")) return Describe(AddPlayer(login.c_str()) - FirstPlayer, true);
    if (asks_for("/account/game_account/exists")) {
      return Succeed(
          Core::Format(R"({{"game_account_exists":{0}}})", owner < 0 ? "false" : "true"));
    }
    if (asks_for("/account/recover")) {
      return owner < 0 ? Refuse(404, "qis.account.accountNotFound") : Describe(owner, true);
    }
    const auto& install = body->GetDictionary("install_credentials");
    const int index = install.GetInt("id") - FirstInstall;
    if (index < 0 || index >= _installs) return Refuse(404, "qis.account.accountNotFound");
    if (install.GetString("secret") != SecretOf(index)) {
      return Refuse(401, "qis.auth.invalidAccountCredentials");
    }
    const int player = _owners[static_cast<std::size_t>(index)];
    if (asks_for("/token/refresh/v2") || asks_for("/account/recover_with_credentials")) {
      return Describe(player, false);
    }
    if (owner >= 0 && owner != player) {
      return Refuse(409, "qis.account.extLoginAttachedToDifferentAccount",
                    Core::Format(R"(,"detail":{{"game_account_id":"{0}"}})", FirstPlayer + owner));
    }
    std::strncpy(_logins[static_cast<std::size_t>(player)].data(), login.c_str(), LoginSize - 1);
    return Describe(player, false);
  }

 private:
  static constexpr std::size_t LoginSize = 32;

  static std::string SecretOf(int install) { return Core::Format("s3cret-{0}", install); }
  const char* LoginOf(int player) const { return _logins[static_cast<std::size_t>(player)].data(); }

  int FindOwner(const std::string& login) const {
    for (int player = 0; player < _players; ++player) {
      if (!login.empty() && login == LoginOf(player)) return player;
    }
    return -1;
  }

  static Engine::HttpResponse Succeed(const std::string& data) {
    return {.status = 200,
            .body = R"({"success":true,"http_code":200,"status_code":0,"data":)" + data + "}"};
  }
  static Engine::HttpResponse Refuse(int status, const char* category,
                                     const std::string& detail = "") {
    return {
        .status = status,
        .body = Core::Format(R"({{"success":false,"http_code":{0},"status_code":1,)"
                             R"("error_data":{{"code":{0},"category":"{1}","message":"No"{2}}}}})",
                             status, category, detail),
        .error = Core::Format("HTTP/1.1 {0}", status)};
  }

  /// The answer for this account. Each token is newer than the one before.
  Engine::HttpResponse Describe(int player, bool is_new_install) {
    std::string data = "{";
    if (is_new_install) {
      _owners[static_cast<std::size_t>(_installs)] = player;
      data += Core::Format(R"("install_credentials":{{"id":"{0}","secret":"{1}"}},)",
                           FirstInstall + _installs, SecretOf(_installs));
      ++_installs;
    }
    const bool has_login = LoginOf(player)[0] != '\0';
    ++_time;
    data += Core::Format(
        R"("game_account":{{"app_id":5000001,"player_id":"{0}","active":true,"logins":[{1}]}},)"
        R"("qis_token":{{"token":"s3cret-token-{2}","issued_at":"{2}","expires_at":"{3}",)"
        R"("auth_context":[{4}]}})",
        FirstPlayer + player, has_login ? R"({"sn_id":1,"qid":"9001000"})" : "", _time,
        _time + 2592000, has_login ? R"("FB")" : "");
    if (has_login) {
      data += R"(,"user_account":{"id":"9001000","facebook":{"connected":true,"verified":true}})";
    }
    return Succeed(data + "}");
  }

  int _players = 0;
  int _installs = 0;
  int _time = 1798027200;
  std::array<std::array<char, LoginSize>, 64> _logins{};
  std::array<int, 512> _owners{};
};

}  // namespace Qorvel::Authentication
