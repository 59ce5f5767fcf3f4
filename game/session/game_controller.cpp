/*
 * Connects the match screen with the flow of the match. Plays go from the board to the flow, and
 * the flow is given this object, whose methods open the match, replay moves, announce news and
 * change the scene. OnStart makes sure that there is a board, builds the flow, and then connects
 * the buttons, since nearly everything here asks the flow. OnUpdate checks the time, retries
 * boosters that wait and keeps the hint up to date.
 */
#include "game/session/game_controller.h"

#include <algorithm>
#include <utility>

#include "core/signals/signal_bus.h"
#include "engine/runtime/console.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/touches.h"
#include "engine/storage/texts.h"
#include "framework/screens/popup_system.h"
#include "game/board/effects/animations.h"
#include "game/board/replay/replay_moves.h"
#include "game/board/view/item_look.h"
#include "game/match3/moves/booster_type.h"
#include "game/session/single_play_setup.h"
#include "game/shell/info_popup.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/signals/scene_signals.h"
#include "game/systems/facebook_connect_system.h"
#include "game/systems/unseen_end.h"
#include "game/tracking/match_tracking.h"
#include "game/tracking/session_tracking.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace Core::Match3;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;

const LayoutTag<GameController> Tag("GameController");

void GameController::Bind(Fields&) {
  _audio = Owner().Get<GameAudioController>();
}

void GameController::OnCreate() {
  const SinglePlaySetup* const setup = current<SinglePlaySetup>;
  // There may be no setup, so the pointer is checked before use here and in OnStart.
  if (!_match.HasBoard() && setup && setup->IsTutorial) _match.SetSessionAsTutorial();
  if (_match.IsScripted()) Template("Tutorial").Make(Owner());
}

void GameController::OnStart() {
  if (!_match.HasBoard()) {
    const SinglePlaySetup* const setup = current<SinglePlaySetup>;
    PrepareSinglePlay(setup ? setup->Match : SinglePlaySetup().Match);
    // The replay is not awaited. It waits a second before it uses the flow, which is built further
    // down.
    if (setup && !setup->Moves.empty()) ReplayLog(setup->Moves);
  }
  _board->Initialize(_match);
  // This has to come before Refresh and the subscriptions, which use the flow without checking
  // that it exists.
  _flow.emplace(_match, _boosters, Data::UserDataModel::Current(), Network::GameService::Current(),
                *this);
  Refresh();
  Tracking::GameStartTrackingHelper::TrackGameStart(_match.IsRivalBot());
  Tracking::RoundEndTrackingHelper::SetTotalGivenTime(_match.Data().TurnTime);
  Tracking::BoosterInventoryTrackingHelper::SendBoosterEvents(false);

  // Aiming stops after the flow has taken the play, because StopAiming also asks the flow whether
  // the skip button should be shown.
  UntilDestroyed() += _board->OnPlayed([this](const PlayData& play) {
    _flow->Play(play);
    StopAiming();
  });
  UntilDestroyed() +=
      _animations->OnStoneCollected([this](Vector2 place, EItemType stone) { Earn(place, stone); });
  const PlayerSeat& seat = _ui->SeatOf(true);
  const PlayerSeat& rival = _ui->SeatOf(false);
  _animations->SetBoosterIcons(
      {.Attack = seat.Attack().Owner(), .Score = seat.ScoreBooster().Owner()},
      {.Attack = rival.Attack().Owner(), .Score = rival.ScoreBooster().Owner()});
  // The selected booster is looked up at the click, not when the handler is connected.
  UntilDestroyed() +=
      seat.Attack().OnClick([this] { ChooseBooster(_boosters.Mine.Selected().Attack); });
  UntilDestroyed() +=
      seat.ScoreBooster().OnClick([this] { ChooseBooster(_boosters.Mine.Selected().Score); });
  UntilDestroyed() += seat.Defence().OnClick([this] { _shield_tooltip->Show(); });
  UntilDestroyed() += _brief->OnCancel([this] { StopAiming(); });
  UntilDestroyed() += _skip->OnClick([this] {
    _flow->SkipAttack();
    StopAiming();
  });
  _menu_button->Owner().SetActive(!_match.InTutorial());
  UntilDestroyed() += _menu_button->OnClick([this] { _menu->Show(); });
  UntilDestroyed() += _menu->OnLeave([this] { AskWhetherToLeave(); });
  // AskWhetherToLeave takes this back when the player leaves on purpose. Tutorials and single play
  // are not remembered.
  if (!_match.InTutorial() && !_match.IsSessionSinglePlay()) Systems::UnseenEnd::Remember();
  if (!_match.IsScripted()) _flow->Start();
  SignalBus::Get<Config::GameSceneReadySignal>().Emit();
}

