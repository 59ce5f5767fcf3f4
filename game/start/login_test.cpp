/*
 * Plays whole logins against the backend of LoginFixture, and then the connecting of accounts in
 * the lobby. A test usually calls Start once to become guest 1000, changes something through
 * troubles, backend.Steer or preferences, and calls Start again as the same, returning player.
 * Then it checks where the login has led: a scene, a popup, or the login screen with its buttons.
 * Time passes only when the loop runs, so the durations given to Start and Run are part of what is
 * tested.
 */
#include <algorithm>
#include <gmock/gmock.h>

#include "engine/device/local_push_notifications.h"
#include "engine/stage/graphics/text.h"
#include "framework/adapters/one_signal_notifications.h"
#include "framework/screens/scene_loading_system.h"
#include "game/match3/moves/booster_type.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/signals/connection_signals.h"
#include "game/start/attach_account_task.h"
#include "game/start/login_fixture.h"
#include "testing/temporary_assets.h"

namespace Glintara {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::Pair;

using LoginTest = LoginFixture;

TEST_F(LoginTest, LetsANewcomerInByItself) {
  // Nobody waits for the prices of the shop.
  bool are_prices_fetched = false;
  // The flag is set when the request arrives, not when it is answered. The answer takes 40s and
  // the login below has 0.3s, so the login gets through only if it doesn't wait for the prices.
  troubles = {{"/GOOGLE_PLAY.json", [&](const auto& request) {
                 are_prices_fetched = true;
                 return AnswerAfter(40s, request);
               }}};
  const auto push = std::make_shared<LocalPushNotifications>();
  const Qtr::Notifications::Remote::OneSignalNotifications notifications(
      push, "1", nullptr, std::make_shared<Qorvel::Core::Util::Preferences>());
  Start(0.3s);
  EXPECT_TRUE(are_prices_fetched);
  EXPECT_EQ(next_scene, "TutorialLobbyScene");
  EXPECT_THAT(steps, ElementsAre(0.18f, 0.27f, 0.48f, 0.69f, 0.81f, 0.99f));

  EXPECT_EQ(user.Name(), "Guest1000");
  EXPECT_EQ(boosters.GetBoosterCount(Data::EBoosterType::Lightning), 3);
  EXPECT_FALSE(boosters.GetEpisodeBoosters(1).empty());
  EXPECT_TRUE(game_server.IsLoggedIn());
  SignalBus::Get<Config::AnimationCompletedSignal>().Emit(Config::EEffectType::Coin);
  // The model holds 550 coins, while the tag for push messages and the number on show are still at
  // 500.
  EXPECT_EQ(user.Coins(), 550);
  EXPECT_THAT(push->Tags(), ElementsAre(Pair("Coins", "500"), Pair("Trophy", "0")));
  EXPECT_EQ(user_ui.Coin(), 500) << "today's gift is claimed in the lobby";
  EXPECT_THAT(telemetry.Texts(),
              IsSupersetOf({"account_login guest app_open a 0:-1:0:0:0:0 0:-1:0:0:0:0 session",
                            "app_open guest 0 1000 500:-1:0:0:0:0 session"}));
  EXPECT_THAT(telemetry.Texts(),
              Contains(testing::StartsWith("attack_booster_inventory app_open 2 2:-1/")));

  // With the tutorial done, the second login must lead to the full lobby. It also has to clear the
  // mark that the league model gets here, though the player is the same.
  FirstTimeConfig::CompleteTutorial();
  league.UserJoinedLeague();
  Start();
  EXPECT_EQ(next_scene, "LobbyScene");
  EXPECT_EQ(user.UserId(), 1000);
  EXPECT_FALSE(league.ShowTutorial()) << "whoever was here before may have been in another league";
}

TEST_F(LoginTest, LeadsBackToADuelThatStillRuns) {
  Start();
  bool has_begun = false;
  listening += game_server.RegisterForResponse<Network::Socket::Response::StartGameResponse>(
      [&](const auto&) { has_begun = true; });
  // The three boosters differ from each other, so a mix-up of the slots would show in the check of
  // the attack booster below.
  game_server.SendRequest(Network::Socket::Request::MatchMakeRequest{
      .SelectedAttackBooster = Data::EBoosterType::Ice,
      .SelectedScoreBooster = Data::EBoosterType::Hammer,
      .SelectedDefenceBooster = Data::EBoosterType::Shield});
  main.Run(0.5s);
  // Half a second after the search has begun, so that the request can be there first. 1000 is the
  // id of the first guest.
  backend.Steer("bot 1000");
  main.Run(5s);
  ASSERT_TRUE(has_begun);
  Start();
  EXPECT_EQ(next_scene, "GameScene");
  // The scene change was only noted and no duel has opened, so the test fills the boosters from
  // the data that the login has put into match.
  match_boosters.Update(match.Data());  // as the duel does when it opens
  EXPECT_EQ(match_boosters.Mine.Selected().Attack, Data::EBoosterType::Ice);
  EXPECT_GT(match_boosters.Mine.Sizes().Attack, 0);
}

TEST_F(LoginTest, ProvesTheDeviceAndTheAccount) {
  // A fixed input with its known result: any change in how the key is made shows here.
  EXPECT_EQ(Tasks::WebServerLoginTask::GenerateSecretKey(
                "7c0e2d64-51b8-4f3a-9d27-8be1460f5a930123456789abcdef0123456789abcdef"),
            "b64194ece84c6f3b97ce5a2be54a50b82e0ac892b0e0ca947fe9cc554ee2cd44");
  Start();
  std::vector<std::string> members;
  const std::string body = backend.Requests("/game/login").at(0);
  Qorvel::Core::JsonUtil::JsonReader request(body);
  request.ReadObjectStart();
  // Each value is skipped whole, so the keys inside a nested one don't get into the list.
  while (const auto key = request.ReadKey()) {
    members.push_back(key->ToString());
    request.IgnoreObject();
  }
  // Compares the order too, not just the names.
  EXPECT_THAT(members, ElementsAre("device_id", "hash", "player_id", "auth_context",
                                   "legal_approvement", "qis_token", "timezone"));
}

TEST_F(LoginTest, OnlyAnUnreadableWelcomeHasACodeOfItsOwn) {
  Start();
  // Runs the login task alone, without the chain, and returns the code of its failure. Result
  // throws what the task has thrown.
  const auto code_after = [this](int status) {
    troubles["/game/login"] = [status](const auto&) {
      // The body breaks off after five characters. With status 200 it is read, and the code names
      // position 5; with status 400 the same body leaves the code empty.
      return Answered({.status = status, .body = R"({"a":)", .error = status == 200 ? "" : "no"});
    };
    const auto login = Tasks::WebServerLoginTask::Execute(false);
    main.Run(0.1s);
    try {
      login.Result();
    } catch (const Tasks::LoginTaskException& failure) {
      EXPECT_FALSE(failure.IsUnreachable());
      return failure.ErrorCode;
    }
    // Reached only if the login succeeds; the text then shows up in the failed comparison.
    return std::string("none has failed");
  };
  EXPECT_EQ(code_after(200), "wrong JSON at 5");
  EXPECT_EQ(code_after(400), "");
}

/// Whatever happens to a request, the player comes on, or is told and can try again.
TEST_F(LoginTest, IsNeverStuck) {
  const std::map<std::string, Trouble> kinds = {
      {"refused", [](const auto&) { return Answered({.status = 500, .body = "{}"}); }},
      {"nonsense", [](const auto&) { return Answered({.status = 200, .body = R"({"a":)"}); }},
      {"cut", [](const auto&) { return Answered({.error = "The network connection was lost."}); }},
      {"answer cut",
       [this](const auto& request) {
         // The backend carries out the request and only its answer is lost, unlike in "cut", where
         // it hears nothing. The next try therefore meets a server on which the step is already
         // done.
         backend.Answer(request);
         return Answered({.error = "The network connection was lost."});
       }},
      {"late", [this](const auto& request) { return AnswerAfter(40s, request); }}};
  // Seven paths with five kinds of trouble each make 35 logins, one after the other on the same
  // fixture.
  for (const char* path :
       {"/account/create", "/token/refresh/v2", "/game/login", "/booster/definition", "/episode",
        "/GOOGLE_PLAY.json", "/daily_bonus"}) {
    for (const auto& [kind, trouble] : kinds) {
      SCOPED_TRACE(std::string(path) + " " + kind);
      // A player with a stored account would not ask for a new one, and the trouble would never
      // come into play.
      if (path == std::string("/account/create")) preferences.DeleteAll();
      troubles = {{path, trouble}};
      OpenScreen();
      main.Run(0.1s);
      const auto has_ended = [&] { return !next_scene.empty() || Popup() || IsShown("Guest"); };
      // At most 500 frames of 0.2s, which are 100 seconds: enough for an answer that is 40s late.
      // The loop stops early at a new scene, a popup or the Guest button.
      for (int i = 0; i < 500 && !has_ended(); ++i) main.Frame(0.2s);
      main.Run(0.5s);
      // The second try below has to meet servers that work.
      troubles.clear();
      // A login that gets through in spite of the trouble is as good as one that tells the player.
      if (!next_scene.empty()) continue;
      if (Popup()) Tap(*Popup()->Child("Close"));
      EXPECT_TRUE(preferences.GetBool("LoggedOutKey"));
      ASSERT_TRUE(IsShown("Guest"));
      EXPECT_FALSE(IsShown("Progress"));
      EXPECT_FALSE(IsShown("Feedback"));
      Tap(*screen_object->Child("Guest"));
      EXPECT_EQ(next_scene, "TutorialLobbyScene");
    }
  }
}

TEST_F(LoginTest, ShowsTheWayBackToADamagedAccount) {
  Start();
  // Overwrites the stored accounts with something unreadable. The key ends with 5000001, the id
  // that BuildServices gives to the builder.
  preferences.SetString("qorvel_accounts_v2_5000001", "sealed:damaged");
  Start();
  ASSERT_TRUE(Popup());
  EXPECT_THAT(Popup()->Child("Message")->Get<Text>()->GetText(), HasSubstr("was damaged"));
  Tap(*Popup()->Child("Close"));
  EXPECT_EQ(next_scene, "") << "nobody becomes a new guest without a word";
  EXPECT_TRUE(IsShown("Feedback"));
  // The social network still knows the player, so this way leads to an account without the damaged
  // data.
  Tap(*screen_object->Child("Facebook"));
  EXPECT_EQ(authentication.PlayerId(), "3000101");
}

TEST_F(LoginTest, SaysWhyAnAccountCantBeOpened) {
  Start();
  // Makes a trouble that refuses with the given category. The inner function keeps only the
  // pointer, which is enough for the string literals passed here.
  const auto refuse = [](const char* category) {
    return [category](const auto&) {
      return Answered({.status = 401,
                       .body = R"({"http_code":401,"error_data":{"category":")" +
                               std::string(category) + "\"}}",
                       .error = "HTTP/1.1 401"});
    };
  };
  const auto text = [this] {
    return Popup() ? Popup()->Child("Message")->Get<Text>()->GetText() : "";
  };
  troubles["/token/refresh/v2"] = refuse("qis.auth.securityChallenge");
  Start();
  EXPECT_THAT(text(), HasSubstr("needs a code"));
  Tap(*Popup()->Child("Close"));

