/*
 * Sets up the client around the login screen, with a backend object that answers its web requests
 * in place of a network. OpenScreen or Start loads the screen, the loop in main lets time pass,
 * and listeners added by the constructor fill user, web and game_server as the login goes on.
 * Tests read the outcome from next_scene, steps, Popup and the models, and disturb it through
 * troubles. The order of the members matters: later ones are built from earlier ones and destroyed
 * before them.
 */
#pragma once

#include <functional>
#include <gmock/gmock.h>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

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
#include "engine/stage/objects/stage.h"
#include "engine/stage/touch/tap.h"
#include "engine/stage/tweens/tweens.h"
#include "engine/storage/configuration.h"
#include "engine/storage/temporary_folder.h"
#include "framework/adapters/app_tracking_transparency_system.h"
#include "framework/adapters/browser.h"
#include "framework/adapters/facebook_service.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/adapters/tracked_events_fixture.h"
#include "framework/screens/popup_system.h"
#include "framework/web/game_version.h"
#include "framework/web/web_service.h"
#include "game/duel/booster_manager.h"
#include "game/duel/game_manager.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/daily_bonus_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/start/login_chain.h"
#include "game/start/web_server_login_task.h"
#include "game/systems/connection_handler.h"
#include "game/systems/user_info_update_system.h"
#include "game/systems/user_ui_system.h"
#include "game/tracking/sumo_logic_tracker.h"
#include "purchases/in_app_purchaser.h"
#include "purchases/qdk_dependency_payments.h"
#include "services/accounts/qdk_dependency_authentication.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"

namespace Glintara {

/// For tests: the login screen, from the first start on, with the real servers behind it.
class LoginFixture : public testing::Test {
 protected:
  using Trouble = std::function<Engine::Task<Engine::HttpResponse>(const Engine::HttpRequest&)>;

  // The body runs once all members are built, so the listeners may use each of them.
  LoginFixture() {
    drawing.SetWatched(false);
    popups.Init(
        *stage.LoadScene("StartScene")->Child("Popups")->Get<Qtr::Popups::PopupsController>());
    commands.Map<Config::LoginSignal>().To<TaskChains::LoginChain>();
    // Hands on the answer of the web login: the user model takes the player, web takes the id and
    // the token, and game_server learns where to connect.
    listening +=
        Pennoro::Core::Signals::SignalBus::Get<Config::PostWebServiceLoginSignal>().AddListener(
            [this](const Tasks::WebLoginResponse& response) {
              user.Update(response);
              web.Update(Qorvel::Core::ToText(response.UserId), response.WebToken);
              // An answer needs at least one server, as at(0) throws on an empty list. Only the
              // port is taken from it; the host is localhost whatever the answer says.
              game_server.SetAvailableServers({{"localhost", response.Servers->at(0).Port}});
            });
    // Scene changes are only noted, not carried out, so the login screen stays until OpenScreen
    // replaces it.
    listening += Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().AddListener(
        [this](const std::string& scene) { next_scene = scene; });
    listening +=
        Pennoro::Core::Signals::SignalBus::Get<Config::LoginFlowProgressSignal>().AddListener(
            [this](float progress) { steps.push_back(progress); });
  }

  // Called while the members are being initialised, so it may use only those declared above
  // services, here http and social_network. A member from further down would not exist yet.
  Qorvel::Core::Qdk BuildServices() {
    Qorvel::Core::Qdk::Builder builder({"5000001", "1.0"});
    builder.Register<Qorvel::Core::QdkDependencyCoreUtilEngine>();
    builder.Register<Qorvel::Authentication::QdkDependencyAuthenticationFacebook>();
    builder.Register<Qorvel::Payments::QdkDependencyPayments>();
    builder.Set<Qorvel::Core::Net::WebClientBase>(
        std::make_shared<Qorvel::Core::Net::EngineWebClient>(Qorvel::Core::Net::NetSettings{},
                                                             http));
    builder.Set<Engine::SocialLogin>(social_network);
    return builder.Build();
  }

  // Clears what the last login has left, so that next_scene and steps tell of the new one alone.
  // Models, preferences and troubles stay, which makes a second opening that of a returning
  // player.
  void OpenScreen() {
    next_scene.clear();
    steps.clear();
    if (screen_object) screen_object->DestroyNow();
    screen_object = stage.LoadScene("LoginScene");
  }
  void Start(Engine::Seconds time = Engine::Seconds{2}) {
    OpenScreen();
    main.Run(time);
  }

