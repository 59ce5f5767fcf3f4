/*
 * Runs a client's session, models and match flow without a picture, and plays for its user by
 * dice. Messages, the login and the flow only note the next scene; `Update` opens it at the start
 * of a frame, then checks the time and lets the player act. `_can_move` links the flow and the
 * player: `LetPlayerMove` sets it, while a play, its replay or a lost connection clears it.
 * Subclasses can replace `OpenScene` and `Act`.
 */
#pragma once

#include <chrono>
#include <gtest/gtest.h>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "backend/servers/wire_transport.h"
#include "backend/world/boosters.h"
#include "engine/runtime/waits.h"
#include "framework/adapters/tracked_events_fixture.h"
#include "game/match3/moves/random_plays_fixture.h"
#include "game/session/match_flow.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/streak_model.h"

namespace Glintara::Views::Game {

/// A real client without a screen. Its player makes random moves that the rules allow.
class RandomClient : public MatchView {
 public:
  // The backend and the dice are only referred to, and must live longer than the client.
  RandomClient(Servers::Backend& backend, int player, Core::Match3::Dice& dice)
      : _backend(backend), _player(player), _dice(dice), _transports(backend) {
    Network::Rest::Response::WebLoginResponse login;
    login.UserId = player;
    _user.Update(login);
    _server.SetAvailableServers({{"duels", 1}});
    // Only sets a flag, so that a client in the background logs in when it is back. Each new
    // connection needs its own login.
    _listening += _server.OnConnected([this] { _has_to_log_in = true; });
    _listening += _server.RegisterForResponse<Network::Socket::Response::JoinTableResponse>(
        [this](const auto& table) { EXPECT_TRUE(_match.Update(table, _player).IsSuccessful()); });
    _listening += _server.RegisterForResponse<Network::Socket::Response::StartGameResponse>(
        [this](const auto& start) {
          if (_scene == "GameEndScene") _match.Rematch();
          if (!_match.Update(start).IsSuccessful()) return;
          // `Boards` covers a single match. One that is merely loaded anew keeps its list.
          _boards.clear();
          _next_scene = "GameScene";
        });
    // Comes last, when everything that listens is in place.
    _server.Connect();
  }

  // Tells a login that still waits for its answer that there is no client any more.
  ~RandomClient() override { _life.End(); }

  /// Runs a frame of the client, in which its player may make a move.
  void Update() {
    if (_is_in_background) return;
    if (std::exchange(_has_to_log_in, false)) LogIn();
    if (!_next_scene.empty()) {
      // Emptied before the scene opens, so that a scene which is asked for during the opening
      // isn't lost.
      _scene = std::exchange(_next_scene, {});
      ++_scenes;
      _is_connection_lost = false;
      if (_scene == "GameEndScene") _has_won = _match.HasWon();
      OpenScene();
    }
    if (_scene != "GameScene") return;
    if (_flow) _flow->CheckTime();
    if (!_match.IsGameOver()) Act();
  }

  void Search() {
    const auto any_booster = [this] {
      return Servers::Boosters[_dice.Roll(std::ssize(Servers::Boosters))].Type;
    };
    // Each of the three draws from the whole list, so the same booster can come up more than once.
    _server.SendRequest(
        Network::Socket::Request::MatchMakeRequest{.SelectedAttackBooster = any_booster(),
                                                   .SelectedScoreBooster = any_booster(),
                                                   .SelectedDefenceBooster = any_booster()});
  }

  /// A player who only watches makes no moves.
  void SetWatching(bool is_watching) { _is_watching = is_watching; }

  /// Aims the attack booster, whether that is allowed or not.
  void Attack() { Play(Moves().GetPlayData(_boosters.Mine.Selected().Attack, _dice.Roll(64))); }

  void Leave() {
    // Outside the match there is no flow to call.
    if (_scene == "GameScene") _flow->Leave();
  }

  /// Until the client comes back, its player does nothing, and it doesn't use its connection.
  void GoToBackground() { _is_in_background = true; }
  void ComeBack() {
    _is_in_background = false;
    if (_flow) _flow->FetchGameState();
  }

