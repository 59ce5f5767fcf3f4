/*
 * Plays matches between two random clients and a backend in the same process, and checks the
 * result screen that one of them, Mira, sees. A test steers the backend with text commands, brings
 * a match to its end with Play, Win or Lose, lets the stepped loop run for a chosen time and then
 * reads the screen by paths. Time passes only when the loop is stepped, so the delays in the
 * checks are exact. In the commands, 101 is Mira and 102 is her rival Elodie.
 */
#include <gmock/gmock.h>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/device/local_haptics.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/tap.h"
#include "engine/stage/tweens/tweens.h"
#include "framework/screens/popup_system.h"
#include "game/session/kept_pictures_fixture.h"
#include "game/session/random_client_fixture.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/signals/scene_signals.h"
#include "game/shell/sounds/audio_system.h"
#include "game/systems/challenge_system.h"
#include "game/systems/friends_system.h"
#include "game/systems/game_end_state_system.h"
#include "game/systems/league_system.h"
#include "game/systems/user_info_update_system.h"
#include "game/systems/user_ui_system.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"

namespace Glintara::Views::Game {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Core::Match3::Dice;

/// A player who makes random moves, and sees the screen with the result.
class ClientWithResult final : public RandomClient {
 public:
  ClientWithResult(Servers::Backend& backend, int player, Dice& dice, Stage& stage)
      : RandomClient(backend, player, dice), _stage(stage) {
    // The tests that play in a league give Mira 500 trophies, the upper bound of the third entry.
    _episodes.SetEpisodes({{}, {}, {.TrophyUpper = 500}});
  }
  // The body of a destructor runs before the members are destroyed, so the screen goes while the
  // models and systems it reads still exist.
  ~ClientWithResult() override {
    if (_screen) _screen->DestroyNow();
  }

  const Object& Screen() const { return *_screen; }
  bool Sees(std::string_view path) const { return _screen->Child(path)->IsShown(); }
  std::string Reads(std::string_view path) const {
    return _screen->Child(path)->Get<Text>()->GetText();
  }

 private:
  // A screen is made for the end scene alone. In other scenes there is none to look at, so Screen,
  // Sees and Reads are for use after RunUntil("GameEndScene") or a change to that scene.
  void OpenScene() override {
    if (_screen) _screen->Destroy();
    RandomClient::OpenScene();
    if (Scene() == "GameEndScene") _screen = Template(Scene()).Make(_stage.Root());
  }

  Stage& _stage;
  Data::BoostersModel _boosters;
  Data::EpisodesModel _episodes;
  Data::LeagueModel _league;
  Systems::FriendsSystem _friends{{}};
  Systems::ChallengeSystem _challenges;
  Systems::UserInfoUpdateSystem _user_info;
  Systems::GameEndStateSystem _game_end;
  Systems::UserUISystem _user_ui;
  Systems::LeagueSystem _leagues;
  Ref<Object> _screen;
  // Carries out the change of scene that the screen asks for by signal, for instance when Exit is
  // tapped. As the last member it is destroyed first, before the systems above.
  const Handle _scene_change =
      Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().AddListener(
          [this](const std::string& scene) { ChangeScene(scene); });
};

class GameEndTest : public testing::Test {
 protected:
  GameEndTest() {
    drawing.SetWatched(false);
    popups.Init(
        *stage.LoadScene("StartScene")->Child("Popups")->Get<Qtr::Popups::PopupsController>());
  }

  // Plays a match through to its last move, so both have real scores. Win and Lose are quicker:
  // one of the two leaves the table and the other wins.
  void Play(const char* trophies = "10") {
    backend.Steer(std::string("set 101 trophies ") + trophies);
    SitDown();
    elodie.SetWatching(true);  // so that Mira wins
    RunUntil("GameEndScene");
  }
  void Win() {
    SitDown();
    elodie.Leave();
    RunUntil("GameEndScene");
  }
  void Lose() {
    SitDown();
    mira.Leave();
    RunUntil("GameEndScene");
  }

