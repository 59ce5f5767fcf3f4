#include <gmock/gmock.h>

#include "backend/servers/backend.h"
#include "backend/servers/wire_transport.h"
#include "backend/settings/client_settings.h"
#include "core/packages/qdk_dependency_core_util.h"
#include "core/signals/signal_command_map.h"
#include "core/web/engine_web_client.h"
#include "engine/device/local_social_login.h"
#include "engine/device/local_tracking_consent.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/touch/tap.h"
#include "engine/stage/tweens/tweens.h"
#include "engine/storage/configuration.h"
#include "engine/storage/temporary_folder.h"
#include "framework/adapters/app_tracking_transparency_system.h"
#include "framework/adapters/browser.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/adapters/tracked_events.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "framework/web/game_version.h"
#include "framework/web/web_service.h"
#include "game/match3/duel/booster_manager.h"
#include "game/match3/duel/game_manager.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/daily_bonus_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/new_version_model.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/connection_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/shell/systems/connection_handler.h"
#include "game/shell/systems/user_info_update_system.h"
#include "game/shell/systems/user_ui_system.h"
#include "game/start/attach_account_task.h"
#include "game/start/login_chain.h"
#include "game/start/reconnect_task_chain.h"
#include "game/start/web_server_login_task.h"
#include "game/tracking/sumo_logic_tracker.h"
#include "purchases/in_app_purchaser.h"
#include "purchases/qdk_dependency_payments.h"
#include "services/accounts/qdk_dependency_authentication.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"
#include "testing/temporary_assets.h"

namespace Glintara {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Core::Qdk;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;

/// The login screen, from the first start on, with the real servers behind it.
class LoginTest : public testing::Test {
 protected:
  using Trouble = std::function<Task<HttpResponse>(const HttpRequest&)>;

  LoginTest() {
    drawing.SetWatched(false);
    popups.Init(
        *stage.LoadScene("StartScene")->Child("Popups")->Get<Qtr::Popups::PopupsController>());
    commands.Map<Config::LoginSignal>().To<TaskChains::LoginChain>();
    listening += SignalBus::Get<Config::PostWebServiceLoginSignal>().AddListener(
        [this](const Tasks::WebLoginResponse& response) {
          user.Update(response);
          web.Update(Qorvel::Core::ToText(response.UserId), response.WebToken);
          game_server.SetAvailableServers({{"localhost", response.Servers->at(0).Port}});
        });
    listening += SignalBus::Get<Config::ChangeSceneSignal>().AddListener(
        [this](const std::string& scene) { next_scene = scene; });
    listening += SignalBus::Get<Config::LoginFlowProgressSignal>().AddListener(
        [this](float progress) { steps.emplace_back(progress, main.clock.RealTime()); });
  }

  Qdk BuildServices() {
    Qdk::Builder builder({"5000001", "1.0"});
    builder.Register<Qorvel::Core::QdkDependencyCoreUtilEngine>();
    builder.Register<Qorvel::Authentication::QdkDependencyAuthenticationFacebook>();
    builder.Register<Qorvel::Payments::QdkDependencyPayments>();
    builder.Set<Qorvel::Core::Net::WebClientBase>(
        std::make_shared<Qorvel::Core::Net::EngineWebClient>(Qorvel::Core::Net::NetSettings{},
                                                             http));
    builder.Set<SocialLogin>(std::make_shared<LocalSocialLogin>("mira"));
    return builder.Build();
  }

  void OpenScreen() {
    next_scene.clear();
    steps.clear();
    if (screen_object) screen_object->DestroyNow();
    screen_object = stage.LoadScene("LoginScene");
  }
  void Start(Seconds time = 2s) {
    OpenScreen();
    main.Run(time);
  }

  static Task<HttpResponse> Answered(HttpResponse response) {
    return Task<HttpResponse>::Done(std::move(response));
  }
  Task<HttpResponse> AnswerAfter(Seconds time, HttpRequest request) {
    co_await UnscaledDelay(time);
    co_return backend.Answer(request);
  }

  bool IsShown(const char* name) const { return screen_object->Child(name)->IsShown(); }
  Object* Popup() const {
    const auto popup = popups.CurrentPopup();
    return popup ? &popup->Owner() : nullptr;
  }

  void Tap(const Object& button) {
    Testing::Tap(button);
    main.Run(1s);
  }