  /// Sends a play that the rules forbid, or that isn't the one that was made.
  void Lie() {
    if (_scene != "GameScene" || _match.IsGameOver()) return;
    // The flow never hears of this play, so the client's own match stays as it was while the
    // server gets the false one.
    Core::Match3::PlayData play = Moves().GetPlayData(Core::Match3::RollSwipe(_dice));
    // Some cases below roll for one of the entries, so there has to be one. In each case the score
    // is false as well.
    if (!play.HasAnyMoves()) return;
    switch (_dice.Roll(5)) {
      case 0:
        play.BoardLastState[_dice.Roll(64)] = play.BoardLastState[_dice.Roll(64)];
        break;
      case 1:
        // Always cuts something off: of 5 entries, 0 to 4 are left.
        play.Moves.resize(_dice.Roll(static_cast<int>(play.Moves.size())));
        break;
      case 2:
        play.HasExtraMove = !play.HasExtraMove;
        break;
      case 3:
        play.IsValid = !play.IsValid;
        break;
      default:
        // Gives -20 to 279, so numbers below zero and beyond the 64 cells occur, too.
        play.Moves[_dice.Roll(static_cast<int>(play.Moves.size()))] = _dice.Roll(300) - 20;
    }
    _server.SendRequest(Network::Socket::Request::MoveRequest{.MoveData = play.Moves,
                                                              .FinalBoard = play.BoardLastState,
                                                              .HasExtraMove = play.HasExtraMove,
                                                              .IsValid = play.IsValid,
                                                              .Score = 1'000'000});
  }

  void AskForRematch() {
    _server.SendRequest(Network::Socket::Request::RematchRequest());
    _server.SendRequest(Network::Socket::Request::SelectBoosterRequest());
  }

  const std::string& Scene() const { return _scene; }
  int Scenes() const { return _scenes; }
  /// None if the player hasn't seen the end of the match.
  std::optional<bool> HasWon() const { return _has_won; }
  /// The board after each play that the player has seen.
  const std::vector<std::string>& Boards() const { return _boards; }
  const Data::GameManager& Match() const { return _match; }
  const Data::UserDataModel& User() const { return _user; }
  /// The events that the current client has sent to telemetry.
  const Qtr::Tracking::TrackedEvents& Telemetry() const { return _telemetry; }
  const Data::BoosterManager& Boosters() const { return _boosters; }
  bool IsLoggedIn() const { return _server.IsLoggedIn(); }
  /// What the player reads on the screen of the match.
  bool IsConnectionLost() const { return _is_connection_lost; }

  // These take as long as the animations would.

  Engine::Task<> Open() override { return Engine::Delay(Engine::Seconds(1)); }

  Engine::Task<> Replay(std::vector<Core::Match3::BoardCommand>,
                        Core::Match3::ReplayedPlay) override {
    _can_move = false;
    // The match has taken the play before it is shown, so this is already the board after it.
    _boards.push_back(_match.Board().ToString());
    // From 0.5 s to just under 3.5 s. Each client rolls for itself, so two players see the same
    // play end at different times.
    return Engine::Delay(std::chrono::milliseconds(500 + _dice.Roll(3000)));
  }

  Engine::Task<> Announce(MatchNews news) override {
    if (news == MatchNews::AttackTurn)
      EXPECT_FALSE(_match.IsLastTurn()) << "nobody is left to suffer";
    return Engine::Delay(Engine::Seconds(1.5));
  }
  void Refresh() override {}
  void LetPlayerMove() override { _can_move = true; }
  void ShowRivalAway(Engine::Seconds) override {}
  void ShowRivalBack() override {}
  void ShowConnectionLost() override {
    _can_move = false;
    _is_connection_lost = true;
  }
  // The flow calls this, and `OpenScene` destroys the flow. Opening the scene at once would end it
  // in the middle of its own method.
  void ChangeScene(std::string scene) override { _next_scene = std::move(scene); }

 protected:
  bool IsWatching() const { return _is_watching; }
  virtual void OpenScene() {
    // Also when the match is opened anew: a flow belongs to one opening of the screen.
    _flow.reset();
    if (_scene != "GameScene") return;
    _can_move = false;
    _flow.emplace(_match, _boosters, _user, _server, *this);
    _flow->Start();
  }