  // Both must be in the lobby before they search. The multiplier is cached before the match
  // because the result screen reads the cached one afterwards. Balances have to be steered before
  // this call if the shown counters are to start from them.
  void SitDown() {
    RunUntil("LobbyScene");
    Systems::UserUISystem::Current().Initialize();
    Data::LeagueModel::Current().CacheActiveMultiplier();
    mira.Search();
    elodie.Search();
    RunUntil("GameScene");
  }

  // Steps both clients until they are in the scene together, for at most 30,000 frames of 0.05 s,
  // which is 1,500 s on the loop's clock. FAIL leaves only this function, so a test goes on after
  // it.
  void RunUntil(const std::string& scene) {
    for (int frame = 0; frame < 30'000; ++frame) {
      main.Frame(0.05s);
      elodie.Update();
      mira.Update();
      if (mira.Scene() == scene && elodie.Scene() == scene) return;
    }
    FAIL() << "Nobody comes to " << scene;
  }

  // Runs the loop for 0.6 s after the tap, which counts towards the times that a test measures.
  void Tap(const Object& scene, std::string_view path) {
    Testing::Tap(*scene.Child(path));
    main.Run(0.6s);
  }
  void ChooseBoosters(const char* button) {
    ASSERT_TRUE(popups.CurrentPopup());
    Tap(popups.CurrentPopup()->Owner(), button);
  }

  // The order of the members matters: the loop comes first because most of the others are built on
  // it, and Mira comes after the backend, the dice and the stage that she is given.
  Testing::SteppedLoop main;
  Screen screen = Screen::InMemory(1080, 1920);
  LocalHaptics haptics;
  Data::UserConfigModel settings;
  Touches touches{main.loop};
  Tweens tweens{main.loop};
  Drawing drawing{main.loop, screen};

  Dice dice{6};
  Servers::Backend backend{main.clock, main.random};
  RandomClient elodie{backend, 102, dice};
  // The current objects are Mira's.
  std::optional<TaskCompletionSource<void>> making;  // until popups can be made; none: at once
  // Without a value in making, a popup is made at once. After making.emplace() it waits for
  // SetResult, which lets a test change things while a popup is on its way.
  Qtr::Popups::PopupSystem popups{
      [this](const auto&) { return making ? making->Task() : Task<>::Done(); }};
  Stage stage{main.loop};
  ClientWithResult mira{backend, 101, dice, stage};

