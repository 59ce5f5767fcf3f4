/*
 * Runs the scripted duel as one long coroutine, which OnStart begins once it has found the match
 * above this component. Its steps either explain something and wait for a tap, or guide the player
 * to one move, and then a named entry of the "FirstDuel" script is played through the flow of the
 * table. The lesson view darkens the screen and points, while the board reports when the allowed
 * move is done. Teach stores the time left before a lesson, and OnUpdate puts it back in each
 * frame while the lesson is active. Both the end of Run and Leave mark the tutorial as complete.
 */
#include <string_view>
#include <utility>

#include "core/json/json.h"
#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/storage/text_resource.h"
#include "engine/storage/texts.h"
#include "game/match3/moves/booster_type.h"
#include "game/session/game_controller.h"
#include "game/shell/info_popup.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/signals/scene_signals.h"
#include "game/tracking/session_tracking.h"
#include "game/tutorial/lesson_view.h"

namespace Glintara::Tutorial {

using namespace Engine;
using namespace Core::Match3;
using namespace Views::Game;
using namespace Views::Popup;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Core::JsonUtil::JsonObject;

namespace {

/// A new player's first duel. The rival and the stones follow a script, and so does the player: at
/// each step, the one move that it needs is all that the board takes. No server knows of it.
class Tutorial final : public Component {
 protected:
  void OnStart() override {
    _table = Owner().GetInParents<GameController>();
    if (!_table) return;  // without a match on the screen, there is no tutorial
    _lesson->SetTable(_table->Owner());
    _board = _table->Owner().Child("Board")->Get<BoardController>();
    // Touches go through the veil to the board, which only allows the move of the lesson.
    _board->Owner().Child("Touch")->Get<TouchArea>()->SetSorting(Sorting{SortingLayer::UI, 11});
    // The script has to be in place before Run starts, since Play looks up its lists of numbers
    // here by name.
    _moves = *Qorvel::Core::JsonUtil::Json::Deserialize(TextResource("FirstDuel").value())
                  .As<JsonObject>();
    // The handler captures this, so the subscription is tied to the life of the component.
    UntilDestroyed() += _exit->OnClick([this] { AskWhetherToLeave(); });
    Run();
  }

  /// Stops the clock of the turn during a lesson.
  void OnUpdate() override {
    // Without a match, OnStart has returned early and there is neither a clock to hold nor a
    // lesson to follow.
    if (!_table) return;
    // The button fades as the veil darkens: a veil of 0.7 leaves it an alpha of 0.3.
    _exit->Owner().Get<CanvasGroup>()->SetAlpha(1 - _lesson->Veil());
    // Starting the clock anew with the same value in each frame keeps it from running down.
    if (_lesson->Owner().IsActive()) _table->Flow().Time().Start(_time_left);
  }

 private:
  // The turn changes four times: three times through GiveTurn and once directly before the last
  // lesson. The player has the first and third turns, the rival the second and fourth.
  Task<> Run() {
    co_await _table->Open();
    _exit->Owner().SetActive(true);
    StartTurn();
    co_await Delay(0.5s);
    co_await IntroduceTable();
    co_await TeachMoves();
    co_await TeachAttack();
    GiveTurn();
    co_await FollowRival();
    GiveTurn();
    co_await TeachPowerUps();
    GiveTurn();
    co_await FollowRivalsLastTurn();

    // Not GiveTurn, because no clock and no further move should start after the rival's last turn.
    _match.ChangeTurn();
    co_await Explain({.Text = "ready", .Height = 400});
    _exit->SetInteractable(false);  // it can still be seen until the next scene is there
    _match.EndTutorial();
    Tracking::TutorialLobbyTrackingHelper::End();
    FirstTimeConfig::CompleteTutorial();
    SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::GameEnd);
  }

  /// The meters of the boosters, and the points.
  Task<> IntroduceTable() {
    // All four lessons are marked as followed, even the last one, because the first guided swipe
    // comes next. So the veil stays through the pauses between them.
    co_await Explain({.Text = "score_booster",
                      .Height = 40,
                      .Stones = StonesOf(EItemType::Blue),
                      .Parts = {"You/ScoreBooster"},
                      .IsFollowed = true});
    co_await Delay(0.2s);
    co_await Explain({.Text = "attack_booster",
                      .Height = 40,
                      .Stones = StonesOf(EItemType::Red),
                      .Parts = {"You/Attack"},
                      .IsFollowed = true});
    co_await Delay(0.2s);
    co_await Explain({.Text = "defence_booster",
                      .Height = 40,
                      .Stones = StonesOf(EItemType::Yellow),
                      .Parts = {"You/Defence"},
                      .IsFollowed = true});
    co_await Delay(0.2s);
    co_await Explain({.Text = "points",
                      .Height = 1200,
                      .Parts = {"Rival", "You/Avatar", "You/Name", "You/Score"},
                      .HasBanner = true,
                      .IsFollowed = true});
    co_await Delay(0.5s);
  }

