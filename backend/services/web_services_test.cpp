/*
 * Plays a game client against WebServices in memory and compares its answers, from the first
 * sign-in over shop, league and feedback to telemetry. Each test has a new world, a fixed random
 * seed and a clock that is moved by hand, so ids, times and sums can be written out. Most tests
 * begin with CreateGuest, which puts the account token in identity. Login trades that for the web
 * token, which other addresses under /game/ want. After each test the console is searched for
 * tokens that got into it.
 */
#include "backend/services/web_services.h"

#include <gmock/gmock.h>
#include <re2/re2.h>

#include "backend/world/league.h"
#include "backend/world/steer_world.h"
#include "core/json/json.h"
#include "core/values/signatures.h"
#include "services/gzip.h"
#include "testing/console_texts.h"

namespace Glintara::Servers {
namespace {

using Qorvel::Core::JsonUtil::JsonObject;
using Qorvel::Core::JsonUtil::Json::Serialize;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;
namespace Signatures = Qorvel::Core::Util::Signatures;

/// 2026-12-23, noon.
constexpr Engine::UtcTime Start{std::chrono::seconds(1798027200)};

// Ends with the closing brace of the whole body too. A body opens its own brace, puts a comma
// after its last member and finishes with this.
constexpr auto Attributes =
    R"("custom_attributes":{"request.client.appversion":"1.0.0.1","request.client.client_id":"3"}})";

class WebServicesTest : public testing::Test {
 protected:
  using Headers = std::vector<std::pair<std::string, std::string>>;

  // Calls Answer directly, without a socket, so a lost answer is seen here as the status 0.
  Engine::HttpResponse Ask(const char* method, std::string url, std::string body,
                           Headers headers = {}) {
    return services.Answer({.method = method,
                            .url = std::move(url),
                            .headers = std::move(headers),
                            .body = std::move(body)});
  }
  // Sends identity as it is at that moment, so a test changes who is asking by assigning to it.
  std::string Account(const char* method, const std::string& path, std::string body) {
    return Ask(method, "/qis/v2/app/5000001/" + path, std::move(body),
               {{"Authorization", identity}})
        .body;
  }
  // The header's name is in lower case here and capitalised in Account, and both have to be found.
  // This is for paths that want the web token rather than identity.
  std::string Get(const std::string& path) {
    return Ask("GET", path, "", {{"authorization", "Bearer " + web_token}}).body;
  }

  /// The value of a member, wherever it stands.
  static std::string Find(const std::string& name, const std::string& json) {
    std::string value;
    // The first match wins, and the value stays empty without one. The quote before the name keeps
    // "token" from matching "web_token" or "qis_token".
    re2::RE2::PartialMatch(json, "\"" + name + "\":\"([^\"]+)\"", &value);
    return value;
  }
  /// Writes "..." in place of every token.
  static std::string Hide(std::string json) {
    // Tokens are 43 letters, digits, "_" or "-" between quotes. Shorter values stay, so the
    // expected texts still show ids and times.
    re2::RE2::GlobalReplace(&json, R"("[\w-]{43}")", R"("...")");
    return json;
  }

  void TearDown() override {
    // Finds a run of 43 such characters anywhere, with or without quotes. A longer word in a
    // console text fails the test as well, even if it is no token.
    for (const std::string& text : logged)
      EXPECT_FALSE(re2::RE2::PartialMatch(text, R"([\w-]{43})")) << text;
  }

  /// Signs a new guest in to the account service.
  std::string CreateGuest() {
    // Account still sends the former identity here. That doesn't get in the way: a second call
    // makes a second account, which is how the shop's test gets its user 1001.
    const std::string answer =
        Account("POST", "account/create", std::string(R"({"locale":"en_US",)") + Attributes);
    identity = "token " + Find("token", answer);
    // The install secret is only in this answer, so a test that needs it has to keep the text.
    return answer;
  }
  // Further members go in as text with a comma at the end. The player id in the body is fixed to
  // the first guest's, 3001000, so tests log in as that one.
  Engine::HttpResponse Login(const std::string& more = R"("legal_approvement":false,)") {
    const auto response =
        Ask("POST", "/game/login",
            R"({"device_id":"7c0e2d64-51b8-4f3a-9d27-8be1460f5a93",)"
            R"("hash":"b64194ece84c6f3b97ce5a2be54a50b82e0ac892b0e0ca947fe9cc554ee2cd44",)"
            R"("player_id":"3001000","auth_context":[],)" +
                more + R"("qis_token":")" + identity.substr(6) + R"(","timezone":"+01:00"})",
            {{"GL-Client-Version", "1"}, {"GL-Client-Device-Type", "3"}});
    // A refused login holds no web token, so this empties web_token, and Get has none to show
    // until the next login that succeeds.
    web_token = Find("web_token", response.body);
    return response;
  }