  // The task is finished from the start, so the answer is there without any wait.
  static Engine::Task<Engine::HttpResponse> Answered(Engine::HttpResponse response) {
    return Engine::Task<Engine::HttpResponse>::Done(std::move(response));
  }
  // Takes the request by value, because the caller's may be gone when the wait is over. The
  // backend sees it only then: after 40s, its state at that later time decides the answer.
  Engine::Task<Engine::HttpResponse> AnswerAfter(Engine::Seconds time,
                                                 Engine::HttpRequest request) {
    co_await Engine::Delay(time);
    co_return backend.Answer(request);
  }

  // Needs an open screen, since screen_object is null before the first OpenScreen.
  bool IsShown(const char* name) const { return screen_object->Child(name)->IsShown(); }
  // Null while no popup is open, so tests also use it as a condition.
  Engine::Object* Popup() const {
    const auto popup = popups.CurrentPopup();
    return popup ? &popup->Owner() : nullptr;
  }

  // Lets a second pass after the tap, so that what it sets off can happen before the test goes on.
  void Tap(const Engine::Object& button) {
    Testing::Tap(button);
    main.Run(Engine::Seconds{1});
  }

  const Engine::TemporaryDataFolder data_folder;
  /// It has no key for receipts, so this phone has no store.
  Engine::Configuration configuration{
      std::string("services.address = https://localhost/\n") +
      "game.login-salt = " + Servers::ClientSettings::LoginSalt +
      "\nshop.catalog-host = localhost\nshop.catalog-key = " + Servers::ClientSettings::CatalogKey};
  const Engine::MakeCurrent<Engine::Configuration> current_configuration{configuration};
  Testing::SteppedLoop main;
  // Shares the clock of the loop, so main.Run also moves the time of the servers.
  Servers::Backend backend{main.clock, main.random};
  /// For requests to the paths that end with these words.
  std::map<std::string, Trouble> troubles;
  const std::shared_ptr<Testing::FakeHttp> http =
      std::make_shared<Testing::FakeHttp>([this](const Engine::HttpRequest& request) {
        // Read anew for each request, so a change to troubles counts from the next one on. If
        // several paths match the end of the URL, the first in the order of the map wins.
        for (const auto& [path, trouble] : troubles) {
          if (request.url.ends_with(path)) return trouble(request);
        }
        return Engine::Task<Engine::HttpResponse>::Done(backend.Answer(request));
      });

  Engine::Touches touches{main.loop};
  const std::shared_ptr<Engine::LocalSocialLogin> social_network =
      std::make_shared<Engine::LocalSocialLogin>("mira");
  Qtr::Systems::Authentication::FacebookService network{social_network, ""};
  Qtr::Popups::PopupSystem popups;
  Engine::Screen screen = Engine::Screen::InMemory(270, 480);
  Engine::Tweens tweens{main.loop};
  Engine::Drawing drawing{main.loop, screen};
  Engine::Stage stage{main.loop};
  Pennoro::Core::Commands::SignalCommandMap commands;

  const Qorvel::Core::Qdk services = BuildServices();
  Qtr::Systems::Authentication::QisAuthentication authentication{services};
  Qtr::Web::WebService web{{.BaseUrl = "https://localhost/game", .Version = "1", .ClientId = "3"},
                           services.Get<Qorvel::Core::Net::WebClientBase>()};
  Qtr::Att::AppTrackingTransparencySystem consent{std::make_shared<Engine::LocalTrackingConsent>()};
  std::vector<std::string> opened_pages;
  // Reports success for every page, so nobody gets the address in a popup instead.
  const Qtr::Web::Browser browser{[this](const auto& page) {
    opened_pages.push_back(page);
    return Engine::Task<bool>::Done(true);
  }};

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
  const Systems::UserInfoUpdateSystem user_info;
  Systems::UserUISystem user_ui;
  Qorvel::Core::Util::Preferences preferences;
  Data::PlayerPreferences player_preferences{7};
  Data::GameManager match{main.clock, player_preferences};
  Data::BoosterManager match_boosters;

  Engine::Object* screen_object = nullptr;
  std::string next_scene;
  std::vector<float> steps;
  // Declared last and so destroyed first: the listeners write to members above and must be gone
  // before them.
  Engine::Lifetime listening;
};

}  // namespace Glintara