  KeptPictures pictures{main.loop, drawing, screen,
                        [this] { return mira.Scene() == "GameEndScene"; }};
};

TEST_F(GameEndTest, AWinIsCountedAndFliesToTheRest) {
  backend.Steer("set 101 coins 1490 trophies 10 streak 2");
  Win();
  // RunUntil returns as soon as the screen is open, while ShowRewards still waits its 0.75 s after
  // a win.
  EXPECT_TRUE(mira.Sees("Won/Banner") && !mira.Sees("Rewards")) << "the verdict comes first";
  const Object& banner = *mira.Screen().Child("Won/Banner");
  // The width is checked in every frame, since an animation can be larger on its way than at its
  // end. 1080 is the width of the screen in memory.
  for (const auto end = main.clock.RealTime() + 8s; main.clock.RealTime() < end; main.Frame()) {
    ASSERT_LT(banner.Scale().x * banner.Size().x, 1080) << "it never leaves the screen";
  }
  EXPECT_TRUE(mira.Sees("Won"));
  EXPECT_EQ(mira.Reads("Won/Banner/Words"), "You won!");
  EXPECT_FALSE(mira.Sees("Lost"));
  EXPECT_EQ(mira.Reads("Rewards/Title"), "You earned");
  // A base of 10 doubled by the streak gives +20. That takes the trophies from 10 to 30, and 100
  // coins take 1,490 to 1,590.
  EXPECT_EQ(mira.Reads("Rewards/Trophies/Amount"), "+20");
  EXPECT_EQ(mira.Reads("Rewards/Trophies/StreakBadge/Multiplier"), "×2");
  EXPECT_EQ(mira.Reads("Rewards/Coins/Amount"), "+100");
  // These are the numbers of the server.
  EXPECT_EQ(Data::UserDataModel::Current().Trophy(), 30);
  EXPECT_EQ(mira.Reads("Header/Trophies/Count"), "30");
  EXPECT_EQ(mira.Reads("Header/Coins/Count"), "1,590");
}

TEST_F(GameEndTest, TheWinnerStandsInTheLightWithTheirOwnPoints) {
  Play();
  main.Run(4s);
  const Data::GameData& match = mira.Match().Data();
  ASSERT_GT(match.MyScore(), match.TheirScore());
  const auto points = [this](const char* path) {
    std::string text = mira.Reads(path);
    // std::stoi stops at the first character that is no digit, so "1,590" would be read as 1 with
    // its comma.
    std::erase(text, ',');
    return std::stoi(text);
  };
  EXPECT_EQ(mira.Reads("Won/Winner/Name"), match.MyPlayerInfo().Name);
  EXPECT_EQ(points("Won/Winner/Score"), match.MyScore());
  EXPECT_EQ(mira.Reads("Won/Loser/Name"), Systems::ChallengeSystem::Current().RivalName());
  EXPECT_EQ(points("Won/Loser/Score"), match.TheirScore());
  for (const char* seen : {"Won/Banner", "Won/Winner/Crown"}) EXPECT_TRUE(mira.Sees(seen)) << seen;
  EXPECT_EQ(mira.Screen().Child("Won/Winner/Light")->Get<CanvasGroup>()->Alpha(), 1);
}

TEST_F(GameEndTest, WhoLeavesEarlySeesElsewhereWhatTheWinHasBrought) {
  for (const Seconds moment : {0.5s, 2.2s}) {  // before anything flies, and meanwhile
    // The balances are set anew in both rounds, because the win of the first round has added to
    // them.
    backend.Steer("set 101 coins 1490 trophies 10");
    Win();
    main.Run(moment);
    EXPECT_EQ(mira.Reads("Header/Trophies/Count"), "10");
    mira.ChangeScene("LobbyScene");
    elodie.ChangeScene("LobbyScene");
    RunUntil("LobbyScene");
    main.Frame();
    // When the screen is disabled it emits AnimationCompletedSignal for trophies and coins. That
    // is how the shown counters catch up with the balance although the flights were cut short.
    EXPECT_EQ(Systems::UserUISystem::Current().Trophy(), Data::UserDataModel::Current().Trophy());
    EXPECT_EQ(Systems::UserUISystem::Current().Coin(), Data::UserDataModel::Current().Coins());
  }
}

TEST_F(GameEndTest, ALossCostsNoMoreThanThereIs) {
  backend.Steer("set 101 trophies 4");
  Lose();
  main.Run(4s);
  EXPECT_TRUE(mira.Sees("Lost"));
  EXPECT_EQ(mira.Reads("Rewards/Title"), "You lost");
  // The loss is limited to the 4 trophies that Mira has, so the header ends at 0. The sign is the
  // minus that ShowAmount writes, not a hyphen.
  EXPECT_EQ(mira.Reads("Rewards/Trophies/Amount"), "−4");
  EXPECT_FALSE(mira.Sees("Rewards/Coins"));
  EXPECT_EQ(mira.Reads("Header/Trophies/Count"), "0");
  // Lose lets Mira herself leave, hence this reason and not the one about the rival.
  EXPECT_EQ(mira.Reads("Rematch/Closed"), "You have left the table.");
  EXPECT_EQ(mira.Reads("Lost/Banner/Words"), "Next time!");
}

TEST_F(GameEndTest, AWinInALeagueBringsBatteries) {
  // Index 1 stands for ×2 and index 2 for ×3, so the 20 that become +40 here become +60 in the
  // next test.
  backend.Steer("set 101 trophies 500 league 1 multiplier_index 1");
  Win();
  main.Run(8s);
  EXPECT_EQ(mira.Reads("Rewards/Trophies/Amount"), "+40");
  EXPECT_EQ(mira.Reads("Rewards/Trophies/LeagueBadge/Multiplier"), "×2");
}

/// The game was started anew in the middle of the match, and has no idea of its multiplier.
TEST_F(GameEndTest, BatteriesAreThoseThatTheServerHasCounted) {
  backend.Steer("set 101 trophies 500 league 1 multiplier_index 2");
  SitDown();
  // SitDown has cached the multiplier already. Reset drops it, and caching again finds nothing to
  // keep, so the ×3 in +60 has to come from the server's count.
  Data::LeagueModel::Current().Reset();
  Data::LeagueModel::Current().CacheActiveMultiplier();
  elodie.Leave();
  RunUntil("GameEndScene");
  main.Run(8s);
  EXPECT_EQ(mira.Reads("Rewards/Trophies/Amount"), "+60");
}

TEST_F(GameEndTest, BatteriesWaitUntilTheServerHasCountedThem) {
  backend.Steer("set 101 trophies 500 league 1");
  Win();
  // Taking the result out of the model leaves the screen without a number of batteries. Coins
  // don't depend on it and are shown regardless.
  Data::LeagueModel::Current().TryConsumeWinResult();  // as if it hadn't come yet
  main.Run(5s);
  EXPECT_TRUE(mira.Sees("Rewards/Coins"));
  EXPECT_FALSE(mira.Sees("Rewards/Trophies"));
  // The count arrives as a raw message while the screen is open, and the row has to appear without
  // the screen being opened again.
  backend.Steer("send 101 00 00 00 07 94 CD 1B 5D 00 01 0A");
  main.Run(2s);
  EXPECT_TRUE(mira.Sees("Rewards/Trophies"));
}

TEST_F(GameEndTest, ALostMultiplierCanBeBoughtBack) {
  // The price is 300, so 299 coins are one too few and the first tap on Save must leave the popup
  // open.
  backend.Steer("set 101 coins 299 trophies 500 episode 2 league 1 multiplier_index 2");
  Lose();
  main.Run(3s);
  const auto& league = Data::LeagueModel::Current();
  const auto offer = popups.CurrentPopup();
  ASSERT_TRUE(offer);
  EXPECT_EQ(offer->Owner().Child("CurrentText")->Get<Text>()->GetText(), "×3");
  EXPECT_EQ(offer->Owner().Child("Price")->Get<Text>()->GetText(), "300");
  Tap(offer->Owner(), "Save");
  EXPECT_TRUE(offer) << "a coin is missing";

  backend.Steer("set 101 coins 300");
  main.Run(0.5s);
  // The answer is held back, so the checks right after the tap show what the client does before it
  // comes: the popup closes and the multiplier counts. Those after 3 s more show that the answer
  // keeps it, and that 300 coins less 300 leave 0.
  backend.Steer("delay 101 2000");
  Tap(offer->Owner(), "Save");
  EXPECT_FALSE(offer);
  EXPECT_EQ(league.TryGetActiveMultiplierData()->Multiplier, 3) << "the next match counts it";
  main.Run(3s);
  EXPECT_EQ(league.TryGetActiveMultiplierData()->Multiplier, 3);
  EXPECT_EQ(Data::UserDataModel::Current().Coins(), 0);
}

TEST_F(GameEndTest, WhoCannotBuyTheMultiplierBackReadsSoAndKeepsTheCoins) {
  backend.Steer("set 101 coins 300 trophies 500 episode 2 league 1 multiplier_index 2");
  Lose();
  main.Run(3s);
  // The purchase is refused this time. A popup is on show afterwards, and once it is closed the
  // multiplier is back at 1 with the coins untouched.
  backend.Steer("answer 101 7002 9999");
  Tap(popups.CurrentPopup()->Owner(), "Save");
  main.Run(1s);
  ASSERT_TRUE(popups.CurrentPopup());
  Tap(popups.CurrentPopup()->Owner(), "Close");
  EXPECT_FALSE(popups.CurrentPopup());
  EXPECT_EQ(Data::LeagueModel::Current().TryGetActiveMultiplierData()->Multiplier, 1);
  EXPECT_EQ(Data::UserDataModel::Current().Coins(), 300);
}

TEST_F(GameEndTest, AnOfferThatComesTwiceIsShownOnceAndNotToThoseWhoLeave) {
  const auto offer = [this] {  // the server offers the second multiplier for 200 coins
    backend.Steer("send 101 00 00 00 08 94 CD 1B 5A 00 01 CC C8");
    main.Run(1s);
  };
  // No multiplier_index is set, so the loss brings no offer of its own and the two sent below are
  // the only ones.
  backend.Steer("set 101 trophies 500 episode 2 league 1");
  Lose();
  main.Run(3s);
  EXPECT_FALSE(popups.CurrentPopup());
  offer();
  offer();
  ASSERT_TRUE(popups.CurrentPopup());
  Tap(popups.CurrentPopup()->Owner(), "Close");
  main.Run(1s);
  EXPECT_FALSE(popups.CurrentPopup());

  Tap(mira.Screen(), "Exit");
  // Leave has ended the listener and cleared the waiting offers, so this one opens nothing here.
  // The league model keeps the response.
  offer();
  EXPECT_FALSE(popups.CurrentPopup());
  EXPECT_TRUE(Data::LeagueModel::Current().SaveMultiplierResponse()) << "for the lobby";
}

TEST_F(GameEndTest, AnOfferGoesWithTheConnection) {
  backend.Steer("set 101 trophies 500 episode 2 league 1 multiplier_index 2");
  Lose();
  main.Run(3s);
  ASSERT_TRUE(popups.CurrentPopup());
  // When the connection is lost, the controller pauses its offers, and the one on show has to
  // disappear too.
  backend.Steer("cut 101");
  main.Run(1s);
  EXPECT_FALSE(popups.CurrentPopup()) << "the server repeats it later";
}

TEST_F(GameEndTest, AMultiplierIsOfferedOnceAndOnlyUntilTheNextMatch) {
  const auto& league = Data::LeagueModel::Current();
  const auto lose = [&] {
    backend.Steer("set 101 coins 900 trophies 500 episode 2 league 1 multiplier_index 1");
    Lose();
    main.Run(3s);
    ASSERT_TRUE(popups.CurrentPopup());
    // While the offer is open, the lost ×2 still counts as active. Closing the popup gives it up,
    // and the value falls to 1.
    EXPECT_EQ(league.TryGetActiveMultiplierData()->Multiplier, 2);
  };
  lose();
  Tap(popups.CurrentPopup()->Owner(), "Close");
  EXPECT_FALSE(popups.CurrentPopup());
  EXPECT_FALSE(league.SaveMultiplierResponse());
  EXPECT_EQ(league.TryGetActiveMultiplierData()->Multiplier, 1);

  mira.ChangeScene("LobbyScene");
  elodie.ChangeScene("LobbyScene");
  lose();
  // This time the offer is left unanswered. The next match must end it just as closing did: no
  // popup, a multiplier of 1 and all 900 coins still there.
  mira.ChangeScene("LobbyScene");
  elodie.ChangeScene("LobbyScene");
  SitDown();
  main.Run(1s);
  EXPECT_FALSE(popups.CurrentPopup());
  EXPECT_EQ(league.TryGetActiveMultiplierData()->Multiplier, 1);
  EXPECT_EQ(Data::UserDataModel::Current().Coins(), 900);
}

TEST_F(GameEndTest, TheTutorialLeadsToTheLobby) {
  RunUntil("LobbyScene");
  auto& match = Data::GameManager::Current();
  // No match is played here. The session is marked as a finished tutorial and the end scene is
  // opened directly, so OnEnable takes its tutorial branch.
  match.SetSessionAsTutorial();
  match.EndTutorial();
  mira.ChangeScene("GameEndScene");
  mira.Update();
  main.Run(3s);
  EXPECT_TRUE(mira.Sees("Won"));
  EXPECT_TRUE(mira.Sees("Lesson"));
  for (const char* hidden : {"Header", "Rewards", "Rematch/Button", "Exit"}) {
    EXPECT_FALSE(mira.Sees(hidden)) << hidden;
  }
  Tap(mira.Screen(), "Start");
  // The tap makes Leave emit the change of scene; the client is updated once more before its scene
  // is checked.
  mira.Update();
  EXPECT_EQ(mira.Scene(), "LobbyScene");
}

TEST_F(GameEndTest, ARematchIsPlayedAtTheSameTable) {
  using Core::Match3::EBoosterType;
  backend.Steer("set 101 booster-13 1");
  auto& boosters = Data::BoostersModel::Current();
  // There is one default booster for each of the two classes, so the player has a choice without
  // picking any. Lightning is the score booster expected in the rematch below.
  boosters.SetBoostersResponse(
      {.Boosters = {
           {.Id = EBoosterType::Ice, .Type = Data::BoosterClass::Attack, .IsDefault = true},
           {.Id = EBoosterType::Lightning, .Type = Data::BoosterClass::Score, .IsDefault = true}}});
  Play();
  main.Run(2s);
  EXPECT_FALSE(mira.Sees("Rematch/News"));
  // The sounds are set up after the first match, so what is heard comes from the result screen and
  // not from the game.
  Sounds sounds;
  Systems::Audio::AudioSystem audio{sounds, settings};
  std::vector<std::string> heard;
  const Handle listening =
      sounds.OnStarted([&](std::string_view name) { heard.emplace_back(name); });
  elodie.AskForRematch();
  main.Run(0.5s);
  EXPECT_TRUE(mira.Sees("Rematch/News")) << "the rival waits";
  EXPECT_THAT(heard, testing::Contains("rematch"));
  // Elodie has asked already, so Mira's choice completes the agreement and the next scene is the
  // game, without a search in the lobby.
  Tap(mira.Screen(), "Rematch/Button");
  ChooseBoosters("Play");
  RunUntil("GameScene");
  EXPECT_FALSE(mira.Match().IsGameOver());
  EXPECT_EQ(mira.Boosters().Mine.Selected().Score, EBoosterType::Lightning);

  RunUntil("GameEndScene");
  main.Run(2s);
  // Nobody has left the table after this match, so Leave also sends a LeaveTableRequest.
  Tap(mira.Screen(), "Exit");
  main.Run(0.1s);
  mira.Update();
  EXPECT_EQ(mira.Scene(), "LobbyScene");
  // Mira has left the table, so both can begin another match.
  mira.Search();
  elodie.Search();
  RunUntil("GameScene");
}

TEST_F(GameEndTest, ARematchIsOfferedForAWhile) {
  Play();
  main.Run(0.2s);
  EXPECT_EQ(mira.Reads("Rematch/Seconds"), "19");
  main.Run(2s);
  Tap(mira.Screen(), "Rematch/Button");
  const Object& time_left = *popups.CurrentPopup()->Owner().Child("TimeLeft/Seconds");
  EXPECT_EQ(time_left.Get<Text>()->GetText(), mira.Reads("Rematch/Seconds"));
  EXPECT_TRUE(time_left.IsShown());
  ChooseBoosters("Play");
  // Together with the two taps of 0.6 s, 0.2 + 2 + 15.8 s make 19.2 s since the screen opened.
  // That fits a countdown from 20 s with the fraction cut off: 19.8 reads "19" and 0.8 reads "00".
  main.Run(15.8s);
  EXPECT_EQ(mira.Reads("Rematch/Seconds"), "00");
  main.Run(2s);
  EXPECT_FALSE(mira.Sees("Rematch/Button"));
  EXPECT_EQ(mira.Reads("Rematch/Closed"), "No rematch this time.");
  // The rival can ask for a little longer. Both have done so now, and the rematch comes.
  elodie.AskForRematch();
  RunUntil("GameScene");
}

TEST_F(GameEndTest, WhoeverPutsThePhoneAsideIsTakenIntoNoRematch) {
  Play();
  main.Run(2s);
  Tap(mira.Screen(), "Rematch/Button");
  ChooseBoosters("Play");
  // In the test before, the rival asks at about 21 s and the rematch still comes. After 40 s
  // Mira's own request must no longer count, or she would be drawn into a match unasked.
  main.Run(40s);
  EXPECT_EQ(mira.Reads("Rematch/Closed"), "No rematch this time.") << "and nobody has left";
  elodie.AskForRematch();
  main.Run(1s);
  mira.Update();
  EXPECT_EQ(mira.Scene(), "GameEndScene");
}

TEST_F(GameEndTest, WithoutARivalThereIsNoRematch) {
  Play();
  main.Run(2s);
  Tap(mira.Screen(), "Rematch/Button");
  EXPECT_TRUE(popups.CurrentPopup());
  // Mira is choosing boosters when the rival's connection ends, so the open popup has to close
  // along with the offer.
  backend.Steer("cut 102");
  main.Run(1s);
  EXPECT_FALSE(popups.CurrentPopup()) << "there is nothing to choose boosters for";
  EXPECT_FALSE(mira.Sees("Rematch/Button"));
  EXPECT_EQ(mira.Reads("Rematch/Closed"), "Your rival has left the table.");
}

TEST_F(GameEndTest, BoostersDontOpenForARematchThatIsOff) {
  Play();
  main.Run(2s);
  // Must come before the tap: the popup is then requested but not yet made when the rival goes,
  // unlike in the test above.
  making.emplace();
  Tap(mira.Screen(), "Rematch/Button");
  backend.Steer("cut 102");
  main.Run(0.1s);
  making->SetResult();
  // Every frame is checked, so a popup that opens just for a moment is noticed as well.
  for (int frame = 0; frame < 60; ++frame) {
    main.Frame();
    ASSERT_FALSE(popups.CurrentPopup());
  }
}

/// A new connection leads the player to the lobby.
TEST_F(GameEndTest, BoostersForARematchDoNotFollowThePlayerToTheLobby) {
  Play();
  main.Run(2s);
  Tap(mira.Screen(), "Rematch/Button");
  EXPECT_TRUE(popups.CurrentPopup());
  // The scene changes without a tap on Exit, so Leave doesn't run, and the popup has to go all the
  // same.
  mira.ChangeScene("LobbyScene");
  mira.Update();
  main.Run(1s);
  EXPECT_FALSE(popups.CurrentPopup());
}

TEST_F(GameEndTest, AScreenThatHasGoneHearsNoMoreOfTheRival) {
  const Testing::ConsoleTexts texts;
  Play();
  main.Run(2s);
  making.emplace();
  Tap(mira.Screen(), "Rematch/Button");
  // Opening the same scene again destroys the first screen while its popup is still being made.
  // The rival's leaving and the finished popup both come afterwards, and neither may reach the
  // destroyed objects.
  mira.ChangeScene("GameEndScene");  // anew
  mira.Update();
  main.Frame();
  backend.Steer("cut 102");
  main.Run(1s);
  making->SetResult();
  EXPECT_EQ(std::ranges::count(texts, "It has been destroyed."), 0);
}

TEST_F(GameEndTest, WhoHasReachedAnotherEpisodeGoesToTheLobby) {
  // From 45 trophies the win leads to another episode; from the usual 10 it doesn't, and the
  // rematch is offered.
  Play("45");
  main.Run(2s);
  EXPECT_TRUE(mira.Sees("Won"));
  EXPECT_FALSE(mira.Sees("Rematch/Button"));
  EXPECT_EQ(mira.Reads("Rematch/Closed"), "Something new is waiting in the lobby!");
  // Mira counts as having left the table without tapping Exit, so Leave will send no request for
  // it later.
  EXPECT_TRUE(Data::GameManager::Current().DidPlayerLeaveTable());
}

TEST_F(GameEndTest, WhoWasInALeagueBeforeIsOfferedARematch) {
  // Play steers the trophies itself, so only the episode and the league are set here. Being in
  // both already, Mira reaches nothing new with this win and keeps the offer.
  backend.Steer("set 101 episode 2 league 1");
  Play("500");
  main.Run(2s);
  EXPECT_TRUE(mira.Sees("Won"));
  EXPECT_TRUE(mira.Sees("Rematch/Button"));
}

TEST_F(GameEndTest, AStartThatFailsIsNone) {
  Play();
  main.Run(2s);
  // The server reports a start that has failed. The player must stay on the result screen, and the
  // button for the rematch goes.
  backend.Steer("send 101 00 00 00 03 92 05 03");
  main.Run(0.5s);
  mira.Update();
  EXPECT_EQ(mira.Scene(), "GameEndScene");
  EXPECT_FALSE(mira.Sees("Rematch/Button"));
}

}  // namespace
}  // namespace Glintara::Views::Game