void GameController::OnUpdate() {
  // The check comes first, so the rest of the frame works with the state that it leaves.
  _flow->CheckTime();
  const Seconds left = _flow->Time().Remaining();
  if (!_match.IsGameOver()) _ui->ShowTime(_match.Data(), left);
  _audio->FollowTurn(_match.IsMyTurn() && _match.Data().IsTurnStarted, left);
  const PlayerSeat& seat = _ui->SeatOf(true);
  // A booster that was tapped too early stays taken up and is tried again in each frame, until it
  // can be chosen or is no longer due.
  if (seat.Attack().IsTakenUp()) ChooseBooster(_boosters.Mine.Selected().Attack);
  if (seat.ScoreBooster().IsTakenUp()) ChooseBooster(_boosters.Mine.Selected().Score);
  ShowHint();
}

void GameController::OnResume() {
  // The flow is empty until OnStart has built it.
  if (_flow) _flow->FetchGameState();
}

// For a developer who plays alone.

void GameController::PrepareSinglePlay(const GameDebugData& data) {
  // If the data gives no valid board, the second try keeps the two round numbers and leaves the
  // other fields at their defaults.
  if (!_match.SetSessionAsSinglePlay(data).IsSuccessful()) {
    Console::Error("That is no board to play on. Here is another one.");
    PrepareSinglePlay({.TotalRound = data.TotalRound, .CurrentRound = data.CurrentRound});
  }
}

Task<> GameController::ReplayLog(std::vector<int> log) {
  co_await Delay(1s);
  co_await _flow->PlayOut(std::move(log));
  LetPlayerMove();
}

// What the player sees.

Task<> GameController::Open() {
  // Without the intro, the same delay still passes before the match opens.
  if (!_match.UIIntroEnabled()) co_return co_await Delay(_match.StartDelay());
  co_await _ui->PlayIntro(_match.StartDelay());
}

Task<> GameController::Replay(std::vector<BoardCommand> commands, ReplayedPlay play) {
  // Earn takes from this count as stones are collected, so it has to be filled before the replay
  // starts.
  _stones_for_meters = BoosterCalculator(play.BoosterFillCounts);
  // The power-ups at the end of the play, without those on the board now. With 5 and 20 at the end
  // and 20 now, tile 5 is left. This must be worked out before the replay changes the board that
  // is shown.
  _new_power_ups = play.Board.PowerUps() - BoardState(_animations->Model()).PowerUps();
  // Earn and ShowExtraMove ask the animations whose turn it is, so what they show belongs to the
  // side whose play is replayed.
  _animations->SetMyTurn(_match.IsMyTurn());
  co_await ReplayMoves(*_animations, std::move(commands), std::move(play.Earning));
  co_await Until([this] { return _animations->IsReady(); });
}