  // Now the stored credentials are refused as well as the token, so no way to the old account is
  // left.
  troubles["/token/refresh/v2"] = refuse("qis.token.invalid");
  troubles["/account/recover_with_credentials"] = troubles["/token/refresh/v2"];
  Tap(*screen_object->Child("Guest"));
  EXPECT_THAT(text(), HasSubstr("can't open your account"));
  Tap(*Popup()->Child("Close"));
  EXPECT_EQ(next_scene, "");
  // The refusals are still in force, so this second tap gets in only with a new account: 3001001,
  // next after the 3001000 of the first guest.
  Tap(*screen_object->Child("Guest"));
  EXPECT_EQ(next_scene, "TutorialLobbyScene");
  EXPECT_EQ(authentication.PlayerId(), "3001001") << "a new guest";
}

TEST_F(LoginTest, KeepsWhatItKnowsWhenAnAnswerIsOnlyAnError) {
  Start();
  // The status is 200, so only the body tells that these answers hold no data. What the first
  // login has put into the models must outlast them.
  for (const char* path : {"/booster/definition", "/episode", "/daily_bonus"}) {
    troubles[path] = [](const auto&) {
      return Answered({.status = 200, .body = R"({"error":5})"});
    };
  }
  Start();
  EXPECT_EQ(next_scene, "TutorialLobbyScene");
  EXPECT_EQ(boosters.ShopCountFactor(), 5);
  EXPECT_FALSE(boosters.GetEpisodeBoosters(1).empty());
  EXPECT_TRUE(daily_bonus.IsDailyBonusAvailable()) << "nobody has seen today's gift yet";
}

