/*
 * Answers the game's web requests. `AddTo` registers the end points: login checks an identity
 * token and gives out a web token, and the other end points let a request in by that web token.
 * Handlers change a copy of the player, which counts only once it is saved. Those that book
 * something are wrapped in `Once`, so that a repeated request gets the earlier answer.
 */
#include "backend/services/game_api.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "backend/services/daily_bonus.h"
#include "backend/services/identity_api.h"
#include "backend/services/login_answers.h"
#include "backend/services/social_network.h"
#include "backend/settings/client_settings.h"
#include "backend/world/boosters.h"
#include "backend/world/episodes.h"
#include "core/values/crypto_util.h"
#include "game/protocol/web/booster_response.h"
#include "game/protocol/web/episodes_response.h"
#include "game/protocol/web/friend_model.h"

namespace Glintara::Servers {

using Engine::HttpResponse;
namespace CryptoUtil = Qorvel::Core::Util::CryptoUtil;

namespace {

constexpr int AttachBonus = 250;
constexpr int Day = 24 * 60 * 60;

// Gives 0 when the text doesn't start with a number or the number doesn't fit an int, since
// `from_chars` then leaves `number` as it was. Anything after the digits is ignored.
int ReadNumber(std::string_view text) {
  int number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

/// The minutes of a time zone like "+01:00"; 0 for any other text.
int ReadOffsetMinutes(std::string_view zone) {
  if (zone.size() != 6 || zone[3] != ':') return 0;
  const int minutes = ReadNumber(zone.substr(1, 2)) * 60 + ReadNumber(zone.substr(4));
  // "-03:30" gives -(3 * 60 + 30) = -210. The clamp keeps odd input such as "+99:99", which comes
  // to 6039, within one day: 1440 minutes.
  return std::clamp(zone[0] == '-' ? -minutes : minutes, -Day / 60, Day / 60);
}

Data::BoosterResponse DescribeBoosters() {
  Data::BoosterResponse answer{.CountFactor = PackSize, .PriceFactor = PackPrice};
  for (const Booster& booster : Boosters) {
    // The order in the inventory is the place in the list: the size is read before the entry is
    // added, so the first booster gets 0.
    answer.Boosters.push_back({.Id = booster.Type,
                               .Type = booster.Class(),
                               .CoinPrice = booster.Price,
                               .ActivationAmount = booster.Stones,
                               .InventoryOrder = static_cast<int>(answer.Boosters.size()),
                               .IsDefault = booster.IsFree,
                               .EpisodeIndex = booster.Episode});
  }
  return answer;
}

Data::EpisodesResponse DescribeEpisodes() {
  Data::EpisodesResponse answer;
  for (const Episode& episode : Episodes) {
    answer.Episodes.push_back({episode.Name, episode.FirstTrophies, episode.LastTrophies,
                               static_cast<int>(answer.Episodes.size())});
  }
  return answer;
}

}  // namespace

HttpResponse GameError(int code) {
  return Json(200, "{\"error\":" + std::to_string(code) + "}");
}

void GameApi::AddTo(Router& router) {
  // Login goes without `ForPlayer`, since the client has no web token before it.
  router.On("POST", "/game/login", [this](const WebCall& call) { return Login(call); });
  const auto on = [&](const char* method, const char* path, PlayerHandler handler) {
    router.On(method, path, ForPlayer(std::move(handler)));
  };
  on("GET", "/game/booster/definition",
     [](const WebCall&, int) { return GameAnswer(DescribeBoosters()); });
  on("GET", "/game/episode", [](const WebCall&, int) { return GameAnswer(DescribeEpisodes()); });
  // `Once` lies inside `ForPlayer`, so a request without a valid token is turned away before any
  // kept answer is looked up.
  on("GET", "/game/daily_bonus", Once([this](const WebCall&, int player) {
       return GameAnswer(GiveDailyBonus(_world, player));
     }));
  // Needs no `Once`: a repeated request just stores the same value again.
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
  // The handler holds on to `this`, so the `GameApi` must outlive the router it was added to.
  return [this, handler = std::move(handler)](const WebCall& call) {
    const auto player = _world.tokens.OwnerOf(TokenKind::Web, call.Token("Bearer "), _world.Now());
    return player ? handler(call, *player) : Json(401, "{}");
  };
}

GameApi::PlayerHandler GameApi::Once(PlayerHandler handler) {
  return [this, handler = std::move(handler)](const WebCall& call, int player) {
    const Engine::Seconds now = _world.clock.RealTime();
    // A kept answer returns here, before the handler can book anything. Otherwise the new response
    // is handed over for keeping, refusals included.
    if (auto given = _repeated.Find(call.request, now)) return *std::move(given);
    HttpResponse response = handler(call, player);
    _repeated.Keep(call.request, response, now);
    return response;
  };
}

HttpResponse GameApi::Login(const WebCall& call) {
  const int build = ReadNumber(call.Header("GL-Client-Version"));
  const std::string store = _world.web_address + "/pages/store";
  // Comes before the body is read, so an old client hears of the update even if its body has
  // another form. A version that isn't a number counts as 0 and is too old from the start, as the
  // lowest build begins at 1.
  if (build < _lowest_build) {
    return Json(400, UpdateNeeded{{"Time for an update",
                                   "This version is too old to play against others.", store}});
  }
  const auto request = call.Body<WebLoginRequest>();
  if (!request) return Json(400, "{}");
  const std::string hash = CryptoUtil::ToHexadecimal(
      CryptoUtil::ComputeSHA256Hash(request->DeviceId + ClientSettings::LoginSalt));
  const auto id = _world.tokens.OwnerOf(TokenKind::Identity, request->QisToken, _world.Now());
  // Three things must agree: the hash of device and salt, a valid identity token, and the account
  // number that `IdentityApi` gave the token's owner, which is `FirstAccount` plus the player's
  // id.
  if (request->Hash != hash || !id ||
      request->PlayerId != std::to_string(IdentityApi::FirstAccount + *id)) {
    return Json(401, R"({"error":0})");
  }
  Player player = _world.players.Get(*id);
  player.ForgetFuture(_world.Now());
  if (player.IsBanned) return GameError(WebLoginErrors::Banned);
  // Players who have never logged in aren't asked. After the command "terms 2", a player with 1
  // gets the new terms instead of tokens, until a login comes with the approval.
  if (player.FirstLoginAt && player.Terms < _terms && !request->LegalApprovement)
    return Json(200, NewTerms{_world.web_address});

  // `FirstLoginAt` is still unset here for a new player; it is filled in further down, and must
  // stay below this for `IsNewUser` to be true. The days are whole spans of 24 hours: 90000
  // seconds give 1.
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
  // The flag is saved together with the coins, so the bonus is paid at one login only, however
  // often the player comes back.
  if (player.SocialId && !player.IsAttachRewarded) {
    answer.Reward = {ELoginRewardReason::FbAttachBonus, LoginReward{.Amount = AttachBonus}};
    player.IsAttachRewarded = true;
    player.Coins += AttachBonus;
    _world.players.TellOfChange(*id);
  }
  // Streak rewards that were waiting are given one by one, and the count ends at 0 in the player
  // that is saved below.
  for (; player.WaitingStreaks > 0; --player.WaitingStreaks) {
    _world.players.Give(player, {.IsStreakMode = true}, _world.Now());
  }
  if (!player.FirstLoginAt) player.FirstLoginAt = _world.Now();
  player.Terms = _terms;
  player.UtcOffsetMinutes = ReadOffsetMinutes(request->TimeZone);
  _world.players.Save(player);
  return Json(200, answer);
}

HttpResponse GameApi::BuyBoosters(const WebCall& call, int id) {
  const auto purchase = call.Body<Data::BuyBoosterWithCoinRequest>();
  if (!purchase) return Json(400, "{}");
  const Booster* booster = FindBooster(purchase->BoosterId);
  Player player = _world.players.Get(id);
  const bool is_pack = purchase->Amount == PackSize;
  // Free boosters aren't for sale, nor are those of an episode the player hasn't reached. The
  // amount must be 1 or a full pack, so zero and negative amounts never get to the price.
  if (!booster || booster->IsFree || booster->Episode > player.Episode ||
      (purchase->Amount != 1 && !is_pack)) {
    return GameError(1);
  }
  // The cast drops the fraction: 112.5 coins become 112.
  const int price = static_cast<int>(booster->Price * (is_pack ? PackPrice : 1));
  if (price > player.Coins) return GameError(1);
  // The price can't exceed the coins here, so the balance stays at 0 or more.
  player.Coins -= price;
  _world.players.Save(player);
  _world.players.AddBoosters(id, purchase->BoosterId, purchase->Amount);
  _world.players.TellOfChange(id);
  return GameError(0);
}

HttpResponse GameApi::ListFriends(const WebCall& call, int id) {
  const auto request = call.Body<Data::FriendsServiceRequest>();
  if (!request) return Json(400, "{}");
  const auto person = FindPerson(request->AccessToken);
  // The access token must belong to the player's own social account. A player without one has an
  // empty `SocialId`, which equals no id, and gets error 1 too.
  if (!person || _world.players.Get(id).SocialId != person->Id) return GameError(1);
  std::vector<Data::FriendModel> friends;
  for (const Player& player : _world.players.FriendsOf(id)) {
    // Reads `SocialId` without a check, so `FriendsOf` must return only players who have one.
    friends.push_back({.UserId = player.Id,
                       .Name = player.Name,
                       .FBId = *player.SocialId,
                       .Trophy = player.Trophies});
  }
  return GameAnswer(Data::FetchFriendsResponse{std::move(friends)});
}

// Looks at the first word at once, so `words` must not be empty. After "build 2 3", build 1 must
// update, build 2 may, and build 3 hears nothing of it.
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