  virtual void Act() {
    // The roll stands last, so that players who can't move use up no dice. It lets about half of
    // the frames pass, like a moment of thought.
    if (_is_watching || !_can_move || !_match.IsMyTurn() || !_match.Data().IsTurnStarted ||
        _flow->Time().IsTimeUp() || _dice.OneIn(2)) {
      return;
    }
    if (_match.Data().IsAttackTurnStarted) {
      _dice.OneIn(5) ? _flow->SkipAttack() : Attack();
    } else if (_match.HasMoves()) {
      Move();
    }
  }

  /// A random valid move. None while stones fall.
  std::optional<Core::Match3::PossibleValidMove> PickMove() {
    const auto& moves = _finder.FindValidMoves(_match.Board());
    if (moves.empty()) return {};
    return moves[_dice.Roll(static_cast<int>(moves.size()))];
  }

  Core::Match3::Dice& Chance() { return _dice; }

 private:
  Engine::Task<> LogIn() {
    // A copy, because the client can be destroyed during the wait. After that, not even `_life`
    // may be read.
    const Engine::Life life = _life;
    const auto account = co_await _server.LogIn(_backend.GameToken(_player));
    if (life.IsOver()) co_return;
    if (!account) co_return _server.Reconnect();  // the player tries again
    _user.Update(*account);
    // Whoever is in a running match goes back into it. Without one, or when the match refuses the
    // state, the lobby opens.
    if (account->GameState && _match.Update(*account->GameState, _player).IsSuccessful()) {
      _next_scene = "GameScene";
    } else {
      _next_scene = "LobbyScene";
    }
  }

  Core::Match3::BoardCommandsGenerator& Moves() {
    // Built anew for each play, since board, weights and meters may have changed. The reference
    // holds until the next call.
    return _moves.emplace(_match.Board(),
                          Core::Match3::MoveSettings{.ColorWeights = _match.Data().ColorWeights,
                                                     .MeterSizes = _boosters.Mine.Sizes()},
                          Engine::Clock::Current(), Engine::Random::Current());
  }

  void Play(const Core::Match3::PlayData& play) {
    if (!play.HasAnyMoves()) return;
    // Cleared before the flow gets the play, so that a `LetPlayerMove` which follows from it isn't
    // undone.
    _can_move = false;
    _flow->Play(play);
  }

  void Move() {
    if (_dice.OneIn(60)) _can_move = false;  // the player sleeps until the time is over
    const auto score = _boosters.Mine.Selected().Score;
    if (_boosters.Mine.CanUse(score) && _dice.OneIn(2)) {
      return Play(Moves().GetPlayData(score, _dice.Roll(64)));
    }
    // Any swipe, also one that matches nothing.
    if (_dice.OneIn(10)) return Play(Moves().GetPlayData(Core::Match3::RollSwipe(_dice)));
    // Throws if the board offers no valid move.
    Play(Moves().GetPlayData(PickMove().value()));
  }

  Servers::Backend& _backend;
  const int _player;
  Core::Match3::Dice& _dice;

  // Transports, client and service are each built on the one before, so their order must stay.
  Servers::WireTransports _transports;
  Qtr::Network::GameTransportClient _client{_transports};
  Network::GameService _server{_client};
  Data::PlayerPreferences _preferences{_player};
  Qtr::Tracking::TrackedEvents _telemetry;
  Data::UserDataModel _user;
  Data::StreakModel _streak;
  Data::GameManager _match{Engine::Clock::Current(), _preferences};
  Data::BoosterManager _boosters;
  // Stands after the models and the service, to which it holds references, so that it is destroyed
  // before them.
  std::optional<MatchFlow> _flow;
  Engine::Lifetime _listening;

  Engine::Life _life = Engine::Life::Begin();
  bool _has_to_log_in = false;
  std::string _next_scene;
  std::string _scene;
  int _scenes = 0;
  bool _is_in_background = false;
  bool _is_watching = false;
  bool _is_connection_lost = false;
  std::optional<bool> _has_won;
  std::vector<std::string> _boards;
  bool _can_move = false;
  Core::Match3::MoveFinder _finder{Core::Match3::MatchGrid};
  std::optional<Core::Match3::BoardCommandsGenerator> _moves;
};

}  // namespace Glintara::Views::Game