TEST_F(LoginTest, GivesUpAGameServerThatDoesNotAnswer) {
  Start();
  for (const char* trouble : {"mute 1000", "answer 1000 2 5"}) {
    SCOPED_TRACE(trouble);
    backend.Steer(trouble);
    Start(29s);
    // The mute server is still being waited for after 29 seconds, while the other trouble has
    // already led to a popup. Three more seconds bring the first case to 32, past the half minute.
    EXPECT_EQ(!Popup(), std::string_view(trouble) == "mute 1000") << "a slow one has half a minute";
    if (!Popup()) main.Run(3s);
    ASSERT_TRUE(Popup());
    EXPECT_EQ(next_scene, "");
    // Undone before the next try, which would otherwise fail in the same way.
    backend.Steer("heal 1000");
    Tap(*Popup()->Child("Close"));
    Tap(*screen_object->Child("Guest"));
    EXPECT_EQ(next_scene, "TutorialLobbyScene");
  }
}

/// "Try again" would lead past the rest of the login, to a lobby without boosters.
TEST_F(LoginTest, OneThatHasFailedIsNotTakenForALostConnection) {
  Start();
  backend.Steer("refuse");
  Start(15s);
  ASSERT_TRUE(Popup());
  Tap(*Popup()->Child("Close"));
  // Long enough for a popup about a lost connection to come up, if the failed login were taken for
  // one.
  main.Run(20s);
  // The text after the check is put together only when the check fails, so there is a popup to
  // read it from.
  EXPECT_FALSE(Popup()) << Popup()->Child("Message")->Get<Text>()->GetText();
  EXPECT_TRUE(IsShown("Guest"));
}

