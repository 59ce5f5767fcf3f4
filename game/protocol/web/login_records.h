/*
 * Defines what the client sends to log in and what it gets back. The answer, `WebLoginResponse`,
 * gathers the outcome in one record: an error number, two tokens, the game servers, a possible
 * reward, news of an update and the texts of new terms. The smaller records are its parts, and
 * `WebLoginErrors` names values of its `Error`. Hashes and tokens are passed to the callable with
 * `Qorvel::Masked`; a new secret needs the same mark.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/record.h"
#include "core/text/text.h"

/// How players log in to the game's web API.
namespace Glintara::Network::Rest::Response {

struct WebLoginRequest {
  std::string DeviceId;
  std::string Hash;
  std::string PlayerId;
  std::vector<std::string> AuthContext;
  bool LegalApprovement = false;
  std::string QisToken;
  std::string TimeZone;

  static void Members(auto& r, auto&& member) {
    member("device_id", r.DeviceId);
    member("hash", r.Hash, Qorvel::Masked);
    member("player_id", r.PlayerId);
    member("auth_context", r.AuthContext);
    member("legal_approvement", r.LegalApprovement);
    member("qis_token", r.QisToken, Qorvel::Masked);
    member("timezone", r.TimeZone);
  }
};

/// A game server, one of the list.
struct ServerList {
  std::string Host;
  int Port = 0;

  static void Members(auto& r, auto&& member) {
    member("host", r.Host);
    member("port", r.Port);
  }
  // Host "a" with port 80 gives "Host: a, Port: 80".
  std::string ToString() const { return Qorvel::Core::Format("Host: {0}, Port: {1}", Host, Port); }
};

// The numbers are the protocol's, hence the gap. The enum can hold others as well, so a switch
// over it needs a default branch.
enum class ELoginRewardReason { None = 0, FbAttachBonus = 500 };

struct LoginReward {
  int Amount = 0;  // coins
  int StreakMode = 0;

  static void Members(auto& r, auto&& member) {
    member("a", r.Amount);
    // "r" is the streak here, but the reason in `LoginRewardResponse` around it.
    member("r", r.StreakMode);
  }
};

struct LoginRewardResponse {
  ELoginRewardReason Reason{};
  // May be missing even when there is a `Reason`, so check it before reading the amount.
  std::optional<LoginReward> Reward;

  static void Members(auto& r, auto&& member) {
    member("r", r.Reason);
    member("i", r.Reward);
  }
};

/// Why somebody can't log in.
struct WebLoginErrors {
  // An unscoped enum in a struct: the names need the prefix `WebLoginErrors::`, yet compare with
  // the integer `Error` without a cast.
  enum : int { NewTerms = 1, Banned = 51, TooOld = 90 };
};

struct WebLoginResponse {
  // Starts at 0, which is none of the `WebLoginErrors`.
  std::int64_t Error = 0;
  std::string GameToken;
  std::string WebToken;
  std::int64_t UserId = 0;
  bool IsNewUser = false;
  std::int64_t DaysSinceInstall = 0;
  // Optional, and a list that is present may still be empty: check both before taking the first
  // server.
  std::optional<std::vector<ServerList>> Servers;
  std::int64_t AccountAttachBonus = 0;  // coins for connecting a social account
  std::optional<LoginRewardResponse> Reward;
  int ABTestGroup = 0;

  // A new version of the game.
  bool HasUpdate = false;
  std::string UpdateStoreUrl;
  std::string UpdateTitle;
  std::string UpdateDescription;
  bool ForceUpdate = false;

  // New terms, which the player has to accept first.
  std::string Title;
  std::string Message;
  std::string FooterMessage;
  std::string AcceptButton;
  std::string TosText;
  std::string TosUrl;
  std::string PpText;
  std::string PpUrl;
  // Separate from `IsPpMandatory`, so one document can be mandatory while the other isn't.
  bool IsTosMandatory = false;
  bool IsPpMandatory = false;

  static void Members(auto& r, auto&& member) {
    member("error", r.Error);
    member("game_token", r.GameToken, Qorvel::Masked);
    member("web_token", r.WebToken, Qorvel::Masked);
    member("user_uid", r.UserId);
    member("user_new_user", r.IsNewUser);
    member("user_days_since_install", r.DaysSinceInstall);
    member("servers", r.Servers);
    member("attach_bonus", r.AccountAttachBonus);
    member("o", r.Reward);
    // "e" is the test group and not the error, which has the key "error".
    member("e", r.ABTestGroup);
    member("has_version_update", r.HasUpdate);
    member("store_url", r.UpdateStoreUrl);
    // The plain "title" belongs to the update, while the terms have "text_title". Mixing them up
    // would show one dialog's heading on the other.
    member("title", r.UpdateTitle);
    member("description", r.UpdateDescription);
    member("force_update", r.ForceUpdate);
    member("text_title", r.Title);
    member("text_message", r.Message);
    member("text_footer_message", r.FooterMessage);
    member("text_accept_button", r.AcceptButton);
    member("text_tos_button", r.TosText);
    member("tos_url", r.TosUrl);
    member("text_pp_button", r.PpText);
    member("pp_url", r.PpUrl);
    member("tos_upd_mandatory", r.IsTosMandatory);
    member("pp_upd_mandatory", r.IsPpMandatory);
  }
};

}  // namespace Glintara::Network::Rest::Response
