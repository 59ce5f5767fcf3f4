/*
 * Tests the servers as a whole. The tests on BackendTest send the client's own sign-in, its log
 * and single requests to a Backend that listens on real sockets with a store in a temporary
 * folder. The others build what they need themselves, and many open the same store file several
 * times, as restarts would, to see what survives damage, age or a second program that is writing.
 */
#include "backend/servers/backend.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <latch>
#include <thread>

#include "backend/servers/test_player_fixture.h"
#include "backend/settings/client_settings.h"
#include "core/values/signatures.h"
#include "engine/network/http_client.h"
#include "engine/storage/files.h"
#include "engine/storage/temporary_folder.h"
#include "services/accounts/sign_in_fixture.h"
#include "services/log/log_service.h"
#include "testing/wait.h"

namespace Glintara::Servers {
namespace {

namespace Signatures = Qorvel::Core::Util::Signatures;
using Qorvel::Qdk::Services::Identity::AuthenticationMethod;

/// The client's own way of signing in, against the servers and through real sockets.
class BackendTest : public Qorvel::Authentication::SignInFixture {
 protected:
  BackendTest() { backend.Listen(); }

  Engine::Task<Engine::HttpResponse> Answer(const Engine::HttpRequest& request) override {
    Engine::HttpRequest sent = request;
    sent.url.replace(0, client->Settings().QorvelServiceUrl.size() - 1, backend.Url());
    // The call is kept in the fixture, because its response may come after this function has
    // returned.
    return calls.emplace_back(web.Send(std::move(sent))).Response();
  }