  const TemporaryDataFolder data_folder;
  /// It has no key for receipts, so this phone has no store.
  Configuration configuration{
      std::string("services.address = https://localhost/\n") +
      "game.login-salt = " + Servers::ClientSettings::LoginSalt +
      "\nshop.catalog-host = localhost\nshop.catalog-key = " + Servers::ClientSettings::CatalogKey};
  const MakeCurrent<Configuration> current_configuration{configuration};
  Testing::SteppedLoop main;
  Servers::Backend backend{main.clock, main.random};
  /// For requests to the paths that end with these words.
  std::map<std::string, Trouble> troubles;
  const std::shared_ptr<Testing::FakeHttp> http =
      std::make_shared<Testing::FakeHttp>([this](const HttpRequest& request) {
        for (const auto& [path, trouble] : troubles) {
          if (request.url.ends_with(path)) return trouble(request);
        }
        return Task<HttpResponse>::Done(backend.Answer(request));
      });

  Touches touches{main.loop};
  Qtr::Popups::PopupSystem popups;
  Screen screen = Screen::InMemory(270, 480);
  Tweens tweens{main.loop};
  Drawing drawing{main.loop, screen};
  Stage stage{main.loop};
  Pennoro::Core::Commands::SignalCommandMap commands;

  const Qdk services = BuildServices();
  Qtr::Systems::Authentication::QisAuthentication authentication{services};
  Qtr::Web::WebService web{{.BaseUrl = "https://localhost/game", .Version = "1", .ClientId = "3"},
                           services.Get<Qorvel::Core::Net::WebClientBase>()};
  Qtr::Att::AppTrackingTransparencySystem consent{std::make_shared<LocalTrackingConsent>()};
  std::vector<std::string> opened_pages;
  const Qtr::Web::Browser browser{[this](const auto& page) { opened_pages.push_back(page); }};

  Servers::WireTransports transports{backend};
  Qtr::Network::GameTransportClient transport{transports};
  Network::GameService game_server{transport};
  Systems::ConnectionHandler connection{game_server};

  const Qtr::Build::GameVersion version{"missing"};
  Qtr::Tracking::TrackedEvents telemetry;
  Tracking::SumoLogicTracker login_log{{}, services.Get<Qorvel::Core::Platform::DeviceInfoBase>()};

  Data::UserDataModel user;
  Data::BoostersModel boosters;
  Data::EpisodesModel episodes;
  Data::DailyBonusModel daily_bonus;
  Data::LeagueModel league;
  Data::StreakModel streak;
  Data::NewVersionModel new_version;
  const Systems::UserInfoUpdateSystem user_info;
  Systems::UserUISystem user_ui;
  Qorvel::Core::Util::Preferences preferences;
  Data::GameManager match{main.clock, preferences};
  Data::BoosterManager match_boosters;

