/*
 * Writes old stores with plain SQLite, opens them through Database or Backend, and checks that the
 * upgrade keeps what was in them. FirstStore is the state at version 0, StoreSteps holds the SQL
 * that leads from each version to the next, and user_version tells how many steps a file has
 * behind it. The tests with a parameter begin at every version that still has a step to go; the
 * others always begin with a file they set up through Change.
 */
#include "backend/world/store_steps.h"

#include <csignal>
#include <gmock/gmock.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include "backend/servers/backend.h"
#include "core/json/json.h"
#include "core/values/crypto_util.h"
#include "core/values/signatures.h"
#include "engine/storage/temporary_folder.h"

namespace Glintara::Servers {
namespace {

using Qorvel::Core::JsonUtil::JsonObject;
using Qorvel::Core::JsonUtil::Json::Serialize;
using testing::HasSubstr;

/// As the first version left it. Robin plays in a league, has a friend, and has bought coins for
/// the token "s3cret", and then a subscription.
constexpr const char* FirstStore = R"(
CREATE TABLE player (user_uid INTEGER PRIMARY KEY, name TEXT NOT NULL, social_id TEXT UNIQUE,
  coins INTEGER NOT NULL CHECK (coins >= 0), trophies INTEGER NOT NULL, episode INTEGER NOT NULL,
  games INTEGER NOT NULL, streak INTEGER NOT NULL, streak_until INTEGER NOT NULL,
  league INTEGER NOT NULL, multiplier_index INTEGER NOT NULL, installed_at INTEGER NOT NULL,
  first_login_at INTEGER, utc_offset_minutes INTEGER NOT NULL, terms INTEGER NOT NULL,
  is_banned INTEGER NOT NULL, is_attach_rewarded INTEGER NOT NULL, bonus_days INTEGER NOT NULL,
  last_bonus_day INTEGER, push_id TEXT);
INSERT INTO player VALUES
  (101, 'Mira', 'mira', 1500, 45, 0, 12, 2, 0, 0, 0, 0, 0, 0, 1, 0, 1, 0, NULL, NULL),
  (1000, 'Guest1000', '1', 5250, 500, 2, 25, 2, 0, 1, 3, 0, 0, 60, 1, 0, 1, 2, 20454, NULL);
CREATE TABLE stock (user_uid INTEGER, booster INTEGER, amount INTEGER NOT NULL CHECK (amount >= 0),
  PRIMARY KEY (user_uid, booster));
INSERT INTO stock VALUES (1000, 13, 8);
CREATE TABLE install (id INTEGER PRIMARY KEY, user_uid INTEGER NOT NULL, secret_hash BLOB NOT NULL);
CREATE TABLE token (hash BLOB PRIMARY KEY, kind TEXT NOT NULL, user_uid INTEGER NOT NULL,
  issued_at INTEGER NOT NULL, expires_at INTEGER);
CREATE TABLE purchase_request (request_id TEXT PRIMARY KEY, user_uid INTEGER NOT NULL,
  attributes TEXT NOT NULL);
CREATE TABLE purchase (purchase_token_hash BLOB PRIMARY KEY, user_uid INTEGER NOT NULL,
  answer TEXT NOT NULL);
INSERT INTO purchase VALUES
  (X'1ec1c26b50d5d3c58d9583181af8076655fe00756bf7285940ba3670f99fcba0', 1000,
   '{"product":{"product_code":"coins_1","product_id":"glintara.coins1","type":"consumable","name":"Handful of Coins","usd_amount":0.99,"game_sku_id":1,"adjustments":{"Coins":500}},"transaction":{"transaction_identifier":"GPA.1","occurred_at":"2025-12-31T12:00:00Z","customAttributes":"{\"a\":{\"b\":\"\\u00e4\\\"\"}}"}}'),
  (X'00', 1000, '{"product":{"product_id":"glintara.club","type":"subscription"},"transaction":{"transaction_identifier":"GPA.2","occurred_at":"2025-12-31T12:00:01Z"}}');
CREATE TABLE league_period (id INTEGER PRIMARY KEY, opens_at INTEGER NOT NULL,
  ends_at INTEGER NOT NULL);
INSERT INTO league_period VALUES (4, 1767052800, 1767657600);
CREATE TABLE league_place (period INTEGER, league INTEGER, user_id INTEGER, name TEXT NOT NULL,
  batteries INTEGER NOT NULL, is_claimed INTEGER NOT NULL, PRIMARY KEY (period, league, user_id));
INSERT INTO league_place VALUES (4, 1, 1000, 'Guest1000', 300, 0), (4, 1, -1, 'Alba', 20, 0);
CREATE TABLE feedback (id INTEGER PRIMARY KEY, upload_hash BLOB, upload_until INTEGER,
  report TEXT NOT NULL, log BLOB, picture BLOB);
CREATE TABLE key (name TEXT PRIMARY KEY, pem TEXT NOT NULL);
INSERT INTO key VALUES ('certificate', 'old'), ('certificate-key', 'old'), ('secret', 's3cret');
)";

/// The first store after so many steps, as a later version would have left it.
class StoreStepsTest : public testing::TestWithParam<int> {
 protected:
  // With the parameter 2, steps 0 and 1 are run on top of FirstStore and user_version becomes 2,
  // so opening the file has to go on with step 2. Works only in a TEST_P, since a TEST_F has no
  // parameter.
  void MakeOldStore() const {
    std::string sql = FirstStore;
    for (int step = 0; step < GetParam(); ++step) (sql += StoreSteps[step]) += ';';
    Change(sql + "PRAGMA user_version = " + std::to_string(GetParam()));
  }