Task<> GameController::Announce(MatchNews news) {
  using Look = MatchBanner::Look;
  const bool is_mine = _match.IsMyTurn();
  Refresh();
  switch (news) {
    case MatchNews::Turn:
      if (is_mine) {
        _audio->PlayTurnStart();
        _animations->PlayWave();
      }
      _banner->ShowRound(_match.CurrentRound(), _match.TotalRoundCount());
      return _banner->Show(is_mine ? Look{"banner_you", "Game/turn_you", 1.5s, true}
                                   : Look{"banner_rival", "Game/turn_rival", 1.5s, true});
    case MatchNews::AttackTurn:
      return _banner->Show(
          {"banner_attack", is_mine ? "Game/turn_attack" : "Game/turn_rival_attack", 2s});
    case MatchNews::LastRound:
      return _banner->Show({"banner_gold", "Game/last_round", 2s});
    case MatchNews::TieBreaker:
      return _banner->Show({"banner_gold", "Game/tie_breaker", 2s});
    case MatchNews::ShieldBlocks:
      // The side whose turn it is attacks, so its boosters tell which attack the shield stops.
      ShowShield(is_mine ? _boosters.Mine : _boosters.Theirs);
      return _banner->Show({"banner_gold", "Game/blocked", 0.9s});
    case MatchNews::ExtraMove:
      // The extra move has no banner. The task returned below is already done, so the caller
      // needn't wait for the star.
      ShowExtraMove();
      break;
  }
  return Task<>::Done();
}

/// A star rises beside the power-up that has brought the extra move, and flies to the player's
/// other moves. The match goes on meanwhile.
void GameController::ShowExtraMove() {
  const GridBuilder& grid = _animations->Grid();
  Vector2 source = grid.Owner().Position();
  Vector2 star = source;
  if (!_new_power_ups.IsEmpty()) {
    const int tile = _new_power_ups.Lowest();
    // The highest row is the top one. There the star is placed one cell below the power-up instead
    // of above it, where it would be off the board.
    const bool is_on_top = MatchGrid.CellOf(tile).Row == MatchGrid.RowCount - 1;
    source = grid.GetPositionByIndex(tile);
    star = source + Vector2{0, is_on_top ? -GridBuilder::CellSize : GridBuilder::CellSize};
  }
  const Color color = Color::FromHex(_animations->IsMyTurn() ? 0xFFC95A : 0xC07BFF);
  _flights->Emit(source, {.picture = "fx_ring",
                          .color = color,
                          .life = 0.35s,
                          .fade = 0.35s,
                          .size = 40,
                          .end_size = 240});
  // The star grows from nothing to 150, a little beyond that on the way. It rests for the first
  // 0.55 of its 1.3 s, about 0.7 s, then flies to the moves and shrinks to half its size.
  _flights->Fly(
      star, _ui->SeatOf(_animations->IsMyTurn()).Moves(),
      {.picture = "move_on",
       .life = 1.3s,
       .size = 0,
       .end_size = 150,
       .growth = Ease::Through({{0, 0}, {0.15f, 1.15f}, {0.25f, 1}, {0.6f, 1}, {1, 0.5f}}),
       .approach = Ease::Through({{0, 0}, {0.55f, 0}, {1, 1}}),
       .trail = {"fx_trail", 190, color}});
}

void GameController::ShowShield(const Data::PlayerBoosters& attacker) {
  const EBoosterType attack = attacker.Selected().Attack;
  PlayShield(*_animations, attack, Data::BoostersModel::Current().GetBoosterData(attack).Image);
}

void GameController::Refresh() {
  StopAiming();
  const Data::GameData& data = _match.Data();
  // For the board, an attack turn counts as time up, even while the clock still runs.
  _board->SetTimeUp(_flow->Time().IsTimeUp() || data.IsAttackTurnStarted);
  // While animations run, the seats are not set from the match: stones in flight still add to them
  // on landing, and would be counted twice.
  if (!_animations->IsAnimating()) {
    _ui->Show(_match, _boosters);
  } else if (_match.IsGameOver()) {
    _ui->EndGame();  // the seats still count what arrives
  }
  // The boosters as the seat shows them, not those of the match, so the sound comes when the
  // filling stone arrives.
  _audio->FollowBoosters(_ui->SeatOf(true).Boosters());
}