  Object* screen_object = nullptr;
  std::string next_scene;
  std::vector<std::pair<float, Seconds>> steps;
  Lifetime listening;
};

TEST_F(LoginTest, LetsANewcomerInByItself) {
  Start(1s);
  EXPECT_EQ(next_scene, "TutorialLobbyScene");
  ASSERT_EQ(steps.size(), 6u);
  const float shown[] = {0.18f, 0.27f, 0.48f, 0.69f, 0.81f, 0.99f};
  for (std::size_t i = 0; i < 6; ++i) {
    EXPECT_EQ(steps[i].first, shown[i]);
    if (i > 0) EXPECT_GE(steps[i].second - steps[i - 1].second, 50ms);
  }

  EXPECT_EQ(user.Name(), "Guest1000");
  EXPECT_EQ(boosters.GetBoosterCount(Data::EBoosterType::Lightning), 3);
  EXPECT_FALSE(episodes.GetEpisodeBoosters(1).empty());
  EXPECT_TRUE(game_server.IsLoggedIn());
  SignalBus::Get<Config::AnimationCompletedSignal>().Emit(Config::EEffectType::Coin);
  EXPECT_EQ(user.Coins(), 550);
  EXPECT_EQ(user_ui.Coin(), 500) << "today's gift is claimed in the lobby";
  EXPECT_THAT(telemetry.Texts(),
              IsSupersetOf({"account_login guest app_open a 0:-1:0:0:0:0 0:-1:0:0:0:0 session",
                            "app_open guest 0 1000 500:-1:0:0:0:0 session",
                            "attack_booster_inventory app_open 2 2:-1/3:0/9:0/ session : 0)"}));

  FirstTimeConfig::CompleteTutorial();
  Start();
  EXPECT_EQ(next_scene, "LobbyScene");
  EXPECT_EQ(user.UserId(), 1000);
}

TEST_F(LoginTest, ProvesTheDeviceAndTheAccount) {
  EXPECT_EQ(Tasks::WebServerLoginTask::GenerateSecretKey(
                "7c0e2d64-51b8-4f3a-9d27-8be1460f5a930123456789abcdef0123456789abcdef"),
            "b64194ece84c6f3b97ce5a2be54a50b82e0ac892b0e0ca947fe9cc554ee2cd44");
  Start();
  std::vector<std::string> members;
  const std::string body = backend.Requests("/game/login").at(0);
  Qorvel::Core::JsonUtil::JsonReader request(body);
  request.ReadObjectStart();
  while (const auto key = request.ReadKey()) {
    members.push_back(key->ToString());
    request.IgnoreObject();
  }
  EXPECT_THAT(members, ElementsAre("device_id", "hash", "player_id", "auth_context",
                                   "legal_approvement", "qis_token", "timezone"));
}

/// Whatever happens to a request, the player comes on, or is told and can try again.
TEST_F(LoginTest, IsNeverStuck) {
  const std::map<std::string, Trouble> kinds = {
      {"refused", [](const auto&) { return Answered({.status = 500, .body = "{}"}); }},
      {"nonsense", [](const auto&) { return Answered({.status = 200, .body = R"({"a":)"}); }},
      {"cut", [](const auto&) { return Answered({.error = "The network connection was lost."}); }},
      {"answer cut",
       [this](const auto& request) {
         backend.Answer(request);
         return Answered({.error = "The network connection was lost."});
       }},
      {"late", [this](const auto& request) { return AnswerAfter(40s, request); }}};
  for (const char* path :
       {"/account/create", "/token/refresh/v2", "/game/login", "/booster/definition", "/episode",
        "/GOOGLE_PLAY.json", "/daily_bonus"}) {
    for (const auto& [kind, trouble] : kinds) {
      SCOPED_TRACE(std::string(path) + " " + kind);
      if (path == std::string("/account/create")) preferences.DeleteAll();
      troubles = {{path, trouble}};
      OpenScreen();
      main.Run(0.1s);
      const auto has_ended = [&] { return !next_scene.empty() || Popup() || IsShown("Guest"); };
      for (int i = 0; i < 500 && !has_ended(); ++i) main.Frame(0.2s);
      main.Run(0.5s);
      troubles.clear();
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

TEST_F(LoginTest, SaysWhyAnAccountCantBeOpened) {
  Start();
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

  troubles["/token/refresh/v2"] = refuse("qis.token.invalid");
  troubles["/account/recover_with_credentials"] = troubles["/token/refresh/v2"];
  Tap(*screen_object->Child("Guest"));
  EXPECT_THAT(text(), HasSubstr("can't open your account"));
  Tap(*Popup()->Child("Close"));
  EXPECT_EQ(next_scene, "");
  Tap(*screen_object->Child("Guest"));
  EXPECT_EQ(next_scene, "TutorialLobbyScene");
  EXPECT_EQ(authentication.PlayerId(), "3001001") << "a new guest";
}

TEST_F(LoginTest, KeepsWhatItKnowsWhenAnAnswerIsOnlyAnError) {
  Start();
  for (const char* path : {"/booster/definition", "/episode", "/daily_bonus"}) {
    troubles[path] = [](const auto&) {
      return Answered({.status = 200, .body = R"({"error":5})"});
    };
  }
  Start();
  EXPECT_EQ(next_scene, "TutorialLobbyScene");
  EXPECT_EQ(boosters.ShopCountFactor(), 5);
  EXPECT_FALSE(episodes.GetEpisodeBoosters(1).empty());
  EXPECT_TRUE(daily_bonus.IsDailyBonusAvailable()) << "nobody has seen today's gift yet";
}

TEST_F(LoginTest, GivesUpAGameServerThatDoesNotAnswer) {
  Start();
  for (const char* trouble : {"mute 1000", "answer 1000 2 5"}) {
    SCOPED_TRACE(trouble);
    backend.Steer(trouble);
    Start(29s);
    if (!Popup()) main.Run(3s);
    ASSERT_TRUE(Popup());
    EXPECT_EQ(next_scene, "");
    backend.Steer("heal 1000");
    Tap(*Popup()->Child("Close"));
    Tap(*screen_object->Child("Guest"));
    EXPECT_EQ(next_scene, "TutorialLobbyScene");
  }
}

TEST_F(LoginTest, WaitsUntilNewTermsAreAccepted) {
  Start();
  backend.Steer("terms 2");
  Start();
  ASSERT_TRUE(Popup());
  EXPECT_EQ(next_scene, "");
  Tap(*Popup()->Child("Terms"));
  EXPECT_THAT(opened_pages, ElementsAre(HasSubstr("/pages/terms")));
  popups.CurrentPopup()->Dismiss();  // as when it has to make room for another
  main.Run(1s);
  EXPECT_EQ(next_scene, "");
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
    answer.body.replace(answer.body.find(":0"), 2, ":90");
    return Answered(std::move(answer));
  };
  Start();
  EXPECT_EQ(next_scene, "TutorialLobbyScene") << "the same number, but no refusal";
  troubles.clear();

  backend.Steer("build 2 2");
  Start();
  ASSERT_TRUE(Popup());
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
  EXPECT_FALSE(Popup()->Child("Close")->IsShown());
  EXPECT_FALSE(Popup()->Child("Action")->IsShown());
  EXPECT_TRUE(Popup()->Child("Stop")->IsShown());
}

TEST_F(LoginTest, ANewOneEndsAnOlderOne) {
  for (const char* path : {"/game/login", "/missing"}) {  // the older one succeeds, or fails
    SCOPED_TRACE(path);
    troubles["/game/login"] = [&](HttpRequest request) {
      request.url = "https://localhost" + std::string(path);
      return AnswerAfter(1s, request);
    };
    Start(0.5s);
    troubles["/game/login"] = [this](const auto& request) { return AnswerAfter(1s, request); };
    Start(3s);
    EXPECT_EQ(next_scene, "TutorialLobbyScene");
    EXPECT_EQ(std::ranges::count(steps, 0.48f, &std::pair<float, Seconds>::first), 1);
    EXPECT_FALSE(Popup());
  }
}

/// As when the player comes back after minutes, and the game starts again with the login.
TEST_F(LoginTest, AnAbandonedOneSaysNothing) {
  Start();
  backend.Steer("mute 1000");
  Start();
  TaskChains::LoginChain::Abandon();
  game_server.ForceDisconnect();
  main.Run(1s);
  EXPECT_EQ(next_scene, "");
  EXPECT_FALSE(Popup());
  EXPECT_FALSE(preferences.GetBool("LoggedOutKey"));
}

TEST_F(LoginTest, APlayerChoosesBetweenTwoAccounts) {
  using Qorvel::Qdk::Services::Identity::AuthenticationMethod;
  Start();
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
  EXPECT_EQ(authentication.PlayerId(), "3001000");
  EXPECT_TRUE(attach("Switch"));
  EXPECT_EQ(authentication.PlayerId(), "3000101");
}

TEST_F(LoginTest, WhoLosesTheConnectionInTheirFirstDuelPlaysOn) {
  Start();
  Testing::TemporaryAssets assets;
  assets.Write("layouts/GameScene.xml", "<Object/>");
  Qtr::Systems::SceneLoading::SceneLoadingSystem scenes;
  scenes.LoadAndShowScene("GameScene");
  commands.Map<Config::ReconnectSignal>().To<TaskChains::ReconnectTaskChain>();
  const auto next_scene_after_cut = [this] {
    next_scene.clear();
    backend.Steer("cut 1000");
    main.Run(5s);
    EXPECT_TRUE(game_server.IsLoggedIn());
    return next_scene;
  };
  match.SetSessionAsTutorial();
  EXPECT_EQ(next_scene_after_cut(), "");
  match.CompleteTutorial();
  EXPECT_EQ(next_scene_after_cut(), "TutorialLobbyScene");
}

TEST_F(LoginTest, WhoPlaysInAnotherWindowCanTakeTheGameBack) {
  Start();
  commands.Map<Config::ReconnectSignal>().To<TaskChains::ReconnectTaskChain>();
  bool is_taken_back = false;
  listening += SignalBus::Get<Config::ReconnectAfterTimeLapseSignal>().AddListener(
      [&] { is_taken_back = true; });
  backend.GameToken(1000);  // another window logs in
  backend.Steer("cut 1000");
  main.Run(20s);
  ASSERT_TRUE(Popup());
  EXPECT_THAT(Popup()->Child("Message")->Get<Text>()->GetText(), HasSubstr("another window"));
  EXPECT_FALSE(is_taken_back);
  Tap(*Popup()->Child("Action"));
  EXPECT_TRUE(is_taken_back);
  EXPECT_FALSE(Popup());
}

}  // namespace
}  // namespace Glintara