  // Goes around Database on purpose of the setup: opening the file through it would already run
  // the steps. A missing file is created, and SQL that SQLite refuses fails the test.
  void Change(const std::string& sql) const {
    sqlite3* store = nullptr;
    sqlite3_open(file.c_str(), &store);
    EXPECT_EQ(sqlite3_exec(store, sql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK)
        << sqlite3_errmsg(store);
    sqlite3_close(store);
  }

  // Has to stay above `file`, whose path is made from it.
  const Engine::TemporaryFolder folder;
  const std::filesystem::path file = folder.Path() / "backend.sqlite";
  Engine::SteppedClock clock;
  Engine::Random random{1};
};

TEST_P(StoreStepsTest, APlayerFindsEverythingInPlace) {
  MakeOldStore();
  // The upgrade happens here, so the old store must be complete and closed by now.
  Backend backend(clock, random, {.Store = file});
  World& world = backend.Shared();
  // Both tokens are made once, when the lambda is created, and kept in it. Paths under /game are
  // asked with the web token as "Bearer", all others with the identity as "token".
  const auto ask = [&, identity = world.tokens.GiveIdentity(1000, world.Now()).Token,
                    web = world.tokens.Give(TokenKind::Web, 1000, world.Now())](
                       const char* method, const std::string& path, std::string body = "") {
    const bool is_game = path.starts_with("/game");
    return backend
        .Answer({.method = method,
                 .url = path,
                 .headers = {{"Authorization", is_game ? "Bearer " + web : "token " + identity}},
                 .body = std::move(body)})
        .body;
  };
  const Player robin = world.players.Get(1000);
  EXPECT_EQ(robin.Coins, 5250);
  EXPECT_EQ(robin.MultiplierIndex, 3);
  EXPECT_EQ(robin.LastBonusDay, 20454);
  EXPECT_EQ(world.players.Boosters(1000).at(0).Amount, 8);
  EXPECT_THAT(ask("POST", "/game/friends", R"({"t":"local-token"})"), HasSubstr("Mira"));
  // Robin's 300 batteries stand against Alba's 20, hence rank 1.
  EXPECT_THAT(ask("GET", "/game/league/rankings"),
              HasSubstr(R"({"i":1000,"r":1,"n":"Guest1000","s":300})"));

  // The later purchase comes first, here by one second. FirstStore has the product and the time
  // only inside the JSON of `answer`.
  EXPECT_EQ(ask("GET", "/iap/v3/transactions?per_page=10&page=1"),
            R"({"transaction_history":[{"transaction_identifier":"GPA.2",)"
            R"("occurred_at":"2025-12-31T12:00:01Z","product_id":"glintara.club","os":"Android"},)"
            R"({"transaction_identifier":"GPA.1","occurred_at":"2025-12-31T12:00:00Z",)"
            R"("product_id":"glintara.coins1","os":"Android"}]})");
  // Seven days to the second after the purchase at 2025-12-31T12:00:01Z. The old row itself holds
  // no expiry.
  EXPECT_THAT(ask("GET", "/iap/v3/subscriptions/getUserSubscriptions?active=True"),
              HasSubstr(R"("expires_at":"2026-01-07T12:00:01Z")"));
  // Carries the token of the coins that Robin has already bought, signed with this store's own
  // key, so it is a genuine receipt sent a second time.
  const std::string receipt = R"({"productId":"glintara.coins1","purchaseToken":"s3cret"})";
  const std::string signature =
      Qorvel::Core::Util::Signatures::Sign(receipt, world.keys.StoreKey());
  EXPECT_THAT(ask("POST", "/iap/v3/transactions",
                  Serialize(JsonObject{{"product_id", "glintara.coins1"},
                                       {"receipt_data", receipt},
                                       {"receipt_signature", signature}})),
              HasSubstr(R"("transaction":{"transaction_identifier":"GPA.1",)"
                        R"("occurred_at":"2025-12-31T12:00:00Z",)"
                        R"("customAttributes":"{\"a\":{\"b\":\"\\u00e4\\\"\"}}")"));
  // Booking the 500 coins of this product once more would make it 5750.
  EXPECT_EQ(world.players.Get(1000).Coins, 5250) << "the same purchase again";
  EXPECT_NE(world.keys.Certificate(world.UtcNow()).certificate, "old");
}

// Each round kills an upgrade 0 to 2.7 ms after the fork, then opens the same file again, which
// must finish the work from wherever it stopped.
TEST_P(StoreStepsTest, AKilledFirstStartLosesNothing) {
  for (int i = 0; i < 10; ++i) {
    // FirstStore creates its tables without IF NOT EXISTS, so it needs a fresh file. In the first
    // round there is none to remove, which is no error.
    std::filesystem::remove(file);
    MakeOldStore();
    const pid_t starting = fork();
    if (starting == 0) {
      // The braces matter: `Database(file);` would declare a variable named file instead of
      // opening the store. The _exit after it keeps the child from running on into the rest of the
      // test.
      Database{file};
      _exit(0);
    }
    usleep(static_cast<useconds_t>(i * 300));
    kill(starting, SIGKILL);
    waitpid(starting, nullptr, 0);
    Database next(file);
    EXPECT_FALSE(next.BeginsAnew());
    // FirstStore's purchase table has no product_id, so this column comes from a step. Both rows
    // must have it filled: one left empty or NULL is not counted.
    EXPECT_EQ(next.Get<int>("SELECT count(*) FROM purchase WHERE product_id <> ''"), 2);
  }
}

// Range leaves out its end: three steps would give 0, 1 and 2, each with something left to
// upgrade. A new step is covered without a change here.
INSTANTIATE_TEST_SUITE_P(EachVersion, StoreStepsTest,
                         testing::Range(0, static_cast<int>(StoreSteps.size())));

TEST_F(StoreStepsTest, ADamagedPurchaseIsAllThatIsLost) {
  // The first damage leaves valid JSON that lacks a product_id; the second cuts off the opening
  // brace, so the text is no JSON at all. Either is done to the subscription only, and must not
  // stop the store from opening.
  for (const char* damage : {"replace(answer, 'product_id', 'product_ie')", "substr(answer, 2)"}) {
    std::filesystem::remove(file);
    Change(FirstStore);
    Change(std::string("UPDATE purchase SET answer = ") + damage +
           " WHERE purchase_token_hash = X'00'");
    Database next(file);
    EXPECT_FALSE(next.BeginsAnew());
    EXPECT_EQ(next.Get<std::string>("SELECT product_id FROM purchase"), "glintara.coins1");
  }
}

TEST_F(StoreStepsTest, ANewerStoreIsLeftAsItIs) {
  Change("PRAGMA user_version = 1000");
  EXPECT_THROW(Database{file}, std::runtime_error);
  // This is the check that nothing was written: CREATE TABLE would fail, and Change with it, if
  // the refused opening had already made a player table.
  Change("CREATE TABLE player (is_untouched)");
}

}  // namespace
}  // namespace Glintara::Servers