void GameController::ShowRivalAway(Seconds time_to_come_back) {
  _board->DisableTouch();
  _rival_away->Show(time_to_come_back);
}

void GameController::ShowRivalBack() {
  _board->EnableTouch();
  _rival_away->Hide();
}

void GameController::ShowConnectionLost() {
  _board->DisableTouch();
  StopAiming();
  _connection_lost->SetActive(true);
}

void GameController::ChangeScene(std::string scene) {
  if (_match.HasWon()) Systems::FacebookConnectSystem::Current().SetMatchWon();
  _board->DisableTouch();
  GoTo(std::move(scene));
}

// The name is taken by value because this goes on after ChangeScene has returned. The farewell is
// played before the end screen, unless the player has left the table.
Task<> GameController::GoTo(std::string scene) {
  const bool is_over = scene == Scenes::GameEnd && !_match.DidPlayerLeaveTable();
  if (is_over) co_await _animations->PlayFarewell();
  SignalBus::Get<Config::ChangeSceneSignal>().Emit(scene);
}

void GameController::Earn(Vector2 place, EItemType stone) {
  PlayerSeat& seat = _ui->SeatOf(_animations->IsMyTurn());
  // Points fly 25 units in a second, stones 20.
  const auto time_to = [place](const Object& target, Seconds per_unit) {
    // At a distance of 10 units, points take 0.4 s and stones 0.5 s.
    return per_unit * (target.Position() - place).Length();
  };
  // Each flight raises the lock before it starts and lowers it when it lands. The two calls must
  // stay paired, also for the second flight below.
  _animations->IncreaseAnimationLock();
  _flights->Fly(place, seat.Score(),
                {.picture = "fx_spark",
                 .life = time_to(seat.Score(), 0.04s),
                 .size = 84,
                 .approach = Ease::InQuad,
                 .trail = {"fx_trail", 190, Color::FromHex(0xFFD76A)}},
                [this, &seat] {
                  seat.AddToScore(_match.Data().ScoreMultiplier);
                  _animations->DecreaseAnimationLock();
                });
  // Every stone brings points, but one that the count from Replay doesn't cover fills no meter.
  if (!_stones_for_meters.TryToCollect(stone)) return;
  const BoosterMeter& meter = seat.MeterOf(stone);
  _animations->IncreaseAnimationLock();
  _flights->Fly(place, meter.Meter(),
                {.picture = LookOf(stone).Shard,
                 .life = std::max<Seconds>(time_to(meter.Meter(), 0.05s), 0.14s),
                 .size = 50,
                 .approach = Ease::InQuad,
                 .trail = {"fx_trail", 120, LookOf(stone).Light}},
                [this, &seat, stone] {
                  seat.Collect(stone);
                  _audio->FollowBoosters(_ui->SeatOf(true).Boosters());
                  _animations->DecreaseAnimationLock();
                });
}

// What the player does.

void GameController::ShowHint() {
  // The hint waits while anything else needs the player's eyes: running animations, a booster
  // being aimed, the menu or a popup.
  const bool is_free = _animations->IsReady() && !_flow->Time().IsTimeUp() && !_brief->IsShown() &&
                       !_menu->IsShown() && !_match.InTutorial() &&
                       !Qtr::Popups::PopupSystem::Current().CurrentPopup();
  const Data::PlayerBoosters& boosters = _boosters.Mine;
  const PlayerSeat& seat = _ui->SeatOf(true);
  const bool can_attack =
      is_free && _board->CanUseAttackBooster() && boosters.CanUse(boosters.Selected().Attack);
  _attack_veil->SetActive(can_attack);

  const bool is_new = Data::UserDataModel::Current().GameCount() <= FtueHelper::GameCountToShowHand;
  const bool is_touched = Touches::Current().Count() > 0;
  // Hiding the hand also sets its rest time back, so after a touch the player has to be idle anew
  // before it returns.
  if (!is_new || is_touched || !(can_attack || (is_free && _board->IsInteractable()))) {
    return _hint->Hide();
  }
  // A ready attack comes before a ready score booster, and a move on the board is the last choice.
  if (can_attack) return _hint->PointAt(seat.Attack().Owner());
  if (boosters.CanUse(boosters.Selected().Score)) {
    return _hint->PointAt(seat.ScoreBooster().Owner());
  }
  _hint->WaitForMove(_match.Board(), _animations->Grid());
}

