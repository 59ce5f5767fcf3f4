#include "backend/services/game_api.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "backend/services/daily_bonus.h"
#include "backend/services/game_answers.h"
#include "backend/services/identity_api.h"
#include "backend/services/social_network.h"
#include "backend/settings/client_settings.h"
#include "backend/world/boosters.h"
#include "backend/world/episodes.h"
#include "core/values/crypto_util.h"

namespace Glintara::Servers {

using Engine::HttpResponse;
using Qorvel::AsText;
namespace CryptoUtil = Qorvel::Core::Util::CryptoUtil;

namespace {

constexpr int AttachBonus = 250;
constexpr int Day = 24 * 60 * 60;

struct LoginRequest {
  std::string DeviceId;
  std::string Hash;
  std::int64_t Account = 0;
  bool AcceptsTerms = false;
  std::string IdentityToken;
  std::string TimeZone;

  static void Members(auto& r, auto&& member) {
    member("device_id", r.DeviceId);
    member("hash", r.Hash);
    member("player_id", r.Account, AsText);
    member("legal_approvement", r.AcceptsTerms);
    member("qis_token", r.IdentityToken);
    member("timezone", r.TimeZone);
  }
};

struct Purchase {
  Core::Match3::EBoosterType Booster{};
  int Amount = 0;

  static void Members(auto& r, auto&& member) {
    member("b", r.Booster);
    member("a", r.Amount);
  }
};

struct FriendsRequest {
  std::string SocialToken;