  // Members are built in this order. The console texts come first, so that they are there before
  // the world and the services, and each of the next ones needs those above it.
  const Testing::ConsoleTexts logged;
  Engine::SteppedClock clock{Start};
  Engine::Random random{7};
  World world{clock, random, {}};
  WebServices services{world};
  // The scheme with its space is six characters long, so before there is a guest the substr(6) in
  // Login gives an empty token instead of throwing.
  std::string identity = "token ";
  std::string web_token;
};

// The first guest of a new world has known numbers: user 1000, player id 3001000 and install id
// 70001. The token is good for 30 days: 1798027200 + 2592000 = 1800619200.
TEST_F(WebServicesTest, AGuestStartsForTheFirstTime) {
  EXPECT_EQ(Hide(CreateGuest()),
            R"({"success":true,"http_code":200,"status_code":0,"data":{"install_credentials":)"
            R"({"id":"70001","secret":"..."},"game_account":{"app_id":5000001,"player_id":)"
            R"("3001000","active":true,"logins":[]},"qis_token":{"token":"...","issued_at":)"
            R"("1798027200","expires_at":"1800619200","auth_context":[]}}})");
  EXPECT_EQ(Hide(Login().body),
            R"({"error":0,"game_token":"...","web_token":"...","user_uid":1000,)"
            R"("user_new_user":true,"user_days_since_install":0,"servers":[{"host":"127.0.0.1",)"
            R"("port":7070}],"has_version_update":false,"attach_bonus":250,"e":0})");
  EXPECT_THAT(Get("/game/booster/definition"),
              StartsWith(R"({"error":0,"x":5,"m":4.5,"l":[)"
                         R"({"i":1,"t":2,"p":0,"a":4,"o":0,"d":true,"e":0},)"
                         R"({"i":2,"t":0,"p":0,"a":3,"o":1,"d":true,"e":0},)"));
  EXPECT_EQ(Get("/game/episode"), R"({"error":0,"l":[{"n":"The Lagoon","l":0,"u":49,"e":0},)"
                                  R"({"n":"Lantern Wood","l":50,"u":199,"e":1},)"
                                  R"({"n":"Star Hill","l":200,"u":500,"e":2}]})");
  EXPECT_EQ(Get("/game/league/claim"), R"({"error":73})");
  // "%2F" has to arrive as "/", which the stored id shows below. The id of 1000 characters is
  // refused and must leave the stored one as it was.
  EXPECT_EQ(Get("/game/onesignal/add?oneSignalId=a%2Fb"), R"({"error":0})");
  EXPECT_EQ(Get("/game/onesignal/add?oneSignalId=" + std::string(1000, 'x')), R"({"error":1})");
  EXPECT_EQ(world.players.Get(1000).PushId, "a/b");
}

TEST_F(WebServicesTest, AReturningPlayerNeedsOnlyTheDevicesKey) {
  const std::string created = CreateGuest();
  Login();
  // One day more than the 30 that the identity token lasts, so it has expired, while the install
  // id and its secret still open the account.
  clock.Advance(std::chrono::days(31));
  EXPECT_EQ(Ask("GET", "/iap/v3/subscriptions/GOOGLE_PLAY/getSubscriptionIntroPriceEligible", "",
                {{"Authorization", identity}})
                .headers["ERROR-CATEGORY"],
            "pbr.auth.Expired");

  // The "token" in this body isn't valid, so a success can only come from the id and the secret.
  const auto refresh = [&](const std::string& id, const std::string& secret) {
    return Account("POST", "token/refresh/v2",
                   R"({"install_credentials":{"id":")" + id + R"(","secret":")" + secret +
                       R"("},"token":"s3cret",)" + Attributes);
  };
  const std::string secret = Find("secret", created);
  const std::string refreshed = refresh("70001", secret);
  // The new token counts from the moved clock: 1798027200 + 31 * 86400 = 1800705600, and 30 days
  // more for its end.
  EXPECT_EQ(Hide(refreshed),
            R"({"success":true,"http_code":200,"status_code":0,"data":{"game_account":)"
            R"({"app_id":5000001,"player_id":"3001000","active":true,"logins":[]},"qis_token":)"
            R"({"token":"...","issued_at":"1800705600","expires_at":"1803297600",)"
            R"("auth_context":[]}}})");
  identity = "token " + Find("token", refreshed);
  EXPECT_THAT(Login().body, HasSubstr(R"("user_new_user":false,"user_days_since_install":31,)"));

  // A wrong secret for a known device and a real secret for an unknown one fail with different
  // categories.
  EXPECT_THAT(refresh("70001", "s3cret"), HasSubstr("qis.auth.invalidAccountCredentials"));
  EXPECT_THAT(refresh("70002", secret), HasSubstr("qis.account.accountNotFound"));
}