  Task<> TeachMoves() {
    // Tiles are numbered row by row from the lowest row, eight to a row: 35 is 4 * 8 + 3, and 27
    // is 3 * 8 + 3, just below it. These numbers fit the board as the script leaves it at this
    // point, so a change to the script's moves means checking the tiles of the later lessons, too.
    co_await GuideSwipe(
        {.Text = "match_blue", .Height = 1050, .Tiles = TileSet::Of(26, 27, 28, 35)}, 35, 27);
    co_await Play("match_blue");
    co_await Delay(0.2s);
    co_await GuideToBooster("You/ScoreBooster", {.Text = "use_score_booster", .Height = 200});
    // These are the eight tiles of column 6. Whichever of them is tapped, the script plays the
    // same "lightning".
    co_await GuideTap({.Text = "choose_column",
                       .Height = 40,
                       .Tiles = TileSet::Of(6, 14, 22, 30, 38, 46, 54, 62)});
    co_await Delay(0.1s);
    co_await Play("lightning");
    co_await Delay(0.2s);
    co_await GuideSwipe({.Text = "match_red", .Height = 40, .Tiles = TileSet::Of(27, 35, 43, 51)},
                        51, 43);
    co_await Play("match_red");
    co_await Delay(0.2s);
    // The player only reads this one: after the tap, the script merges the square without a move.
    co_await Explain({.Text = "square_match", .Height = 830, .Tiles = TileSet::Of(19, 20, 27, 28)});
    co_await Delay(0.2s);
    co_await Play("merge_square");
    co_await Delay(1.5s);
    co_await GuideSwipe(
        {.Text = "match_yellow", .Height = 40, .Tiles = TileSet::Of(52, 53, 54, 60)}, 60, 52);
    co_await Play("match_yellow");
    co_await Delay(0.2s);
  }

  Task<> TeachAttack() {
    // Has to come before the lesson, so that Teach stores the time of the attack and not what was
    // left of the turn.
    StartAttack();
    co_await Delay(0.5s);
    co_await GuideToBooster("You/Attack",
                            {.Text = "use_attack_booster", .Height = 200, .Parts = {"Timer"}});
    // GuideToBooster only waits for the click on the button, so the board is told here which
    // booster the next tap is for.
    _board->EnableUseBoosterState(EBoosterType::Ice);
    co_await GuideTap({.Text = "choose_tile", .Height = 700, .Tiles = TileSet::Of(20)});
    co_await Play("ice");
    co_await Delay(0.8s);
  }

  Task<> FollowRival() {
    // The player's only part in this turn is to tap the two explanations away; the moves come from
    // the script.
    co_await Explain({.Text = "rival_turn", .Height = 400});
    co_await Delay(1.4s);
    co_await Play("rival_match_red");
    co_await Delay(1.5s);
    co_await Play("rival_match_green");
    co_await Delay(1s);
    StartAttack();
    co_await Play("ice_melts");
    co_await Delay(1s);
    co_await Play("rival_ice");
    co_await Delay(0.8s);
    co_await Explain({.Text = "shield", .Height = 900, .Parts = {"You/Defence"}});
    // The shield is used from here, on the player's own side, and not by a tap on its button. The
    // announcement is awaited before the ice melts on the board.
    Data::BoosterManager::Current().Mine.Use(EBoosterType::Shield);
    co_await _table->Announce(MatchNews::ShieldBlocks);
    co_await Play("rival_ice_melts");
    co_await Delay(1s);
  }

  Task<> TeachPowerUps() {
    co_await Delay(1s);
    co_await GuideTap({.Text = "tap_power_up", .Height = 900, .Tiles = TileSet::Of(20)});
    co_await Play("propeller");
    co_await Delay(1s);
    co_await GuideSwipe({.Text = "match_more", .Height = 250, .Tiles = TileSet::Of(58, 59, 60, 61)},
                        58, 59);
    co_await Play("match_pink");
    co_await Delay(0.3s);
  }

  Task<> FollowRivalsLastTurn() {
    // No lesson is shown in this turn, so the clock that GiveTurn has started isn't put back and
    // runs on. The pauses alone add up to 4.5 seconds.
    co_await Delay(0.6s);
    co_await Play("rival_match_blue");
    co_await Delay(1s);
    co_await Play("rival_line_bomb");
    co_await Delay(1s);
    co_await Play("rival_rocket");
    co_await Delay(1.5s);
    co_await Play("rival_match_orange");
    co_await Delay(0.4s);
  }