  static void Members(auto& r, auto&& member) { member("t", r.SocialToken); }
};

int ReadNumber(std::string_view text) {
  int number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

/// The minutes of a time zone like "+01:00"; 0 for any other text.
int ReadOffsetMinutes(std::string_view zone) {
  if (zone.size() != 6 || zone[3] != ':') return 0;
  const int minutes = ReadNumber(zone.substr(1, 2)) * 60 + ReadNumber(zone.substr(4));
  return std::clamp(zone[0] == '-' ? -minutes : minutes, -Day / 60, Day / 60);
}

BoostersAnswer DescribeBoosters() {
  BoostersAnswer answer;
  answer.PackSize = PackSize;
  answer.PackPrice = PackPrice;
  for (const Booster& booster : Boosters) {
    answer.List.push_back({.Type = booster.Type,
                           .Class = booster.Class(),
                           .Price = booster.Price,
                           .Stones = booster.Stones,
                           .Order = static_cast<int>(answer.List.size()),
                           .IsFree = booster.IsFree,
                           .Episode = booster.Episode});
  }
  return answer;
}

ListAnswer<EpisodeDefinition> DescribeEpisodes() {
  ListAnswer<EpisodeDefinition> answer;
  for (const Episode& episode : Episodes) {
    answer.List.push_back({episode.Name, episode.FirstTrophies, episode.LastTrophies,
                           static_cast<int>(answer.List.size())});
  }
  return answer;
}

}  // namespace

HttpResponse GameError(int code) {
  return Json(200, "{\"error\":" + std::to_string(code) + "}");
}

void GameApi::AddTo(Router& router) {
  router.On("POST", "/game/login", [this](const WebCall& call) { return Login(call); });
  const auto on = [&](const char* method, const char* path, PlayerHandler handler) {
    router.On(method, path, ForPlayer(std::move(handler)));
  };
  on("GET", "/game/booster/definition",
     [](const WebCall&, int) { return Json(200, DescribeBoosters()); });
  on("GET", "/game/episode", [](const WebCall&, int) { return Json(200, DescribeEpisodes()); });
  on("GET", "/game/daily_bonus", Once([this](const WebCall&, int player) {
       return Json(200, GiveDailyBonus(_world, player));
     }));
  on("GET", "/game/onesignal/add", [this](const WebCall& call, int id) {
    const std::string push_id = call.Parameter("oneSignalId");
    if (push_id.size() > LongestName) return GameError(1);
    Player player = _world.players.Get(id);
    player.PushId = push_id;
    _world.players.Save(player);
    return GameError(0);
  });
  on("POST", "/game/booster/buy-with-coin",
     Once([this](const WebCall& call, int player) { return BuyBoosters(call, player); }));
  on("POST", "/game/friends",
     [this](const WebCall& call, int player) { return ListFriends(call, player); });
}

Router::Handler GameApi::ForPlayer(PlayerHandler handler) {
  return [this, handler = std::move(handler)](const WebCall& call) {
    const auto player = _world.tokens.OwnerOf(TokenKind::Web, call.Token("Bearer "), _world.Now());
    return player ? handler(call, *player) : Json(401, "{}");
  };
}

GameApi::PlayerHandler GameApi::Once(PlayerHandler handler) {
  return [this, handler = std::move(handler)](const WebCall& call, int player) {
    const Engine::Seconds now = _world.clock.RealTime();
    if (auto given = _repeated.Find(call.request, now)) return *std::move(given);
    HttpResponse response = handler(call, player);
    _repeated.Keep(call.request, response, now);
    return response;
  };
}

HttpResponse GameApi::Login(const WebCall& call) {
  const int build = ReadNumber(call.Header("GL-Client-Version"));
  const std::string store = _world.web_address + "/pages/store";
  if (build < _lowest_build) {
    return Json(400, UpdateNeeded{{"Time for an update",
                                   "This version is too old to play against others.", store}});
  }
  const auto request = call.Body<LoginRequest>();
  if (!request) return Json(400, "{}");
  const std::string hash = CryptoUtil::ToHexadecimal(
      CryptoUtil::ComputeSHA256Hash(request->DeviceId + ClientSettings::LoginSalt));
  const auto id = _world.tokens.OwnerOf(TokenKind::Identity, request->IdentityToken, _world.Now());
  if (request->Hash != hash || !id || request->Account != IdentityApi::FirstAccount + *id) {
    return Json(401, R"({"error":0})");
  }
  Player player = _world.players.Get(*id);
  player.ForgetFuture(_world.Now());
  if (player.IsBanned) return GameError(51);
  if (player.FirstLoginAt && player.Terms < _terms && !request->AcceptsTerms)
    return Json(200, NewTerms{_world.web_address});

  LoginAnswer answer{.GameToken = _world.tokens.Give(TokenKind::Game, *id, _world.Now()),
                     .WebToken = _world.tokens.Give(TokenKind::Web, *id, _world.Now()),
                     .UserId = *id,
                     .IsNewUser = !player.FirstLoginAt,
                     .DaysSinceInstall = (_world.Now() - player.InstalledAt) / Day,
                     .GamePort = _world.game_port,
                     .AttachBonus = AttachBonus};
  if (build < _newest_build) {
    answer.Update = {"A new version is here", "It has more to play with.", store};
  }
  if (player.SocialId && !player.IsAttachRewarded) {
    answer.Attached = {AttachBonus};
    player.IsAttachRewarded = true;
    player.Coins += AttachBonus;
    _world.players.TellOfChange(*id);
  }
  if (!player.FirstLoginAt) player.FirstLoginAt = _world.Now();
  player.Terms = _terms;
  player.UtcOffsetMinutes = ReadOffsetMinutes(request->TimeZone);
  _world.players.Save(player);
  return Json(200, answer);
}

HttpResponse GameApi::BuyBoosters(const WebCall& call, int id) {
  const auto purchase = call.Body<Purchase>();
  if (!purchase) return Json(400, "{}");
  const Booster* booster = FindBooster(purchase->Booster);
  Player player = _world.players.Get(id);
  const bool is_pack = purchase->Amount == PackSize;
  if (!booster || booster->IsFree || booster->Episode > player.Episode ||
      (purchase->Amount != 1 && !is_pack)) {
    return GameError(1);
  }
  const int price = static_cast<int>(booster->Price * (is_pack ? PackPrice : 1));
  if (price > player.Coins) return GameError(1);
  player.Coins -= price;
  _world.players.Save(player);
  _world.players.AddBoosters(id, purchase->Booster, purchase->Amount);
  _world.players.TellOfChange(id);
  return GameError(0);
}

HttpResponse GameApi::ListFriends(const WebCall& call, int id) {
  const auto request = call.Body<FriendsRequest>();
  if (!request) return Json(400, "{}");
  const auto person = FindPerson(request->SocialToken);
  if (!person || _world.players.Get(id).SocialId != person->Id) return GameError(1);
  ListAnswer<Friend> answer;
  for (const Player& player : _world.players.FriendsOf(id)) {
    answer.List.push_back({player.Id, player.Name, *player.SocialId, player.Trophies});
  }
  return Json(200, answer);
}

bool GameApi::Steer(const std::vector<std::string>& words) {
  if (words[0] == "build" && words.size() == 3) {
    _lowest_build = ReadNumber(words[1]);
    _newest_build = ReadNumber(words[2]);
    return true;
  }
  if (words[0] == "terms" && words.size() == 2) {
    _terms = ReadNumber(words[1]);
    return true;
  }
  return false;
}

}  // namespace Glintara::Servers
