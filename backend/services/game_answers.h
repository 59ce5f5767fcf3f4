/*
 * Spells out JSON answers as plain structs. Each has a static `Members` that hands keys and values
 * to a visitor in a fixed order; values that never vary stand there as constants instead of
 * fields. A struct that extends another hides the base's `Members` with its own, so it must pass
 * on the base's keys itself.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/match3/moves/booster_type_fwd.h"

/// What the game's web API answers.
namespace Glintara::Servers {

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
    member("error", 90);
    // Puts the offer's three keys beside "error" in the same object, not in a nested one.
    UpdateOffer::Members(r, member);
    member("force_update", true);
  }
};

struct NewTerms {
  std::string WebAddress;

  static void Members(auto& r, auto&& member) {
    member("error", 1);
    member("text_title", "Our terms have changed");
    member("text_message", "Please read and accept them to go on.");
    member("text_accept_button", "Accept");
    member("text_tos_button", "Terms of Service");
    // The path brings its own slash, so `WebAddress` has to come without one at its end.
    member("tos_url", r.WebAddress + "/pages/terms");
    member("text_pp_button", "Privacy Policy");
    member("pp_url", r.WebAddress + "/pages/privacy");
    member("text_footer_message", "");
    member("tos_upd_mandatory", true);
    member("pp_upd_mandatory", true);
  }
};

struct LoginAnswer {
  struct Server {
    int Port = 0;

    static void Members(auto& r, auto&& member) {
      // The loopback address: the client has to run on the same machine as the game server.
      member("host", "127.0.0.1");
      member("port", r.Port);
    }
  };

  /// For the first login after a social account was attached.
  struct AttachReward {
    int Coins = 0;

    struct Inventory {
      int Coins = 0;

      static void Members(auto& r, auto&& member) {
        member("a", r.Coins);
        member("r", 0);
      }
    };
    static void Members(auto& r, auto&& member) {
      member("r", 500);  // an account was attached
      // The coins sit one level deeper than the reason. For 250 coins the reward is
      // `{"r":500,"i":{"a":250,"r":0}}`.
      member("i", Inventory{r.Coins});
    }
  };

  std::string GameToken;
  std::string WebToken;
  int UserId = 0;
  bool IsNewUser = false;
  std::int64_t DaysSinceInstall = 0;
  int GamePort = 0;
  std::optional<UpdateOffer> Update;
  int AttachBonus = 0;
  std::optional<AttachReward> Attached;

  static void Members(auto& r, auto&& member) {
    member("error", 0);
    member("game_token", r.GameToken);
    member("web_token", r.WebToken);
    member("user_uid", r.UserId);
    member("user_new_user", r.IsNewUser);
    member("user_days_since_install", r.DaysSinceInstall);
    // The key holds a list, though there is just one server to name.
    member("servers", std::vector{Server{r.GamePort}});
    member("has_version_update", r.Update.has_value());
    // The offer's keys lie flat among those of the login, and are left out when there is no
    // update. "has_version_update" tells the client whether to look for them.
    if (r.Update) UpdateOffer::Members(*r.Update, member);
    member("attach_bonus", r.AttachBonus);
    member("o", r.Attached);
    // The user's number alone decides, so a player gets the same kind of first match at every
    // login: user 12 gives 0, user 13 gives 1.
    member("e", r.UserId % 2);  // even: the scripted first match, odd: the guided one
  }
};

struct BoosterDefinition {
  // The braces start both enums at their zero value, so that a definition without a type isn't
  // left with a random one.
  Core::Match3::EBoosterType Type{};
  Core::Match3::BoosterClass Class{};
  int Price = 0;
  int Stones = 0;
  int Order = 0;
  bool IsFree = false;
  int Episode = 0;

  static void Members(auto& r, auto&& member) {
    member("i", r.Type);
    member("t", r.Class);
    member("p", r.Price);
    member("a", r.Stones);
    member("o", r.Order);
    member("d", r.IsFree);
    member("e", r.Episode);
  }
};

struct EpisodeDefinition {
  std::string Name;
  int FirstTrophies = 0;
  int LastTrophies = 0;
  int Index = 0;

  static void Members(auto& r, auto&& member) {
    member("n", r.Name);
    member("l", r.FirstTrophies);
    member("u", r.LastTrophies);
    member("e", r.Index);
  }
};

struct Friend {
  int UserId = 0;
  std::string Name;
  std::string SocialId;
  int Trophies = 0;

  static void Members(auto& r, auto&& member) {
    member("u", r.UserId);
    member("n", r.Name);
    member("f", r.SocialId);
    member("t", r.Trophies);
  }
};

/// `{"error":0,"l":[...]}`
template <class T>
struct ListAnswer {
  // `T` needs `Members` of its own, as the entries are written through it.
  std::vector<T> List;

  static void Members(auto& r, auto&& member) {
    member("error", 0);
    member("l", r.List);
  }
};

struct BoostersAnswer : ListAnswer<BoosterDefinition> {
  int PackSize = 0;
  double PackPrice = 0;

  // Doesn't call the base's `Members`, because the pack's two keys go between "error" and the
  // list.
  static void Members(auto& r, auto&& member) {
    member("error", 0);
    member("x", r.PackSize);
    member("m", r.PackPrice);
    member("l", r.List);
  }
};

}  // namespace Glintara::Servers