  // The order of these members matters: they go in reverse, so the calls and the web client end
  // before the servers, and the folder is removed last.
  const Engine::TemporaryFolder servers_folder;
  Backend backend{main.clock, main.random, {.Store = servers_folder.Path() / "backend.sqlite"}};
  // The certificate doesn't exist yet when this member is built. Listen writes it in the
  // constructor's body, before any test sends a request.
  Engine::HttpClient web{servers_folder.Path() / "certificate.pem"};
  std::vector<Engine::HttpCall> calls;
};

TEST_F(BackendTest, LetsTheRealClientIn) {
  Game game = Start();
  const auto login = [&](Game& started, auto... how) {
    return PlayerOf(Testing::Wait(started.flow.Login(how...), main.loop));
  };
  EXPECT_EQ(login(game), 3001000);
  Game again = Start();
  EXPECT_EQ(login(again), 3001000);
  EXPECT_TRUE(again.flow.Account()->IsAnonymous());

  // Without its preferences the client has forgotten the first account, as a new device would. So
  // the login with Facebook creates the next player, 3001001.
  std::filesystem::remove(folder.Path() / "preferences");
  Game other_device = Start();
  EXPECT_EQ(login(other_device, AuthenticationMethod::Facebook, true), 3001001);
  EXPECT_FALSE(other_device.flow.Account()->IsAnonymous());
}

TEST_F(BackendTest, WhoSwitchesToAnotherAccountComesBackToIt) {
  Game game = Start();
  EXPECT_TRUE(Testing::Wait(game.flow.Login(), main.loop).IsSuccessful());
  // The token already belongs to player 3000101, so it can't be attached to the new guest. The
  // refusal names that player and brings the credentials for a login as them.
  const auto refused =
      Testing::Wait(game.flow.Attach(Qorvel::Qdk::Services::Identity::LoginCredentials{
                        .Type = AuthenticationMethod::Facebook, .Secret = "local-token-mira"}),
                    main.loop);
  const auto conflict = refused.ErrorValue().Conflict.value();
  EXPECT_EQ(conflict.PlayerId->Value(), 3000101);
  EXPECT_TRUE(
      Testing::Wait(game.flow.Login(conflict.LoginCredentials, false), main.loop).IsSuccessful());
  // A fresh start without credentials must lead to the account switched to, and not back to the
  // guest.
  Game next = Start();
  EXPECT_EQ(PlayerOf(Testing::Wait(next.flow.Login(), main.loop)), 3000101);
}

TEST_F(BackendTest, AGameWithTheRemoteLogFindsItHere) {
  Game game = Start();
  namespace Log = Qorvel::Qdk::Services::Log;
  Log::LogService log(client, phone);
  const Log::LogEntry entry{.Level = "error", .Entry = {{"message", "m"}}};
  const Engine::TaskCompletionSource<> held_back;
  // Registered before the first entry is logged, so that its late result can't be missed.
  const auto on_held_back =
      log.OnQueuedLogResultsReceived([&](const auto&) { held_back.SetResult(); });
  // Nobody is signed in yet. The entry is accepted at once, but its real result comes only after
  // the login, through the listener above.
  EXPECT_TRUE(log.Log(entry).Result().IsSuccessful());
  EXPECT_TRUE(Testing::Wait(game.flow.Login(), main.loop).IsSuccessful());
  Testing::Wait(held_back.Task(), main.loop);
  const auto results = Testing::Wait(log.Log({entry, entry}, {}), main.loop).SuccessValue();
  EXPECT_EQ(std::ranges::count_if(results, &Log::LogResult::IsSuccessful), 2);
  EXPECT_TRUE(Testing::Wait(log.LogPerformance({{.Metric = "level"}}), main.loop).IsSuccessful());
  const std::string path = "/log/v1/app/5000001/levels";
  // The entry that has waited for the login may arrive before or after the other one.
  EXPECT_THAT(
      backend.Requests(path),
      testing::UnorderedElementsAre(R"({"data":[{"message":"m","level":"error"}]})", testing::_));
}

TEST_F(BackendTest, WhatIsSentAgainThroughAnotherSocketIsBookedOnce) {
  World& world = backend.Shared();
  const std::string token = world.tokens.Give(TokenKind::Web, 101, world.Now());
  const auto buy = [&] {
    calls.push_back(web.Send({.method = "POST",
                              .url = backend.Url() + "/game/booster/buy-with-coin",
                              .headers = {{"Authorization", "Bearer " + token}},
                              .body = R"({"b":13,"a":1})"}));
    return Testing::Wait(calls.back().Response()).status;
  };
  // The first purchase is carried out, but its answer gets lost, so its status isn't checked. The
  // second sends the same body and must succeed without taking coins again.
  backend.Steer("cut /game/booster/buy-with-coin after");
  buy();
  EXPECT_EQ(buy(), 200);
  EXPECT_EQ(world.players.Get(101).Coins, 1470);
}

TEST_F(BackendTest, NamesItsOwnPort) {
  // This request goes past the sockets, yet the upload address in the answer must name the port
  // that Listen has opened.
  const auto answer = backend.Answer({.method = "POST",
                                      .url = "/game/feedback/anonymous",
                                      .body = R"({"email":"robin@example.org"})"});
  const std::string port = backend.Url().substr(backend.Url().rfind(':'));
  EXPECT_THAT(answer.body, testing::HasSubstr("https://localhost" + port + "/uploads/"));
}

TEST_F(BackendTest, StandsBesideAnotherOneWithAStoreOfItsOwn) {
  const Engine::TemporaryFolder other_folder;
  const auto port_in = [](const Engine::TemporaryFolder& folder) {
    return ClientSettings::Notice::Read(folder.Path()).Port;
  };
  const int port = port_in(servers_folder);
  // Asks for a port that is in use, so the second Backend has to take a free one and write that
  // into its own notice.
  Backend other(main.clock, main.random,
                {.Store = other_folder.Path() / "backend.sqlite", .Port = port});
  other.Listen();
  EXPECT_NE(port_in(other_folder), port);
  const std::string address = "https://localhost:" + std::to_string(port_in(other_folder));
  EXPECT_THAT(ClientSettings::Text(other_folder.Path()), testing::HasSubstr(address + "/\n"));
  Engine::HttpClient others_web(other_folder.Path() / "certificate.pem");
  EXPECT_EQ(Testing::Wait(others_web.Send({.url = address + "/"}).Response()).status, 200);
  // Each store has a certificate of its own. A client that knows only the first one can't connect
  // to the other servers, which shows as status 0.
  EXPECT_EQ(Testing::Wait(web.Send({.url = address + "/"}).Response()).status, 0);
}

TEST(BackendNotice, TellsGamesWhereTheServersAreOrWhyThereAreNone) {
  const Engine::TemporaryFolder folder;
  EXPECT_EQ(ClientSettings::Notice::Read(folder.Path()).Port, 8443);
  ClientSettings::Notice{.Port = 9000, .Trouble = "The disk is full"}.Write(folder.Path());
  EXPECT_EQ(ClientSettings::Notice::Read(folder.Path()).Port, 9000);
  EXPECT_EQ(ClientSettings::Notice::Read(folder.Path()).Trouble, "The disk is full");
  // The stream is a temporary: it's closed at the end of this statement, so the file is complete
  // when it's read. 70000 is above 65535, the largest port, and the default takes its place.
  std::ofstream(folder.Path() / "ports") << "70000 7070 0";
  EXPECT_EQ(ClientSettings::Notice::Read(folder.Path()).Port, 8443) << "there is no such port";
}

TEST(BackendStore, ReplacesDamagedKeys) {
  const Engine::TemporaryFolder folder;
  constexpr auto CutOff = "substr(pem, 1, 99)";
  // Replaces the 89th character by 'A', or by 'B' if it is an 'A' already. So the text always
  // changes, but keeps its length.
  constexpr auto WithAnotherLetter =
      "substr(pem, 1, 88) || iif(substr(pem, 89, 1) = 'A', 'B', 'A') || substr(pem, 90)";
  // Starts the servers on the same store and returns the keys they use, read before the damage is
  // done. The damage shows at the next start. Without arguments pem is set to itself, and nothing
  // changes.
  const auto start = [&](const std::string& key = "", const std::string& damaged = "pem") {
    Engine::SteppedClock clock;
    Engine::Random random(1);
    Backend backend(clock, random, {.Store = folder.Path() / "backend.sqlite"});
    backend.Listen();
    World& world = backend.Shared();
    const auto certificate = world.keys.Certificate(clock.UtcNow()).certificate;
    const std::pair keys(certificate, world.keys.StoreKey());
    world.database.Run("UPDATE key SET pem = " + damaged + " WHERE name = ?", key);
    return keys;
  };
  for (const std::string damaged : {CutOff, WithAnotherLetter}) {
    for (const std::string key : {"certificate", "certificate-key", "store"}) {
      SCOPED_TRACE(key + " " + damaged);
      const auto [certificate, store_key] = start(key, damaged);
      const auto [next_certificate, next_store_key] = start();
      // A damaged certificate, or its key, renews the certificate and leaves the store key alone.
      // A damaged store key renews only itself.
      EXPECT_EQ(next_certificate == certificate, key == "store");
      EXPECT_EQ(next_store_key == store_key, key != "store");
      EXPECT_TRUE(Signatures::IsSigned("a receipt", Signatures::Sign("a receipt", next_store_key),
                                       Signatures::PublicKeyOf(next_store_key)));
    }
  }
}

TEST(BackendStore, DuelsGoOnWhileAnotherProgramHoldsIt) {
  const Engine::TemporaryFolder folder;
  Engine::SteppedClock clock;
  Engine::Random random(1);
  Backend backend(clock, random, {.Store = folder.Path() / "backend.sqlite"});
  backend.Listen();
  TestPlayer mira(backend, 101);
  TestPlayer elodie(backend, 102);
  for (TestPlayer* player : {&mira, &elodie}) {
    player->Send(Network::Socket::Request::MatchMakeRequest());
  }
  // Takes the messages about the start of the duel out of the way, so that the checks below see
  // only what comes later.
  elodie.HearAll();
  const auto begin = std::chrono::steady_clock::now();
  // A second connection to the same file, whose booking lasts as long as the function inside it
  // runs.
  Database(folder.Path() / "backend.sqlite").Book([&] {
    mira.Send(Network::Socket::Request::LeaveTableRequest());
    clock.Advance(std::chrono::seconds(5));
    elodie.Send(Network::Socket::Request::PingRequest());
    // The rival has left, but the end of the game can't be booked yet. Elodie must not hear of it,
    // though her ping is answered.
    EXPECT_THAT(elodie.HearAll(), testing::ElementsAre("Ping"));
    EXPECT_EQ(backend.Answer({.method = "GET", .url = "/"}).status, 200);
  });
  // The stepped clock has moved by five seconds, but real time must not have: that would mean that
  // the servers had stood still for the other program.
  EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(5));
  // The store is free again, and the next updates bring the end that was held back.
  clock.Advance(std::chrono::seconds(1));
  EXPECT_THAT(elodie.HearAll(), testing::ElementsAre("GameEnd", "LeaveTable", "UserInfoChange"));
}

TEST(BackendStore, RenewsItsCertificateInTime) {
  Engine::SteppedClock clock;
  Engine::Random random(1);
  World world(clock, random, {});
  const auto now = [&] { return world.keys.Certificate(world.UtcNow()).certificate; };
  const std::string first = now();
  EXPECT_EQ(now(), first);
  // Nine years of 365 days and one day more, 3286 days in all. By then the certificate must have
  // been replaced.
  clock.Advance(std::chrono::days(9 * 365 + 1));
  EXPECT_NE(now(), first);
  // The new certificate is kept, and not made afresh at each call.
  EXPECT_EQ(now(), now());
}

TEST(BackendStore, IsKeptAsideWhenItIsDamaged) {
  const Engine::TemporaryFolder folder;
  const auto store = folder.Path() / "backend.sqlite";
  // Opens the store, writes a guest to it and closes it again. A store that is created for the
  // first time doesn't count as begun anew.
  const auto begins_anew = [&] {
    Engine::SteppedClock clock;
    Engine::Random random(1);
    World world(clock, random, store);
    world.players.AddGuest(0);
    return world.database.BeginsAnew();
  };
  EXPECT_FALSE(begins_anew());
  EXPECT_FALSE(begins_anew());
  for (const int page : {0, 2}) {
    // Overwrites 4096 bytes, at offset 0 and then at 8192. Opening for both reading and writing
    // keeps the rest of the file, where writing alone would empty it.
    std::fstream(store, std::ios::in | std::ios::out).seekp(page * 4096) << std::string(4096, '?');
    EXPECT_TRUE(begins_anew()) << page;
    EXPECT_TRUE(std::filesystem::exists(store.string() + ".damaged"));
    EXPECT_FALSE(begins_anew());
  }
  // One bit of a column's name.
  std::error_code error;
  std::string bytes = Engine::ReadFile(store, error);
  // Flips the lowest bit of the first letter, so that "trophies" becomes "urophies".
  bytes[bytes.find("trophies")] ^= 1;
  EXPECT_FALSE(Engine::ReplaceFile(store, bytes));
  EXPECT_TRUE(begins_anew());
  // This is the third damaged store in the folder. It gets a name of its own, and its bytes are
  // kept exactly as they were found.
  EXPECT_EQ(Engine::ReadFile(store.string() + ".damaged3", error), bytes);
  EXPECT_FALSE(begins_anew());
}

TEST(BackendStore, LosesNothingWhenOnlyAnIndexIsDamaged) {
  const Engine::TemporaryFolder folder;
  const auto store = folder.Path() / "backend.sqlite";
  Engine::SteppedClock clock;
  Engine::Random random(1);
  // A temporary, which creates the store and closes it at once, so that the file can be changed
  // below.
  World(clock, random, store);
  std::error_code error;
  std::string bytes = Engine::ReadFile(store, error);
  bytes[bytes.rfind("elodie")] ^= 1;  // the last one is in the index of social ids
  EXPECT_FALSE(Engine::ReplaceFile(store, bytes));
  World world(clock, random, store);
  EXPECT_FALSE(world.database.BeginsAnew());
  // The table still has the right name, so the player must be found in spite of the damaged index.
  EXPECT_TRUE(world.players.FindSocial("elodie"));
}

TEST(BackendStore, StaysWhenAnotherProgramHasATableThatOnlyItCanRead) {
  const Engine::TemporaryFolder folder;
  const auto store = folder.Path() / "backend.sqlite";
  {
    Database database(store);
    // Lets the next statement write to SQLite's own list of tables. The module it names isn't
    // known to this program, so the table can't be opened here, but that's no damage and the store
    // must stay.
    database.Run("PRAGMA writable_schema = 1");
    database.Run(
        "INSERT INTO sqlite_master VALUES ('table', 'notes', 'notes', 0, "
        "'CREATE VIRTUAL TABLE notes USING something_else()')");
  }
  EXPECT_FALSE(Database(store).BeginsAnew());
}

TEST(BackendStore, IsRefusedWhenItCannotBeWritten) {
  const Engine::TemporaryFolder folder;
  const auto store = folder.Path() / "backend.sqlite";
  // Creates the file and closes it. The braces are needed: with parentheses this would declare a
  // variable called store.
  Database{store};
  // The version that writers must know. A file without rights would stop everybody but root.
  std::fstream(store, std::ios::in | std::ios::out).seekp(18) << '\x7f';
  // The store isn't damaged, only closed to writers, so the constructor must throw and not begin a
  // new one.
  EXPECT_THROW(Database{store}, std::runtime_error);
}

TEST(BackendStore, SaysWhenGamesCannotGetItsCertificate) {
  const Engine::TemporaryFolder folder;
  // A folder with something in it stands where the certificate belongs, so the file can't be put
  // there and Listen has to fail.
  std::filesystem::create_directories(folder.Path() / "certificate.pem" / "in the way");
  Engine::SteppedClock clock;
  Engine::Random random(1);
  Backend backend(clock, random, {.Store = folder.Path() / "backend.sqlite"});
  EXPECT_THROW(backend.Listen(), std::system_error);
}

TEST_F(BackendTest, WaitsWhileASecondOneBooks) {
  Database second(servers_folder.Path() / "backend.sqlite");
  std::latch is_booking(1);
  // Declared after the database and the latch that it uses, so that it's joined before they go.
  const std::jthread starting([&] {
    second.Book([&] {
      is_booking.count_down();
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
    });
  });
  // Makes sure that the other booking is under way before the request comes. Creating an account
  // has to write, so it must wait those 50 ms and not fail.
  is_booking.wait();
  EXPECT_EQ(
      backend.Answer({.method = "POST", .url = "/qis/v2/app/5000001/account/create", .body = "{}"})
          .status,
      200);
}

}  // namespace
}  // namespace Glintara::Servers
