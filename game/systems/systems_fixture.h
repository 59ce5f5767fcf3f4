/*
 * Builds a small game in memory for tests of systems: layouts and texts, a stage with a popup
 * canvas, a fake server with a client, and the models. The constructor writes the assets, loads
 * the scene, connects, and runs one frame. A test then plays the server with `Hear` and looks at
 * the requests it got with `HasSent`, or at emitted signals with `Note` and `TakeNotes`. Members
 * are built in the order of their declaration, and many take an earlier one by reference.
 */
#pragma once

#include <gmock/gmock.h>
#include <string>
#include <utility>
#include <vector>

#include "core/signals/signal_bus.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/pixels/screen.h"
#include "engine/stage/tweens/tweens.h"
#include "framework/adapters/tracked_events_fixture.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/duel/booster_manager.h"
#include "game/duel/game_manager.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/connection/fake_servers_fixture.h"
#include "game/protocol/connection/game_service.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/models/user_data_model.h"
#include "testing/stepped_loop.h"
#include "testing/temporary_assets.h"

namespace Glintara::Systems {

/// For tests: a game server that says what the test wants, and a screen for popups.
class SystemsFixture : public testing::Test {
 protected:
  SystemsFixture() {
    // The layouts have to be written before the scene is loaded further down.
    assets.Write("layouts/Start.xml", R"(
      <Canvas with="PopupsController">
        <Object name="Container"><Image name="Overlay"/></Object>
        <Object name="Loader" active="false"/>
        <Object name="Shield" active="false"/>
      </Canvas>)");
    assets.Write("layouts/Popup - Info.xml", R"(
      <InfoPopup>
        <Text name="Title"/>
        <Text name="Message"/>
        <Object name="Waiting"/>
        <Object name="Stop"/>
        <Object name="Well"/>
        <Button name="Action"><Text name="ActionText"/></Button>
        <Button name="Close"/>
      </InfoPopup>)");
    // The texts are short on purpose, so that a test can tell them apart and see which values were
    // filled in for {0}. A derived fixture may write this file again with its own keys.
    assets.Write("texts/English.txt",
                 "[Language]\nthousands = ,\n[Popups]\nchallenge_dialogue = {0}\n"
                 "[Friends]\nunexpected_error = ?\nfriend_left = {0} left\n"
                 "no_duel = no {0}\n"
                 "challenge_refused = {0} refuses\nfriend_game_error = playing\n"
                 "challenge_withdrawn = {0} gave up\n"
                 "[League]\ncomplete_episodes = ?\nclosed = x\n"
                 "[Lobby]\nreconnecting = Lost\nreconnect_desc = !\nretry = Go\nsorry = Sorry!");
    using Core::Match3::EBoosterType;
    // One default booster of each class, Ice for attack and Hammer for score.
    boosters.SetBoostersResponse(
        {.Boosters = {
             {.Id = EBoosterType::Ice, .Type = Data::BoosterClass::Attack, .IsDefault = true},
             {.Id = EBoosterType::Hammer, .Type = Data::BoosterClass::Score, .IsDefault = true}}});
    // The popup system needs the controller of a loaded scene, so this follows the layouts and
    // comes before any test can show a popup.
    popups.Init(*stage.LoadScene("Start")->Get<Qtr::Popups::PopupsController>());
    server.SetAvailableServers({{"a", 1}});
    server.Connect();
    // Messages are only heard while a frame runs, so the connection gets one before the test
    // begins.
    main.Frame();
  }

  /// The server's message, without a frame to hear it in.
  void Send(const auto& response) {
    // The message is packed and framed as bytes, so the client has to parse it just as it would a
    // real one.
    servers.Send(Qtr::Network::MsgPackParser::Frame(Network::Socket::WriteMessage(response)));
  }
  // Sends the message and runs a frame, so that its listeners have been called when this returns.
  void Hear(const auto& response) {
    Send(response);
    main.Frame();
  }

  /// Whether the last request to the server was this one.
  bool HasSent(const auto& request) const {
    // Compares the end of all bytes received. A request that was followed by another one no longer
    // counts.
    return servers.Received().ends_with(
        Qtr::Network::MsgPackParser::Frame(Network::Socket::WriteMessage(request)));
  }

  /// Notes the signal by this name, with its values.
  template <class TSignal>
  void Note(const std::string& name) {
    // The listener stays as long as `noting` does, so one call is enough for the whole test. A
    // second call for the same signal would note it twice.
    noting += Pennoro::Core::Signals::SignalBus::Get<TSignal>().AddListener(
        [this, name](const auto&... values) {
          // A signal noted as "Coins" that carries 3 and 4 becomes "Coins 3 4"; one without values
          // is just its name.
          notes.push_back(name);
          ((notes.back() += " " + Qorvel::Core::ToText(values)), ...);
        });
  }
  // Empties the list as well, so the next check sees only what has come since.
  std::vector<std::string> TakeNotes() { return std::exchange(notes, {}); }

  Testing::TemporaryAssets assets;
  Testing::SteppedLoop main;
  Engine::Screen screen = Engine::Screen::InMemory(270, 480);
  Qtr::Systems::SceneLoading::SceneLoadingSystem scenes;
  Qtr::Popups::PopupSystem popups;
  Engine::Tweens tweens{main.loop};
  Engine::Stage stage{main.loop};

  Qtr::Network::FakeServers servers;
  Qtr::Network::GameTransportClient client{servers};
  // The fake servers, the client and this service each hold on to the one before, so their order
  // must stay.
  Network::GameService server{client};

  Data::UserDataModel user;
  Data::UserConfigModel config;
  Data::BoostersModel boosters;
  Data::EpisodesModel episodes;
  Data::StreakModel streak;
  Data::LeagueModel league;
  Data::PlayerPreferences preferences{7};
  // Takes the clock and the preferences, so both must be declared above it.
  Data::GameManager match{main.clock, preferences};
  Data::BoosterManager match_boosters;

  Qtr::Tracking::TrackedEvents telemetry;

  std::vector<std::string> notes;
  // Declared after the notes, and so destroyed before them: its listeners write there.
  Engine::Lifetime noting;
};

}  // namespace Glintara::Systems