TEST_F(LoginTest, WaitsUntilNewTermsAreAccepted) {
  Start();
  backend.Steer("terms 2");
  Start();
  ASSERT_TRUE(Popup());
  EXPECT_EQ(next_scene, "");
  EXPECT_EQ(Popup()->Child("Terms/Label")->Get<Text>()->GetText(), "TERMS OF SERVICE");
  Tap(*Popup()->Child("Terms"));
  EXPECT_THAT(opened_pages, ElementsAre(HasSubstr("/pages/terms")));
  // Going away without an answer must not count as consent: the login stays where it is.
  popups.CurrentPopup()->Dismiss();  // as when it has to make room for another
  main.Run(1s);
  EXPECT_EQ(next_scene, "");
  // Starts the login anew, and the terms come up a second time. That is why two views and one
  // consent are logged below.
  Tap(*screen_object->Child("Guest"));
  Tap(*Popup()->Child("Accept"));
  main.Run(1s);
  EXPECT_EQ(next_scene, "TutorialLobbyScene");
  EXPECT_THAT(telemetry.logged,
              ElementsAre(HasSubstr("view"), HasSubstr("view"), HasSubstr("accept")));
}

TEST_F(LoginTest, SendsThoseWithAnOldVersionToTheStore) {
  troubles["/game/login"] = [this](const auto& request) {
    HttpResponse answer = backend.Answer(request);
    // Turns the first ":0" of a good answer into ":90". Only the number changes; the rest of the
    // answer and its status remain those of a success.
    answer.body.replace(answer.body.find(":0"), 2, ":90");
    return Answered(std::move(answer));
  };
  Start();
  EXPECT_EQ(next_scene, "TutorialLobbyScene") << "the same number, but no refusal";
  troubles.clear();

  backend.Steer("build 2 2");
  Start();
  ASSERT_TRUE(Popup());
  // Tapped twice, because the popup must stay after the first visit to the store: two taps, two
  // opened pages.
  Tap(*Popup()->Child("Action"));
  Tap(*Popup()->Child("Action"));
  EXPECT_THAT(opened_pages, testing::SizeIs(2));
  EXPECT_THAT(opened_pages[0], HasSubstr("/pages/store"));
}

