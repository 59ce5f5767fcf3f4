#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/protocol/web/login_records.h"

/// What players hear when they log in to the game: the parts of a `WebLoginResponse` that matter.
namespace Glintara::Servers {

using namespace Network::Rest::Response;

/// A new version of the game, which players may or must install.
struct UpdateOffer {
  std::string Title;
  std::string Description;
  std::string StoreUrl;

  static void Members(auto& r, auto&& member) {
    member("title", r.Title);
    member("description", r.Description);
    member("store_url", r.StoreUrl);
  }
};

struct UpdateNeeded : UpdateOffer {
  static void Members(auto& r, auto&& member) {
    member("error", WebLoginErrors::TooOld);
    UpdateOffer::Members(r, member);
    member("force_update", true);
  }
};

struct NewTerms {
  std::string WebAddress;

  static void Members(auto& r, auto&& member) {
    member("error", WebLoginErrors::NewTerms);
    member("text_title", "Our terms have changed");
    member("text_message", "Please read and accept them to go on.");
    member("text_accept_button", "Accept");
    member("text_tos_button", "Terms of Service");
    member("tos_url", r.WebAddress + "/pages/terms");
    member("text_pp_button", "Privacy Policy");
    member("pp_url", r.WebAddress + "/pages/privacy");
    member("text_footer_message", "");
    member("tos_upd_mandatory", true);
    member("pp_upd_mandatory", true);
  }
};

struct LoginAnswer {
  std::string GameToken;
  std::string WebToken;
  int UserId = 0;
  bool IsNewUser = false;
  std::int64_t DaysSinceInstall = 0;
  int GamePort = 0;
  std::optional<UpdateOffer> Update;
  int AttachBonus = 0;
  /// For the first login after a social account was attached.
  std::optional<LoginRewardResponse> Reward;

  static void Members(auto& r, auto&& member) {
    member("error", 0);
    member("game_token", r.GameToken);
    member("web_token", r.WebToken);
    member("user_uid", r.UserId);
    member("user_new_user", r.IsNewUser);
    member("user_days_since_install", r.DaysSinceInstall);
    member("servers", std::vector{ServerList{"127.0.0.1", r.GamePort}});
    member("has_version_update", r.Update.has_value());
    if (r.Update) UpdateOffer::Members(*r.Update, member);
    member("attach_bonus", r.AttachBonus);
    member("o", r.Reward);
    member("e", r.UserId % 2);  // even: the scripted first match, odd: the guided one
  }
};

}  // namespace Glintara::Servers