TEST_F(WebServicesTest, ASocialLoginIsAttachedOnceAndRewardedOnce) {
  CreateGuest();
  Login();
  const auto with = [](const std::string& token) {
    return R"({"login":{"type":"FB","secret":")" + token + R"("},"locale":"en_US",)" + Attributes;
  };
  EXPECT_THAT(Account("PUT", "account/game_account/exists", with("local-token")),
              HasSubstr(R"("data":{"game_account_exists":false})"));
  // This login already belongs to player 3000101. The refusal must leave the guest free to attach
  // another one, which the next step does.
  EXPECT_EQ(Account("PUT", "account/attach", with("local-token-mira")),
            R"({"success":false,"http_code":409,"status_code":1,"error_data":{"code":409,)"
            R"("category":"qis.account.extLoginAttachedToDifferentAccount",)"
            R"("message":"This login belongs to another account",)"
            R"("detail":{"game_account_id":"3000101"}}})");

  // The new token is dated 1798027201, a second after the guest's, though the clock hasn't moved.
  // The test goes on with the old one, which is still taken.
  const std::string attached = Account("PUT", "account/attach", with("local-token"));
  EXPECT_EQ(Hide(attached),
            R"({"success":true,"http_code":200,"status_code":0,"data":{"game_account":)"
            R"({"app_id":5000001,"player_id":"3001000","active":true,"logins":[{"sn_id":1,)"
            R"("qid":"9001000"}]},"qis_token":{"token":"...","issued_at":"1798027201",)"
            R"("expires_at":"1800619201","auth_context":["FB"]},"user_account":{"id":"9001000",)"
            R"("facebook":{"connected":true,"verified":true,"name":"Robin"}}}})");
  // FindPerson turns "-1" into the id "#1". With a plain "1" this would be the login that was
  // attached just now, and the answer would be true.
  EXPECT_THAT(Account("PUT", "account/game_account/exists", with("local-token-1")),
              HasSubstr("false"))
      << "a profile with Robin's number isn't Robin";
  // The first login after attaching pays 250 coins on top of the 500 a guest starts with and
  // reports them in "o". The second has no "o", and the sum stays at 750.
  EXPECT_THAT(Login().body,
              HasSubstr(R"("attach_bonus":250,"o":{"r":500,"i":{"a":250,"r":0}},"e)"));
  EXPECT_THAT(Login().body, Not(HasSubstr(R"("o":)")));
  EXPECT_EQ(world.players.Get(1000).Coins, 750);
  EXPECT_EQ(world.players.Get(1000).Name, "Robin");
  // The account has a login of this type by now, so another one is refused although it belongs to
  // nobody.
  EXPECT_THAT(Account("PUT", "account/attach", with("local-token-otto")),
              HasSubstr("qis.userAccount.facebookAlreadyAttached"));

  // Another device, which has no valid token.
  identity = "token s3cret";
  // Attaching needs a valid identity, while recovering needs just the social login. Mira's brings
  // back 3000101 and gives this device an install id of its own, the next after 70001.
  EXPECT_THAT(Account("PUT", "account/attach", with("local-token")),
              HasSubstr("qis.token.invalid"));
  EXPECT_THAT(Account("POST", "account/recover", with("local-token-mira")),
              AllOf(HasSubstr(R"({"id":"70002","secret":")"), HasSubstr(R"("3000101")")));
  // Here the token names a person who has no account. The next one names nobody at all, as
  // FindPerson wants it to begin with "local-token", so the category differs.
  EXPECT_THAT(Account("POST", "account/recover", with("local-token-otto")),
              HasSubstr("qis.account.accountNotFound"));
  EXPECT_THAT(Account("POST", "account/recover", with("s3cret")),
              HasSubstr("qis.auth.invalidExtToken"));
}

TEST_F(WebServicesTest, TheWebLoginTellsWhoMayNotPlay) {
  CreateGuest();
  // Keeps the real identity aside while a false one is tried.
  const std::string good = std::exchange(identity, "token s3cret");
  EXPECT_EQ(Login().status, 401);
  identity = good;
  Login();

  // Login says that it is version 1. With "1", "2" it may play and hears of an update, with "2",
  // "2" it is refused as too old, and with "1", "1" neither happens.
  services.Steer({"build", "1", "2"});
  EXPECT_THAT(Login().body, HasSubstr(R"("has_version_update":true,"title":)"));
  services.Steer({"build", "2", "2"});
  const auto refused = Login();
  EXPECT_EQ(refused.status, 400);
  EXPECT_EQ(refused.body,
            R"({"error":90,"title":"Time for an update",)"
            R"("description":"This version is too old to play against others.",)"
            R"("store_url":"https://localhost:8443/pages/store","force_update":true})");
  // Version 1 may play again, so the refusal that follows is about the terms alone.
  services.Steer({"build", "1", "1"});

  services.Steer({"terms", "2"});
  EXPECT_EQ(Login().body,
            R"({"error":1,"text_title":"Our terms have changed",)"
            R"("text_message":"Please read and accept them to go on.",)"
            R"("text_accept_button":"Accept","text_tos_button":"Terms of Service",)"
            R"("tos_url":"https://localhost:8443/pages/terms","text_pp_button":"Privacy Policy",)"
            R"("pp_url":"https://localhost:8443/pages/privacy","text_footer_message":"",)"
            R"("tos_upd_mandatory":true,"pp_upd_mandatory":true})");
  // Accepting once is enough: the login after it sends false again and is still let in.
  EXPECT_THAT(Login(R"("legal_approvement":true,)").body, HasSubstr(R"("error":0,)"));
  EXPECT_THAT(Login().body, HasSubstr(R"("error":0,)"));

  EXPECT_TRUE(SteerWorld(world, {"set", "1000", "is_banned", "1"}));
  EXPECT_EQ(Login().body, R"({"error":51})");
}

TEST_F(WebServicesTest, ABonusComesOnceADayOfThePlayersOwn) {
  CreateGuest();
  Login();
  // Holds the id of the last player whose change was told. It starts with 0, so 1000 shows that
  // the gift was announced, and for whom.
  int told = 0;
  const auto telling = world.players.OnChange([&](int id) { told = id; });
  // The gift of the first day is 50 coins, which makes 550 of the 500 at the start. "t" is in the
  // answer only when something was given, so asking again shows none.
  const std::string first = Get("/game/daily_bonus");
  EXPECT_THAT(first,
              AllOf(HasSubstr(R"({"error":0,"d":0,"s":"new","l":[[{"b":0,"t":0,"c":0,"a":50}])"),
                    HasSubstr(R"("t":{"g":[],"a":50,"x":false}})")));
  EXPECT_EQ(told, 1000);
  EXPECT_THAT(Get("/game/daily_bonus"), Not(HasSubstr(R"("t":{)")));
  EXPECT_EQ(world.players.Get(1000).Coins, 550);

  clock.Advance(std::chrono::hours(10));  // 22:00, and 23:00 where the player is
  EXPECT_THAT(Get("/game/daily_bonus"), Not(HasSubstr(R"("t":{)")));
  // It is 23:00 in UTC now and midnight at "+01:00", the time zone that Login has sent. The next
  // day's gift is due, though in UTC it is still the same day.
  clock.Advance(std::chrono::hours(1));
  EXPECT_THAT(Get("/game/daily_bonus"), HasSubstr(R"("t":{"g":[{"i":13,"c":1}],"a":0,"x":false})"));

  // The list has seven days, so after seven gifts it begins again: "t" holds the 50 coins of the
  // first day. "r" comes on top for a player who was away, with 200 coins and two of item 13.
  EXPECT_TRUE(SteerWorld(world, {"set", "1000", "bonus_days", "7", "away", "7"}));
  EXPECT_EQ(Get("/game/daily_bonus"),
            R"({"error":0,"d":7,"s":"new","l":[[{"b":0,"t":0,"c":0,"a":50}],)"
            R"([{"b":1,"t":1,"c":1,"a":0}],[{"b":0,"t":0,"c":0,"a":100}],)"
            R"([{"b":2,"t":0,"c":0,"a":0}],[{"b":0,"t":0,"c":0,"a":150}],)"
            R"([{"b":1,"t":1,"c":2,"a":0}],[{"b":0,"t":0,"c":0,"a":300},)"
            R"({"b":1,"t":1,"c":3,"a":0},{"b":2,"t":0,"c":0,"a":0}]],)"
            R"("t":{"g":[],"a":50,"x":false},"r":{"g":[{"i":13,"c":2}],"a":200,"x":false}})");
}

TEST_F(WebServicesTest, WhatIsAskedAgainAfterALostAnswerIsBookedOnce) {
  CreateGuest();
  Login();
  const auto buy = [&](const char* what) {
    return Ask("POST", "/game/booster/buy-with-coin", what,
               {{"Authorization", "Bearer " + web_token}});
  };
  // Five of booster 13 for 135 coins. The player begins with 500 coins and three of them, so the
  // two purchases that count leave 500 - 270 = 230 coins and 3 + 5 + 5 = 13 boosters.
  constexpr auto Lightnings = R"({"error":0,"p":0,"b":13,"a":5})";
  // The purchase is still carried out, and only its answer is lost, which shows as the status 0.
  services.Steer({"cut", "/game/booster/buy-with-coin", "after"});
  EXPECT_EQ(buy(Lightnings).status, 0);
  EXPECT_EQ(buy(R"({"b":13,"a":2})").body, R"({"error":1})") << "that answer was for another pack";
  const std::string other = world.tokens.Give(TokenKind::Web, 101, world.Now());
  // The same path and body with another player's token. It has to be a purchase of its own, so
  // this player pays the 135 coins too.
  Ask("POST", "/game/booster/buy-with-coin", Lightnings, {{"Authorization", "Bearer " + other}});
  EXPECT_EQ(world.players.Get(101).Coins, 1500 - 135) << "that answer was somebody else's";
  // This repeat gets the answer that was lost and costs nothing more, so 365 coins are left. That
  // uses it up: the same request once more is a new purchase.
  EXPECT_EQ(buy(Lightnings).body, R"({"error":0})");
  EXPECT_EQ(world.players.Get(1000).Coins, 500 - 135);
  EXPECT_EQ(buy(Lightnings).body, R"({"error":0})");
  EXPECT_EQ(world.players.Get(1000).Coins, 500 - 2 * 135);
  EXPECT_EQ(world.players.Boosters(1000).at(0).Amount, 13);

  // Amounts and boosters that aren't offered, and a negative amount. Each gets the same error in a
  // normal answer, not an HTTP error.
  for (const char* refused : {R"({"b":13,"a":2})", R"({"b":2,"a":1})", R"({"b":4,"a":1})",
                              R"({"b":14,"a":1})", R"({"b":13,"a":-5})"}) {
    EXPECT_EQ(buy(refused).body, R"({"error":1})") << refused;
  }
  // Just enough for one piece, so a price that equals what is left has to pass.
  SteerWorld(world, {"set", "1000", "coins", "30"});
  int told = 0;
  const auto telling = world.players.OnChange([&](int id) { told = id; });
  EXPECT_EQ(buy(R"({"b":13,"a":1})").body, R"({"error":0})") << "for the last coins";
  EXPECT_EQ(told, 1000);
  EXPECT_EQ(buy("{").status, 400);
  // A body that can't be read gave 400 above. With a false token even a good body gives 401.
  web_token = "s3cret";
  EXPECT_EQ(buy(Lightnings).status, 401);
}

TEST_F(WebServicesTest, TheShopDeliversWhatTheStoreHasSold) {
  CreateGuest();
  // Reads identity when it is called, so switching it below changes who is buying.
  const auto store = [&](const char* path, const std::string& body) {
    return Ask("POST", std::string("/iap/v3/transactions") + path, body,
               {{"Authorization", identity}});
  };
  const std::string catalog = Ask("GET", "/catalog/5000001/GOOGLE_PLAY.json", "").body;
  EXPECT_THAT(catalog, HasSubstr(R"("generatedTimestamp":1764547200,"catalog":[{"product_code":)"
                                 R"("coins_1","product_id":"glintara.coins1","type":"consumable",)"
                                 R"("name":"Handful of Coins","usd_amount":0.99,"game_sku_id":1,)"
                                 R"("priority":1,"tags":["live","coin","ep0","ep1","ep2"],)"
                                 R"("adjustments":{"Coins":500}},)"));

  const auto sell = [&](const std::string& product, const std::string& token, bool is_genuine,
                        const char* path = "") {
    // Each receipt has the same order id, so purchases are told apart by their purchase token
    // alone.
    const std::string receipt = R"({"orderId":"GPA.0001","productId":"glintara.)" + product +
                                R"(","purchaseToken":")" + token + "\"}";
    JsonObject purchase{{"product_id", "glintara." + product},
                        {"transaction_identifier", "GPA.0001"},
                        {"receipt_data", receipt},
                        {"request_id", "2f6d"}};
    // A receipt that isn't genuine is well formed and signed as well, but with a new key that
    // isn't the store's.
    purchase["receipt_signature"] =
        Signatures::Sign(receipt, is_genuine ? world.keys.StoreKey() : Signatures::NewPrivateKey());
    return store(path, Serialize(purchase));
  };
  // The attributes are kept under this request id and come back as text with the purchase that
  // names it. Their number is above 2^53, so reading it as a double would change its last digits.
  EXPECT_EQ(store("/initialize",
                  R"({"request_id":"2f6d","custom_attributes":{"a":{"b":4892537662304240543}}})")
                .body,
            R"({"screen_result":{"success":true},"auth_result":{"success":true},"vendors":[]})");
  constexpr auto Delivered =
      R"({"product":{"product_code":"coins_1","product_id":"glintara.coins1","type":"consumable",)"
      R"("name":"Handful of Coins","usd_amount":0.99,"game_sku_id":1,"adjustments":{"Coins":500}},)"
      R"("transaction":{"transaction_identifier":"GPA.0001","occurred_at":"2026-12-23T12:00:00Z",)"
      R"("customAttributes":"{\"a\":{\"b\":4892537662304240543}}",)"
      R"("payer":"u-8ccc75db94a39f562718aa2f5202d59c0c716945"}})";
  // The second claim gets the same answer but no more coins: 500 + 500 = 1000.
  EXPECT_EQ(sell("coins1", "s3cret", true).body, Delivered);
  EXPECT_EQ(sell("coins1", "s3cret", true).body, Delivered);
  EXPECT_EQ(world.players.Get(1000).Coins, 1000);
  // A false signature and an unknown product both give 428 and deliver nothing. They don't use up
  // the token "other" either, as the next purchase succeeds with it and adds 1500 coins to the
  // 1000.
  EXPECT_EQ(sell("coins5", "other", false).status, 428);
  EXPECT_EQ(sell("nothing", "other", true).status, 428);
  EXPECT_EQ(sell("lagoon", "other", true).status, 200);
  EXPECT_EQ(world.players.Get(1000).Coins, 2500);
  EXPECT_EQ(world.players.Get(1000).StreakUntil, world.Now() + 1800);
  EXPECT_EQ(world.players.Boosters(1000).at(0).Amount, 3 + 5);
  // The 1800 seconds of a second pack are added to the end of the first. The clock hasn't moved,
  // so that is 3600 from now.
  sell("lagoon", "third", true);
  EXPECT_EQ(world.players.Get(1000).StreakUntil, world.Now() + 3600);

  const std::string buyer = identity;
  // User 1001 is asking from here on, while the payer in the expected text stays the first guest.
  CreateGuest();
  std::string elsewhere = Delivered;
  // The first "transaction" is the name of the member, so just that is replaced, and
  // "transaction_identifier" behind it stays.
  elsewhere.replace(elsewhere.find("transaction"), 11, "elsewhere");
  // This token was delivered to the first guest, so the second one is told that it went elsewhere
  // and gets nothing.
  EXPECT_EQ(sell("coins1", "s3cret", true).body, elsewhere);
  const int before = world.players.Get(1000).Coins;
  // Ends with the payer id from Delivered, so these coins go to user 1000 although user 1001 asks.
  // The asker keeps the 500 from the start.
  constexpr auto ForFirst = "/for/u-8ccc75db94a39f562718aa2f5202d59c0c716945";
  EXPECT_EQ(sell("coins1", "fourth", true, ForFirst).body, elsewhere);
  EXPECT_EQ(world.players.Get(1000).Coins, before + 500);
  EXPECT_EQ(world.players.Get(1001).Coins, 500);
  sell("coins1", "fifth", true, "/for/u-1");
  EXPECT_EQ(world.players.Get(1001).Coins, 1000) << "nobody else may have paid it";
  // The half hour waits for the buyer and starts at the login two hours later. Added to the old
  // end it would be over by then, as 3600 + 1800 is less than 7200. If the second login added it
  // again, 3600 seconds would be left.
  sell("lagoon", "sixth", true, ForFirst);
  clock.Advance(std::chrono::hours(2));
  identity = buyer;
  Login();
  Login();
  EXPECT_EQ(world.players.Get(1000).StreakUntil, world.Now() + 1800) << "the buyer was away";
}

TEST_F(WebServicesTest, NobodyWaitsWhileTheStoresKeyIsCheckedAgainOrForStrangers) {
  const auto claim = [&] {
    return Ask("POST", "/iap/v3/transactions", "{}", {{"Authorization", identity}}).status;
  };
  const auto keys = [&] { return world.database.Get<int>("SELECT count(*) FROM key"); };
  // Somebody without a valid identity is turned away before the key is needed, so no key is made.
  EXPECT_EQ(claim(), 403);
  EXPECT_EQ(keys(), 0) << "it is made when it is first needed";
  CreateGuest();
  EXPECT_EQ(claim(), 428);
  EXPECT_EQ(keys(), 1);
  // If the key were looked up for each claim, a new one would have to be made now and would be
  // counted below. The count stays at 0, so the key is kept in memory.
  world.database.Run("DELETE FROM key");
  EXPECT_EQ(claim(), 428);
  EXPECT_EQ(keys(), 0);
}

TEST_F(WebServicesTest, WhatWasBoughtOnTheWebIsKeptWhileItIsNoLongerSold) {
  CreateGuest();
  world.database.Run(
      "INSERT INTO web_purchase VALUES ('web.1', 1000, 'glintara.gone', 'first', '', 0)");
  const Headers player{{"Authorization", identity}};
  // The shop has no such product, so nothing can be delivered. The purchase has to stay in the
  // list rather than be used up by the attempt.
  EXPECT_EQ(Ask("POST", "/iap/v3/transactions/unconsumed/web.1/consume", "{}", player).status, 422);
  EXPECT_THAT(Ask("GET", "/iap/v3/transactions/unconsumed", "", player).body, HasSubstr("web.1"));
}

TEST_F(WebServicesTest, WhatWasBoughtOnTheWebIsDeliveredOnce) {
  CreateGuest();
  world.database.Run(
      "INSERT INTO web_purchase VALUES ('web.1', 1000, 'glintara.coins1', 'first', '', 0)");
  // The same request twice: the first delivers 500 coins, and the second is refused. The coins are
  // checked after both, so a double delivery would show as 1500.
  for (const int status : {200, 422}) {
    EXPECT_EQ(Ask("POST", "/iap/v3/transactions/unconsumed/web.1/consume", "{}",
                  {{"Authorization", identity}})
                  .status,
              status);
  }
  EXPECT_EQ(world.players.Get(1000).Coins, 1000);
}

TEST_F(WebServicesTest, ALeagueEndsWithAChest) {
  CreateGuest();
  Login();
  // 71 is for a player without a league, and 72 for one who has a league while no period has been
  // written yet.
  EXPECT_EQ(Get("/game/league/rankings"), R"({"error":71})");
  SteerWorld(world, {"set", "1000", "league", "1"});
  EXPECT_EQ(Get("/game/league/rankings"), R"({"error":72})");

  world.database.Write("league_period", LeaguePeriod{7, 0, world.Now()});
  const auto place = [&](int user, const char* name, int batteries) {
    world.database.Write("league_place", LeaguePlace{7, 1, user, name, batteries});
  };
  // Written out of order, so the ranks have to come from the batteries: 510, 420, 380.
  place(1000, "Guest1000", 510);
  place(-11, "Pim", 380);
  place(103, "Noah Birch", 420);
  EXPECT_EQ(Get("/game/league/rankings"),
            R"({"error":0,"l":[{"i":1000,"r":1,"n":"Guest1000","s":510},)"
            R"({"i":103,"r":2,"n":"Noah Birch","s":420},{"i":-11,"r":3,"n":"Pim","s":380}],)"
            R"("p":3,"d":0})");
  EXPECT_THAT(
      Get("/game/league/reward-definition"),
      HasSubstr(R"({"error":0,"l":[{"r":1,"c":4,"b":[{"b":0,"t":0,"c":0,"a":500},)"
                R"({"b":1,"t":1,"c":2,"a":0}]},)"
                R"({"r":2,"c":3,"b":[{"b":0,"t":0,"c":0,"a":300},{"b":1,"t":0,"c":1,"a":0}]},)"
                R"({"r":3,"c":2,"b":[{"b":0,"t":0,"c":0,"a":150}]},)"));
  EXPECT_THAT(Get("/game/league/reward-definition"), HasSubstr(R"({"r":10,"c":1,)"));
  // Period 7 is the newest and still runs, so its chest can't be claimed although the player
  // leads.
  EXPECT_EQ(Get("/game/league/claim"), R"({"error":73})");

  // The player comes back after two more weeks.
  for (const int period : {8, 9}) {
    // Period 9 is the newest after this, so 7 and 8 are over and both wait to be claimed.
    world.database.Write("league_period", LeaguePeriod{period, 0, world.Now()});
    world.database.Write("league_place", LeaguePlace{period, 2, 1000, "Guest1000", 40});
  }
  // Ida has 50 batteries and the player 40, which makes the player second in period 8.
  world.database.Write("league_place", LeaguePlace{8, 2, -12, "Ida", 50});
  SteerWorld(world, {"set", "1000", "league", "3"});
  // Both chests come as one award. First place in period 7 gives 500 coins and two of item 13,
  // second place in period 8 gives 300 coins and one of item 3. The list, the "i" and the chest 3
  // are those of period 8, the later one.
  EXPECT_EQ(Get("/game/league/claim"),
            R"({"error":0,"r":[{"g":[{"i":13,"c":2},{"i":3,"c":1}],"a":800,"x":false,"c":3}],)"
            R"("l":[{"i":-12,"r":1,"n":"Ida","s":50},{"i":1000,"r":2,"n":"Guest1000","s":40}],)"
            R"("o":2,"n":3,"p":3,"d":5,"i":8,"g":2})");
  EXPECT_EQ(Get("/game/league/claim"), R"({"error":73})");
  // 500 from the start and 800 from the chests, so the second claim has added nothing.
  EXPECT_EQ(world.players.Get(1000).Coins, 1300);
}

TEST_F(WebServicesTest, APlayerMayHaveMoreCoinsThan32BitsHold) {
  CreateGuest();
  Player player = world.players.Get(1000);
  // More than 2,147,483,647, the most that a signed number of 32 bits holds. The 500 coins from
  // the start have to be added without overflow.
  world.players.Give(player, {.CoinAward = 3'000'000'000}, world.Now());
  EXPECT_EQ(world.players.Get(1000).Coins, 3'000'000'500);
}

TEST_F(WebServicesTest, FeedbackComesWithItsFiles) {
  CreateGuest();
  Login();
  const auto send = [&](const char* email) {
    return Ask(
        "POST", "/game/feedback",
        std::string(R"({"email":")") + email + R"(","message":"Lovely","ss_available":true})",
        {{"Authorization", "Bearer " + web_token}});
  };
  EXPECT_EQ(send("nobody").status, 400);
  const std::string answer = send("robin@example.org").body;
  // The answer has complete addresses, and Ask wants just the path. The uploads go without any
  // header, so the secret in the path is all that allows them.
  const std::string log = Find("log_upload_url", answer).substr(world.web_address.size());
  const std::string picture = Find("ss_upload_url", answer).substr(world.web_address.size());
  EXPECT_EQ(Ask("PUT", log, "a log").status, 200);
  EXPECT_EQ(Ask("PUT", picture, "a picture").status, 200);
  EXPECT_EQ(world.database.Get<std::string>("SELECT log || ', ' || picture FROM feedback"),
            "a log, a picture");
  // An unknown secret is refused, and an hour later the real one is too, so an address can't be
  // used for long.
  EXPECT_EQ(Ask("PUT", "/uploads/s3cret/log", "x").status, 403);
  clock.Advance(std::chrono::hours(1));
  EXPECT_EQ(Ask("PUT", log, "x").status, 403);
}

TEST_F(WebServicesTest, NobodyCanFillTheDiskOrTheMemory) {
  CreateGuest();
  const auto count = [&](const char* table) {
    return *world.database.Get<int>(std::string("SELECT count(*) FROM ") + table);
  };
  // Six reports with a log of 8 MB each. All are taken, but only four are left in the end, so old
  // ones must make room for new ones.
  for (int i = 0; i < 6; ++i) {
    const std::string answer =
        Ask("POST", "/game/feedback/anonymous", R"({"email":"robin@example.org"})").body;
    const std::string log = Find("log_upload_url", answer).substr(world.web_address.size());
    EXPECT_EQ(Ask("PUT", log, std::string(8'000'000, 'x')).status, 200) << "the newest is taken";
  }
  EXPECT_EQ(count("feedback"), 4);
  // The ids count from 0, so 1099 is the last of the 1100. It is among the 1000 that are kept, so
  // the limit doesn't turn new requests away.
  for (int i = 0; i < 1100; ++i) {
    Ask("POST", "/iap/v3/transactions/initialize",
        R"({"request_id":")" + std::to_string(i) + R"("})", {{"Authorization", identity}});
  }
  EXPECT_EQ(count("purchase_request"), 1000);
  EXPECT_EQ(count("purchase_request WHERE request_id = '1099'"), 1);

  std::string receipts = R"({"receipt_pairs":[{})";
  // Makes 31 receipts with the one that is already in the text, which is too many for one request
  // although the body is small.
  for (int i = 0; i < 30; ++i) receipts += ",{}";
  EXPECT_EQ(Ask("POST", "/iap/v3/reclaim", receipts + "]}", {{"Authorization", identity}}).status,
            413);
  // One byte more than LongestName allows, so FindPerson knows nobody by this token.
  const std::string name = "local-token-" + std::string(101, 'x');
  EXPECT_EQ(Ask("POST", "/qis/v2/app/5000001/account/create",
                R"({"login":{"type":"FB","secret":")" + name + "\"}}")
                .status,
            401);
  // Above the 256 * 1024 = 262144 bytes that such a path may have, so CarryOut refuses it by its
  // size before anything tries to read it.
  EXPECT_EQ(Ask("POST", "/game/login", std::string(300'000, ' ')).status, 413);
}

TEST_F(WebServicesTest, NobodyHearsOfWhatIsNotBooked) {
  int told = 0;
  const Engine::Handle listening = world.players.OnChange([&](int) { ++told; });
  const auto change = [&](bool fails) {
    world.database.Book([&] {
      // The news is held back until the booking is done: nobody has heard at the end of the block,
      // and one has when Book returns. If the block throws, the news is dropped and the exception
      // goes on to the caller.
      world.players.TellOfChange(101);
      if (fails) throw std::runtime_error("The disk is full");
      EXPECT_EQ(told, 0);
    });
  };
  EXPECT_THROW(change(true), std::runtime_error);
  EXPECT_EQ(told, 0);
  change(false);
  EXPECT_EQ(told, 1);
}

TEST_F(WebServicesTest, AClockThatWasAheadTakesNothingAway) {
  CreateGuest();
  // Identity tokens last 30 days and the clock jumps by a year, so each start gets one that was
  // issued at its own time.
  const auto start = [&](Engine::UtcTime time) {
    clock.SetUtcNow(time);
    identity = "token " + world.tokens.GiveIdentity(1000, world.Now()).Token;
    return Login().body + Get("/game/daily_bonus");
  };
  // The clock is a year ahead while the player takes a gift, and the streak is then set to end a
  // minute after that time.
  start(Start + std::chrono::days(365));
  SteerWorld(world, {"set", "1000", "streak_until", std::to_string(world.Now() + 60)});
  // Back at the right time, the last gift and the end of the streak lie a year ahead. The gift
  // mustn't block today's, the days since the install must be 0 and not negative, and the streak
  // is over instead of lasting a year.
  EXPECT_THAT(start(Start),
              AllOf(HasSubstr(R"("user_days_since_install":0,)"), HasSubstr(R"("t":{)")));
  EXPECT_LT(world.players.Get(1000).StreakUntil, world.Now());
  EXPECT_THAT(start(Start), Not(HasSubstr(R"("t":{)"))) << "one gift a day";
}

TEST_F(WebServicesTest, ThePinIsForThePlayerAlone) {
  CreateGuest();
  const auto ask = [&](const char* player) {
    return Ask("POST", std::string("/compliance/v1/apps/5000001/players/") + player + "/pin",
               R"({"send_current_if_exists":true})", {{"authorization", identity}})
        .body;
  };
  const std::string answer = ask("3001000");
  EXPECT_TRUE(re2::RE2::FullMatch(answer, R"re(\{"status_code":0,"data":\{"pin":"\d{6}"\}\})re"))
      << answer;
  // The body asks for the pin that exists already, so the second answer has to be the same as the
  // first.
  EXPECT_EQ(ask("3001000"), answer);
  // The identity is valid, but it isn't that of the player in the address, so no pin is given.
  EXPECT_EQ(ask("3000101"), R"({"status_code":1,"error_data":{"message":"Unknown player"}})");
}

TEST_F(WebServicesTest, WhatCannotBeReadIsRefused) {
  const auto answer = Ask("POST", "/qis/v2/app/5000001/account/create", "{");
  EXPECT_EQ(answer.status, 400);
  EXPECT_THAT(answer.body, HasSubstr("qis.request.malformed"));
  CreateGuest();
  Login();
  // Most paths give 400 for a body that is cut off, so only the others name their status.
  struct Case {
    const char* method;
    std::string path;
    int status = 400;
  };
  for (const auto& [method, path, status] : {
           Case{"POST", "/qis/v2/app/5000001/account/recover"},
           Case{"POST", "/qis/v2/app/5000001/account/recover_with_credentials"},
           Case{"POST", "/qis/v2/app/5000001/token/refresh/v2"},
           Case{"PUT", "/qis/v2/app/5000001/account/game_account/exists"},
           Case{"PUT", "/qis/v2/app/5000001/account/attach"},
           Case{"PUT", "/qis/v2/app/5000001/account/info"},
           Case{"POST", "/game/login"},
           Case{"POST", "/game/booster/buy-with-coin"},
           Case{"POST", "/game/friends"},
           Case{"POST", "/game/feedback"},
           Case{"POST", "/iap/v3/transactions"},
           Case{"POST", "/iap/v3/transactions/initialize"},
           Case{"POST", "/iap/v3/purchases"},
           Case{"POST", "/track/events"},
           // These find nothing in it.
           Case{"POST", "/iap/v3/failed_transactions", 200},
           Case{"POST", "/iap/v3/reclaim", 200},
           Case{"POST", "/iap/v3/subscriptions/google_play/reclaim", 404},
           Case{"POST", "/iap/v3/products", 200},
           Case{"POST", "/iap/v3/getCountryOfPurchase", 200},
           Case{"POST", "/iap/v3/cards", 200},
           Case{"POST", "/optimize/v3/assignments", 200},
       }) {
    // Each path gets the kind of token that it wants. Otherwise it could refuse the request
    // because of who asks, and the body would never matter.
    const std::string token = path.starts_with("/game/") ? "Bearer " + web_token : identity;
    EXPECT_EQ(Ask(method, path, "{", {{"authorization", token}, {"GL-Client-Version", "1"}}).status,
              status)
        << path;
  }
}

TEST_F(WebServicesTest, SecretsCanBePartsOfAnAddress) {
  // In the usual base64 alphabet about one secret in four would have no "+" or "/" by chance, so a
  // single one would prove little. Twenty in a row almost surely would show them.
  for (int i = 0; i < 20; ++i) {
    EXPECT_THAT(NewSecret(), testing::MatchesRegex("[-_0-9A-Za-z]{43}"));
  }
}

TEST_F(WebServicesTest, TelemetryTakesEachEventOnce) {
  CreateGuest();
  // The batch is "u" each time, so here events differ by their index alone.
  const auto tell = [&](const std::string& records) {
    return Ask("POST", "/track/events",
               R"({"batches":[{"batchUuid":"u","records":[)" + records + "]}]}",
               {{"Authorization", identity}})
        .body;
  };
  const std::string event = R"({"kingdom":"a","qtrackEvent":"count.b.1.0.0","index":0})";
  // The repeat is accepted with the same answer as the first, but batch "u" with index 0 counts
  // once in Events.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(tell(event), R"({"batches":1,"batchResults":[]})");
  ASSERT_EQ(services.Events().size(), 1U);
  EXPECT_EQ(services.Events()[0].GetString("kingdom"), "a");
  // An event without a name is refused by its index, while its batch still has the code 200. Its
  // upload is kept like the others, so Events has to leave it out on its own.
  EXPECT_EQ(tell(R"({"index":1})"),
            R"({"batches":1,"batchResults":[{"batchUuid":"u","httpCode":200,"records":[{"index":1,)"
            R"("httpCode":400,"errorCode":1,"errorMsg":"The event has no name."}]}]})");
  EXPECT_EQ(services.Events().size(), 1U);
}

TEST_F(WebServicesTest, TelemetryIsCountedAndKeptForTests) {
  CreateGuest();
  // Header and body are packed as a client would send them, and the batch has no "batchUuid",
  // which is still read.
  EXPECT_EQ(Ask("POST", "/track/events",
                Qorvel::Qdk::Services::Common::Gzip(R"({"batches":[{"records":[]}]})"),
                {{"Authorization", identity}, {"Content-Encoding", "gzip"}})
                .body,
            R"({"batches":1,"batchResults":[]})");
  // What is kept is the unpacked text, because CarryOut remembers a request only after unpacking
  // it.
  EXPECT_THAT(services.Requests("/track/events"),
              testing::ElementsAre(R"({"batches":[{"records":[]}]})"));
}

}  // namespace
}  // namespace Glintara::Servers