  Task<> AskWhetherToLeave() {
    Texts& texts = Texts::Current();
    const auto popup = co_await ShowInfo({.Title = texts.Get("Tutorial/leave_title"),
                                          .Description = texts.Get("Tutorial/leave_text"),
                                          .ActionButtonText = texts.Get("Tutorial/leave")},
                                         {}, CancelOnDestroy());
    // If no popup could be shown, the player leaves without being asked. With a popup, only its
    // action button leads out, and any other answer leaves the duel as it is.
    if (!popup || co_await popup->Answer() == InfoAnswer::Action) Leave();
  }

  /// Skips the rest of the tutorial.
  void Leave() {
    Owner().DestroyNow();  // a lesson may need the match
    _match.CompleteTutorial();
    FirstTimeConfig::CompleteTutorial();
    if (_table) _table->ChangeScene(Scenes::Lobby);
  }

  // The lessons.

  Task<> Explain(Lesson lesson) {
    co_await Teach(std::move(lesson));
    co_await _lesson->WaitForTap();
    _lesson->Hide();
  }

  /// Ends when the player has swapped these two, in either direction.
  Task<> GuideSwipe(Lesson lesson, int from, int to) {
    co_await Teach(std::move(lesson));
    _lesson->PointFromTo(from, to);
    co_await TakeMove(TileSet::Of(from, to));
  }

  /// Ends when the player has tapped one of the lesson's tiles.
  Task<> GuideTap(Lesson lesson) {
    // Copied before the lesson is moved away, because the tiles are needed again for the hand and
    // for the allowed move.
    const TileSet tiles = lesson.Tiles;
    co_await Teach(std::move(lesson));
    _lesson->PointAtTile(tiles.Highest());
    co_await TakeMove(tiles);
  }

  Task<> GuideToBooster(std::string path, Lesson lesson) {
    // The look-up comes before the path is moved into the lesson, where it keeps the button
    // bright.
    const Object& booster = *_table->Owner().Child(path);
    lesson.Parts.push_back(std::move(path));
    co_await Teach(std::move(lesson));
    _lesson->PointAtBooster(booster);
    bool is_tapped = false;
    // The callback refers to a local flag, so its handle lives in this coroutine, too, and ends
    // with it.
    const Handle tap = booster.Get<Button>()->OnClick([&] { is_tapped = true; });
    co_await Until([&] { return is_tapped; });
    _lesson->Hide();
  }

  Task<> TakeMove(TileSet allowed_tiles) {
    bool is_done = false;
    // Listens before the tiles are allowed, so that even a move made at once is noticed.
    const Handle move = _board->OnAllowedMoveDoneInTutorial([&] { is_done = true; });
    _board->SetAllowedTiles(allowed_tiles);
    co_await Until([&] { return is_done; });
    // The permission ends with the move; the next guided lesson has to give its own.
    _board->SetAllowedTiles({});
    _lesson->Hide();
  }

  Task<> Teach(Lesson lesson) {
    // This isn't a coroutine, so the time is stored as soon as it is called, before Show can
    // activate the lesson. Otherwise OnUpdate would set the clock to the time of an earlier
    // lesson.
    _time_left = _table->Flow().Time().Remaining();
    return _lesson->Show(std::move(lesson));
  }

  /// All stones of this color but those in the lowest row, which lies under the bird's words.
  TileSet StonesOf(EItemType color) const {
    TileSet stones;
    const Board& board = _match.Board();
    // Beginning at ColumnCount leaves out just the lowest row: with eight columns, tiles 0 to 7
    // are skipped and 8 is the first one looked at.
    for (int tile = MatchGrid.ColumnCount; tile < MatchGrid.TileCount(); ++tile) {
      if (board.GetItemAtIndex(tile) == color) stones.Add(tile);
    }
    return stones;
  }

  // The match.

  void StartTurn() {
    _match.SetTurnAsStarted(true);
    _table->Flow().StartClock(_match.Data().TurnTime);
    _table->LetPlayerMove();
  }

  void GiveTurn() {
    // Comes first, so that StartTurn marks the new turn as started and not the one that ends. This
    // serves the rival's turns as well as the player's.
    _match.ChangeTurn();
    StartTurn();
  }

  void StartAttack() {
    // The attack belongs to the same turn, so the player on turn stays and only the clock starts
    // again, with a length of its own.
    _match.SetAttackTurnAsStarted(true);
    _table->Flow().StartClock(_match.Data().AttackTurnTime);
  }

  /// Plays the move that the script has under this name, for the player on turn.
  Task<> Play(std::string_view name) { return _table->Flow().PlayOut(_moves.GetList<int>(name)); }

  Data::GameManager& _match = Data::GameManager::Current();
  JsonObject _moves;
  Seconds _time_left{0};  // of the turn, while a lesson is shown
  Ref<GameController> _table;
  Ref<BoardController> _board;
  Ref<LessonView> _lesson = Child("Lesson");
  Ref<Button> _exit = Child("Exit");
};

const LayoutTag<Tutorial> Tag("Tutorial");

}  // namespace

}  // namespace Glintara::Tutorial