// Tells whether the match allows the booster at this stage, even if the board is still busy.
// CanChoose adds the state of the board, and ChooseBooster uses the difference to let an early tap
// wait.
bool GameController::IsDue(EBoosterType booster) {
  if (_match.InTutorial() || !_boosters.Mine.CanUse(booster)) return false;
  if (_match.IsSessionSinglePlay()) return true;
  if (!_match.IsMyTurn() || _match.IsGameOver()) return false;
  if (BoosterUtils::IsAttackBooster(booster)) return !_match.IsLastTurn();
  const Data::GameData& turn = _match.Data();
  // The clock counts once the turn has started. Before that, time that is up doesn't rule the
  // booster out.
  return !turn.IsAttackTurnStarted && _match.HasMoves() &&
         !(turn.IsTurnStarted && _flow->Time().IsTimeUp());
}

bool GameController::CanChoose(EBoosterType booster) {
  if (!IsDue(booster) || !_animations->IsReady()) return false;
  if (_match.IsSessionSinglePlay()) return true;
  return BoosterUtils::IsAttackBooster(booster) ? _board->CanUseAttackBooster()
                                                : _board->IsInteractable();
}

void GameController::ChooseBooster(EBoosterType booster) {
  const bool can_choose = CanChoose(booster);
  const PlayerSeat& seat = _ui->SeatOf(true);
  BoosterMeter& meter =
      BoosterUtils::IsAttackBooster(booster) ? seat.Attack() : seat.ScoreBooster();
  // This is set before the return, so it also clears the mark when the booster is used or no
  // longer due. Otherwise OnUpdate would go on trying it.
  meter.SetTakenUp(!can_choose && IsDue(booster));
  if (!can_choose) return;
  // A booster that needs no aim is used at once. The others wait for a tile, with the brief shown,
  // until a play or StopAiming ends it.
  if (!FactsOf(booster).IsAimed) return _board->UseBoosterDirectly(booster);
  _board->EnableUseBoosterState(booster);
  _brief->Show(booster);
}

// Also called when nothing is being aimed, as from Refresh, which keeps the skip button in step
// with the flow.
void GameController::StopAiming() {
  _board->DisableUseBoosterState();
  _brief->Hide();
  _skip->Owner().SetActive(_flow->CanSkipAttack());
}

Task<> GameController::AskWhetherToLeave() {
  if (_match.DidPlayerLeaveTable()) co_return;
  Texts& texts = Texts::Current();
  const auto popup = co_await Popup::ShowInfo({.Title = texts.Get("Game/leave_title"),
                                               .Description = texts.Get("Game/leave_desc"),
                                               .ActionButtonText = texts.Get("Game/leave_action")},
                                              {}, CancelOnDestroy());
  // A popup that didn't open, or an answer other than the action, leaves the match as it is.
  if (!popup || co_await popup->Answer() != Popup::InfoAnswer::Action) co_return;
  if (!_match.IsSessionSinglePlay()) {
    _board->DisableTouch();
    Systems::UnseenEnd::Forget();  // the player knows how the match has ended
    co_return _flow->Leave();
  }
  // Single play starts the same match again instead of leaving it. The data is copied first,
  // because preparing changes the match that it comes from.
  PrepareSinglePlay(GameDebugData(_match.DebugData()));
  _match.SetUIIntroEnabled(false);
  ChangeScene(Scenes::Game);
}

}  // namespace Glintara::Views::Game