TEST_F(LoginTest, LeavesTheBannedNoWayOut) {
  Start();
  backend.Steer("set 1000 is_banned 1");
  Start();
  ASSERT_TRUE(Popup());
  // Without these two buttons the popup can be neither closed nor used to go on.
  EXPECT_FALSE(Popup()->Child("Close")->IsShown());
  EXPECT_FALSE(Popup()->Child("Action")->IsShown());
  EXPECT_TRUE(Popup()->Child("Stop")->IsShown());
}

TEST_F(LoginTest, ANewOneEndsAnOlderOne) {
  for (const char* path : {"/game/login", "/missing"}) {  // the older one succeeds, or fails
    SCOPED_TRACE(path);
    // Takes the request by value to send it to another path. With "/missing" the older login gets
    // a failure, and it arrives when the newer one is already running.
    troubles["/game/login"] = [&](HttpRequest request) {
      request.url = "https://localhost" + std::string(path);
      return AnswerAfter(1s, request);
    };
    // Stops halfway through the wait of one second, so the older login is still open when the next
    // Start begins.
    Start(0.5s);
    troubles["/game/login"] = [this](const auto& request) { return AnswerAfter(1s, request); };
    Start(3s);
    EXPECT_EQ(next_scene, "TutorialLobbyScene");
    // The steps were cleared when the second screen opened. A second 0.48 would come from the
    // older login, whose answer arrives half a second later.
    EXPECT_EQ(std::ranges::count(steps, 0.48f), 1);
    EXPECT_FALSE(Popup());
  }
}

/// As when the player comes back after minutes, and the game starts again with the login.
TEST_F(LoginTest, AnAbandonedOneSaysNothing) {
  Start();
  // The game server doesn't answer, so two seconds later the login is still waiting and can be
  // abandoned.
  backend.Steer("mute 1000");
  Start();
  // Comes before the disconnect, which would otherwise reach a login that still has to report it.
  TaskChains::LoginChain::Abandon();
  game_server.ForceDisconnect();
  main.Run(1s);
  EXPECT_EQ(next_scene, "");
  EXPECT_FALSE(Popup());
  // A login that fails sets this key, as IsNeverStuck checks. An abandoned one must not, or the
  // player would count as logged out.
  EXPECT_FALSE(preferences.GetBool("LoggedOutKey"));
}

/// Players connect their accounts in the lobby.
class AttachAccountTest : public LoginFixture {
 protected:
  // An empty layout is enough, since only the name of the current scene matters here. The files
  // last as long as this constructor, so the scene is loaded within it.
  AttachAccountTest() {
    const Testing::TemporaryAssets assets;
    assets.Write("layouts/LobbyScene.xml", "<Object/>");
    scenes.LoadAndShowScene("LobbyScene");
  }

  Qtr::Systems::SceneLoading::SceneLoadingSystem scenes;
};

TEST_F(AttachAccountTest, NobodyIsCalledAwayFromADuelThatBeginsMeanwhile) {
  using Qorvel::Qdk::Services::Identity::AuthenticationMethod;
  Start();
  // Five seconds leave time to change the scene while the request is on its way.
  troubles["/account/attach"] = [this](const auto& request) { return AnswerAfter(5s, request); };
  const auto attaching = Tasks::AttachAccountTask::Execute(AuthenticationMethod::Facebook);
  main.Run(1s);
  {
    const Testing::TemporaryAssets assets;
    assets.Write("layouts/GameScene.xml", "<Object/>");
    scenes.LoadAndShowScene("GameScene");
    // The answer comes about four seconds into this run. It must wait, and the popup appears only
    // after the return to the lobby.
    main.Run(9s);
    EXPECT_FALSE(Popup());
    assets.Write("layouts/LobbyScene.xml", "<Object/>");
    scenes.LoadAndShowScene("LobbyScene");
  }
  main.Run(1s);
  EXPECT_TRUE(Popup()) << "Mira has an account already";
}

TEST_F(AttachAccountTest, WhoseLoginHasExpiredLogsInAnewBeforeTheyConnectTheirAccount) {
  using Qorvel::Qdk::Services::Identity::AuthenticationMethod;
  Start();
  int logins = 0;
  // Hides the member of the same name on purpose of scope: it ends with this test, before the
  // counter that it writes to.
  const auto listening =
      SignalBus::Get<Config::ReconnectAfterTimeLapseSignal>().AddListener([&] { ++logins; });
  // Moves the servers ahead by 31.25 days, so the login from above is no longer valid.
  backend.Steer("ahead 2700000");  // a month
  const auto attaching = Tasks::AttachAccountTask::Execute(AuthenticationMethod::Facebook);
  main.Run(1s);
  EXPECT_FALSE(attaching.Result());
  EXPECT_FALSE(Popup());
  EXPECT_EQ(logins, 1);
}

TEST_F(AttachAccountTest, APlayerChoosesBetweenTwoAccounts) {
  using Qorvel::Qdk::Services::Identity::AuthenticationMethod;
  Start();
  // Answers the choice between the accounts with the named button, or sends the popup away without
  // an answer if there is none. Returns whether the account has been connected.
  const auto attach = [&](const char* button) {
    const auto attaching = Tasks::AttachAccountTask::Execute(AuthenticationMethod::Facebook);
    main.Run(1s);
    if (button) {
      Tap(*Popup()->Child(button));
    } else {
      popups.ClearAndDismiss();
    }
    main.Run(2s);
    return attaching.Result();
  };
  EXPECT_FALSE(attach("Keep"));
  EXPECT_FALSE(attach("Close"));
  EXPECT_FALSE(attach(nullptr));
  EXPECT_FALSE(network.IsLoggedIn()) << "the network would never ask for another login";
  // None of the three refusals has changed the account.
  EXPECT_EQ(authentication.PlayerId(), "3001000");
  for (const auto& [error, reason] :
       {std::pair("{}", "connect your account"),
        std::pair(R"({"http_code":401,"error_data":{"category":"qis.auth.securityChallenge"}})",
                  "needs a code")}) {
    // All three ways into the other account fail alike, so the switch can't succeed by a detour.
    // An empty error gives the general message, the security challenge one of its own.
    troubles["/account/recover_with_credentials"] = troubles["/token/refresh/v2"] =
        troubles["/account/recover"] = [error](const auto&) {
          return Answered({.status = 401, .body = error, .error = "HTTP/1.1 401"});
        };
    const auto failing = Tasks::AttachAccountTask::Execute(AuthenticationMethod::Facebook);
    main.Run(1s);
    Tap(*Popup()->Child("Switch"));
    main.Run(2s);
    EXPECT_THAT(Popup()->Child("Message")->Get<Text>()->GetText(), HasSubstr(reason));
    Tap(*Popup()->Child("Close"));
    EXPECT_FALSE(failing.Result());
    // Leaves no popup behind that the next round could take for its own.
    popups.ClearAndDismiss();
    main.Run(1s);
  }
  troubles.clear();
  EXPECT_TRUE(attach("Switch"));
  EXPECT_EQ(authentication.PlayerId(), "3000101");
}

}  // namespace
}  // namespace Glintara
