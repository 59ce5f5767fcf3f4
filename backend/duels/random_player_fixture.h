/*
 * Plays duels by messages alone, at the pace of somebody who first has to watch the board. Receive
 * passes each message through Take to a Hear overload, which updates _match and often calls Play.
 * That only sets a flag: Update, called by the owner, runs Act once the time in _has_seen_all_at
 * has come, and Act sends the next request. The player's own moves count at once, a bot's only
 * when the server sends them back. Connect has to come first, since it supplies the function that
 * sends.
 */
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "backend/duels/prizes.h"
#include "backend/world/boosters.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/random.h"
#include "engine/storage/key_value_store.h"
#include "game/duel/booster_manager.h"
#include "game/duel/game_manager.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/match3/moves/replay.h"
#include "game/match3/tiles/move_finder.h"
#include "game/protocol/connection/msg_pack_parser.h"
#include "game/protocol/messages/messages.h"

namespace Glintara::Servers {

/// A client that plays one match after the other without a screen, as the real one would: with the
/// same rules and the same order of messages, and no faster. If it is told to, it lies now and
/// then.
class RandomPlayer {
 public:
  using Send = std::function<void(std::string frame)>;

  // The clock and the random source are held by reference and must outlive the player. Players
  // that share a random source also depend on the order in which they draw from it.
  RandomPlayer(int id, std::string token, Engine::Clock& clock, Engine::Random& random,
               int honest_requests_for_each_lie = 0)
      : _id(id),
        _token(std::move(token)),
        _clock(clock),
        _random(random),
        _honesty(honest_requests_for_each_lie) {}

  /// Begins the first connection, or a new one after a loss.
  void Connect(Send send) {
    _send = std::move(send);
    _received = {};
    // An action left over from the old connection would go out before the login is answered. If a
    // match is still running, the answer sets the flag again.
    _has_to_play = false;
    Ask(Network::Socket::Request::AuthenticateRequest{.Token = _token});
  }

  void Ping() { Ask(Network::Socket::Request::PingRequest()); }

  void Receive(std::string_view bytes) {
    _received.Add(bytes);
    // The bytes may hold several messages, or end in the middle of one; the parser keeps that part
    // for the next call.
    while (const auto message = _received.GetMessage()) {
      ReadMessage(Network::Socket::Responses(), Network::Socket::ReadCommand(*message), *message,
                  [this](const auto& response) { Take(response); });
    }
  }

  /// Plays on when everything has been seen. To be called all the time.
  void Update() {
    // The time is checked first, so the flag stays set while there is still something to see. It
    // is cleared before Act runs, because Act may set it again for the next action.
    if (_clock.RealTime() >= _has_seen_all_at && std::exchange(_has_to_play, false)) Act();
  }

  /// The player begins no other match after this one.
  void Stop() { _has_enough = true; }
  bool IsPlaying() const { return _is_playing; }

  int Id() const { return _id; }
  int Wins() const { return _wins; }
  int Losses() const { return _losses; }
  int Moves() const { return _moves_made; }
  /// Errors, and whatever else an honest client would never see.
  const std::vector<std::string>& Complaints() const { return _complaints; }

 private:
  using Numbers = std::vector<int>;
  using Log = std::optional<Numbers>;

  template <class Request>
  void Ask(const Request& request) {
    _send(Qtr::Network::MsgPackParser::Frame(Network::Socket::WriteMessage(request)));
  }

  // What the server says.

  template <class Response>
  void Take(const Response& response) {
    if (response.Error == 0) return Hear(response);
    // Each kind of error has its own way on. After a refused login the player sends nothing more
    // by itself. If the state is refused, there is no match to resume, and the player goes to the
    // lobby; another request for the state could repeat without end. Other errors during a match
    // make the player ask for the state and take it over in Resume.
    _complaints.push_back(std::to_string(Response::Command) + " has error " +
                          std::to_string(response.Error));
    if (Response::Command == Network::Socket::Request::AuthenticateRequest::Command) return;
    if (Response::Command == Network::Socket::Request::GetGameStateRequest::Command) {
      return GoToLobby();
    }
    if (_is_playing) Ask(Network::Socket::Request::GetGameStateRequest());
  }

  // Catches the messages that the player has no use for. The plain overloads win over this
  // template where both fit.
  template <class Response>
  void Hear(const Response&) {}

  void Hear(const Network::Socket::Response::AuthenticateResponse& account) {
    Note(account.Coins, *account.Inventory);
    account.GameState ? Resume(*account.GameState) : GoToLobby();
  }

  // Here _match learns which of the players this one is. StartGameResponse is read without the id,
  // so the table has to come first.
  void Hear(const Network::Socket::Response::JoinTableResponse& table) {
    if (!_match.Update(table, _id).IsSuccessful()) Complain("An impossible table");
  }

  void Hear(const Network::Socket::Response::StartGameResponse& start) {
    GoOn(_match.Update(start).IsSuccessful());
  }

  void Hear(const Network::Socket::Response::GetGameStateResponse& state) {
    Resume(*state.GameState);
  }

  void Hear(const Network::Socket::Response::TurnStartResponse&) {
    _match.SetTurnAsStarted(true);
    // Sets the end of the time for moves: if the turn starts at 100 and TurnTime is 30, Act makes
    // no move from 130 on and turns to the attack or the end of the turn.
    _moves_end_at = _clock.RealTime() + Engine::Seconds(_match.Data().TurnTime);
    Play();
  }

  void Hear(const Network::Socket::Response::MoveResponse& move) {
    if (!move.MoveData) return;  // the player's own move counts already
    Watch(*move.MoveData);
    // Only moves that come with a log get here, so each move is counted once: the player's own in
    // Move, the others here.
    Count(move.IsValid, move.HasExtraMove);
    Play();
  }

  void Hear(const Network::Socket::Response::UseScoreBoosterResponse& use) {
    // Without a log there is nothing to watch, and for the player's own booster UseScoreBooster
    // has already called Play.
    if (!use.MoveData) return;
    Watch(*use.MoveData);
    Play();
  }

  void Hear(const Network::Socket::Response::AttackTurnStartResponse& start) {
    if (start.MoveData) Watch(*start.MoveData);
    Compare(*start.FinalBoard);
    _match.SetAttackTurnAsStarted(true);
    Play();
  }

  void Hear(const Network::Socket::Response::UseAttackBoosterResponse& use) {
    if (use.MoveData) Watch(*use.MoveData);
    if (use.IsBlocked) {
      _match.Board().RemoveAllObstacles();
      // The shield belongs to the side that is not moving: on the player's own turn the rival's is
      // used up, and on the rival's turn the player's.
      BoostersOf(!_match.IsMyTurn()).Use(Core::Match3::EBoosterType::Shield);
    }
    Play();
  }

  void Hear(const Network::Socket::Response::TurnEndResponse& end) {
    if (end.MoveData) Watch(*end.MoveData);
    Compare(*end.FinalBoard);
    // Mover and BoostersOf go by whose turn it is, so the finished turn is watched and compared
    // before the change.
    _match.ChangeTurn();
    // After the last turn the match may be over. The player acts anyway, and the server says so.
    Play();
  }

  void Hear(const Network::Socket::Response::GameEndResponse& end) {
    // HasWon is asked only after _match has taken in the result.
    _match.Update(end);
    ++(_match.HasWon() ? _wins : _losses);
    _has_ended = true;
    _is_playing = false;
  }

  // The coins and six boosters wait here for the next UserInfoChangeResponse after a match, where
  // they are added to the expected sums and set back to 0.
  void Hear(const Network::Socket::Response::EpisodeIncreasedResponse& episode) {
    _episode_coins = episode.CoinsWon;
    _episode_boosters = 6;
  }

  // Compares the account before and after a match. From 200 coins, a loss must leave 200, a win
  // 250, and a win with StreakModeProgress 3 must give 300, each without a new episode. Of 12
  // boosters, 3 of them taken into the match, 9 must be left.
  void Hear(const Network::Socket::Response::UserInfoChangeResponse& change) {
    const std::int64_t coins = _coins;
    const int boosters = _booster_count;
    Note(change.Coins, *change.Inventory);
    // Without a match that has just ended, the new numbers are only noted and no search begins.
    if (!std::exchange(_has_ended, false)) return;
    const int doubled = change.StreakModeProgress == 3 ? 2 : 1;
    const std::int64_t won = _match.HasWon() ? BasePrizes::Coins * doubled : 0;
    if (_coins != coins + won + std::exchange(_episode_coins, 0)) Complain("Coins don't add up");
    if (_booster_count != boosters - _brought + std::exchange(_episode_boosters, 0)) {
      Complain("Boosters don't add up");
    }
    GoToLobby();
  }

  // What the player does.

  void GoToLobby() {
    _is_playing = false;
    if (_has_enough) return;
    Network::Socket::Request::MatchMakeRequest search;
    search.SelectedAttackBooster = PickBooster();
    search.SelectedScoreBooster = PickBooster();
    search.SelectedDefenceBooster = PickBooster();
    Ask(search);
  }

  // Each slot draws from the whole table, so two slots may get the same booster.
  Core::Match3::EBoosterType PickBooster() {
    return Boosters[_random.Range(0, std::ssize(Boosters))].Type;
  }

  void Resume(const Network::Socket::Response::ReconnectData& state) {
    GoOn(_match.Update(state, _id).IsSuccessful());
  }

  // A new match and a resumed one both begin here. If _match could not take the data, the player
  // complains and does not plan an action. Otherwise _match has to be up to date already, because
  // the times and the boosters are read from it.
  void GoOn(bool is_possible) {
    if (!is_possible) return Complain("An impossible match");
    _is_playing = true;
    _has_ended = false;
    // A match resumed in the middle of a turn gets only the rest of that turn's time.
    _moves_end_at = _clock.RealTime() + Engine::Seconds(_match.Data().RemainingTurnTime);
    _boosters.Update(_match.Data());
    const Data::ChosenBoosters& own = _boosters.Mine.Selected();
    // Counted afresh each time, since the same match may be resumed more than once. Only boosters
    // that are not free are missed from the stock later.
    _brought = 0;
    for (const auto booster : {own.Attack, own.Score, own.Defence}) {
      if (!FindBooster(booster)->IsFree) ++_brought;
    }
    Play();
  }

  Data::PlayerBoosters& BoostersOf(bool is_mine) {
    return is_mine ? _boosters.Mine : _boosters.Theirs;
  }
  // Follows the turn, so the same methods play for the player and for a bot.
  Data::PlayerBoosters& Mover() { return BoostersOf(_match.IsMyTurn()); }
  bool PlaysForBot() const { return _match.IsRivalBot() && !_match.IsMyTurn(); }

  // Puts the action off until Update finds that all has been seen. Several calls before that still
  // lead to one action.
  void Play() { _has_to_play = true; }

  // Sends one request for the mover, or none while a human rival moves. The checks keep the order
  // of a turn: start it, play the moves, attack, end it. Once IsAttackTurnStarted is set, no more
  // moves are made.
  void Act() {
    if (!_is_playing || (!_match.IsMyTurn() && !PlaysForBot())) return;
    // With _honesty at 30, about one action in 30 is a lie. At 0 the random source is not touched
    // here.
    if (_honesty > 0 && _random.Range(0, _honesty) == 0) return Lie();
    if (!_match.Data().IsTurnStarted) return Ask(Network::Socket::Request::TurnStartRequest());
    const bool can_attack = Mover().CanUse(Mover().Selected().Attack);
    if (_match.Data().IsAttackTurnStarted) return can_attack ? Attack() : EndTurn();
    // Moves end when none are left or when the time is up, whichever comes first. A usable score
    // booster is taken about every other time, and it doesn't go through Count.
    if (_match.HasMoves() && _clock.RealTime() < _moves_end_at) {
      const bool can_use = Mover().CanUse(Mover().Selected().Score);
      return can_use && _random.Range(0, 2) == 0 ? UseScoreBooster() : Move();
    }
    can_attack && !_match.IsLastTurn() ? StartAttackTurn() : EndTurn();
  }

  void Move() {
    const auto& moves = _move_finder.FindValidMoves(_match.Board());
    if (moves.empty()) return Complain("The board has no moves");
    const Core::Match3::PlayData& play =
        Generator().GetPlayData(moves[_random.Range(0, std::ssize(moves))]);
    ++_moves_made;
    // The generator was given the room in the meters before this move, so its play is collected
    // only afterwards.
    Mover().Collect(play.BoosterFillCounts);
    Ask(Network::Socket::Request::MoveRequest{.MoveData = play.Moves,
                                              .FinalBoard = play.BoardLastState,
                                              .HasExtraMove = play.HasExtraMove,
                                              .IsValid = play.IsValid,
                                              .Score = play.Score});
    ShowOwn(play);
    // A bot's move comes back from the server, and Hear then watches it, counts it and plays on.
    // The player's own move counts now, so the next request may go out before this one is
    // answered.
    if (PlaysForBot()) return;
    Count(play.IsValid, play.HasExtraMove);
    Play();
  }

  // An invalid move costs nothing. A valid one with an extra move takes one move and adds one, in
  // that order.
  void Count(bool is_valid, bool has_extra_move) {
    if (is_valid) _match.ConsumeMove();
    if (has_extra_move) _match.AddExtraMove();
  }

  void UseScoreBooster() {
    const auto booster = Mover().Selected().Score;
    const auto& play = Generator().GetPlayData(booster, _random.Range(0, 64));
    Mover().Use(booster);
    Ask(Network::Socket::Request::UseScoreBoosterRequest{
        .MoveData = play.Moves,
        .FinalBoard = play.BoardLastState,
        .Score = play.Score,
        .DelayTimeInMilliseconds = play.TotalTime});
    ShowOwn(play);
    // As in Move, the player goes on without the answer, while a bot's booster waits for its log.
    if (!PlaysForBot()) Play();
  }

  void StartAttackTurn() {
    Network::Socket::Request::AttackTurnStartRequest start;
    std::tie(start.FinalBoard, start.MoveData) = RemoveObstacles();
    Ask(start);
  }

  // Unlike a move, the attack doesn't call Play: only the answer says if it was blocked, so the
  // next action waits for it.
  void Attack() {
    const auto booster = Mover().Selected().Attack;
    const auto& play = Generator().GetPlayData(booster, _random.Range(0, 64));
    Mover().Use(booster);
    Ask(Network::Socket::Request::UseAttackBoosterRequest{.MoveData = play.Moves,
                                                          .FinalBoard = play.BoardLastState});
    ShowOwn(play);
  }

  void EndTurn() {
    Network::Socket::Request::TurnEndRequest end;
    // In an attack turn the obstacles went when it began, so only the board is sent.
    if (_match.Data().IsAttackTurnStarted) {
      end.FinalBoard = Generator().GetBoardLastState();
    } else {
      std::tie(end.FinalBoard, end.MoveData) = RemoveObstacles();
    }
    Ask(end);
  }

  // Returns the final board and the log of the removal. Without obstacles the board is the present
  // one and there is no log.
  std::pair<Log, Log> RemoveObstacles() {
    if (!_match.Board().HasAnyObstacles()) return {Generator().GetBoardLastState(), std::nullopt};
    const auto& play = Generator().GetPlayDataToRemoveObstacles();
    std::pair<Log, Log> removal{play.BoardLastState, play.Moves};
    ShowOwn(play);
    return removal;
  }

  /// Sends something that the rules forbid.
  void Lie() {
    // The flag is set before the lie goes out, so the player acts again even if no answer comes.
    // The play made up below is not watched and costs no time.
    Play();
    using namespace Network::Socket::Request;
    const auto& play = Generator().GetPlayData(
        Core::Match3::SwipeData{_random.Range(0, 56), _random.Range(0, 64)});
    MoveRequest move{.MoveData = play.Moves,
                     .FinalBoard = play.BoardLastState,
                     .HasExtraMove = play.HasExtraMove,
                     .IsValid = play.IsValid,
                     .Score = 1'000'000};
    // Changes one number to something from -1 to 255, and leaves an empty list alone.
    const auto spoil = [&](Numbers& numbers) {
      if (!numbers.empty()) numbers[_random.Range(0, std::ssize(numbers))] = _random.Range(-1, 256);
    };
    // Five of the twelve cases send a move, the others some other request whether or not the turn
    // is ready for it.
    switch (_random.Range(0, 12)) {
      case 0:
        return Ask(move);
      case 1:
        spoil(*move.MoveData);
        return Ask(move);
      case 2:
        spoil(*move.FinalBoard);
        return Ask(move);
      case 3:
        move.HasExtraMove = true;
        return Ask(move);
      case 4:
        return Ask(MoveRequest());
      case 5:
        return Ask(TurnStartRequest());
      case 6:
        return Ask(TurnEndRequest{.FinalBoard = move.FinalBoard, .MoveData = move.MoveData});
      case 7:
        return Ask(AttackTurnStartRequest{.FinalBoard = play.BoardLastState});
      case 8:
        return Ask(
            UseAttackBoosterRequest{.MoveData = move.MoveData, .FinalBoard = move.FinalBoard});
      case 9:
        return Ask(
            UseScoreBoosterRequest{.MoveData = move.MoveData, .FinalBoard = move.FinalBoard});
      case 10:
        return Ask(MatchMakeRequest());
      default:
        return Ask(SelectBoosterRequest());
    }
  }

  // The board.

  Core::Match3::BoardCommandsGenerator& Generator() {
    // Built anew for each play from the present board and the mover's room. This destroys the
    // generator before it, so a play must be read to its end before the next call.
    return _generator.emplace(
        _match.Board(),
        Core::Match3::MoveSettings{.ColorWeights = Core::Match3::AllColorsAlike,
                                   .MeterSizes = Mover().Room()},
        _clock, _random);
  }

  /// Shows the player's own play. A bot's play is shown when the server sends it back.
  void ShowOwn(const Core::Match3::PlayData& play) {
    // Watching a bot's play here would apply its log twice, since the server's answer brings it
    // again.
    if (!PlaysForBot()) Watch(play.Moves);
  }

  // Replays a log on the board and puts off the next action by the time it takes to see. A log
  // that fails adds no time and leaves the board alone.
  void Watch(const Numbers& log) {
    const auto commands = Core::Match3::ReadBoardCommands(log);
    if (!commands.IsSuccessful()) return Complain("An unreadable log");
    const auto play = _replay.Run(_match.Board(), commands.SuccessValue());
    if (!play.IsSuccessful()) return Complain("An impossible log: " + play.ErrorValue());
    play.SuccessValue().Board.CopyTo(_match.Board());
    // As on the real screen, where the player then thinks for half a second.
    const auto falls = static_cast<double>(play.SuccessValue().Earning.size() - 1);
    // With 3 entries in Earning there are 2 falls, which take 0.3 + 0.8 + 0.5 = 1.6 seconds. Logs
    // are seen one after the other: if the last ends at 12 and it is 10 now, the new time is 13.6.
    _has_seen_all_at =
        std::max(_has_seen_all_at, _clock.RealTime()) + Engine::Seconds(0.3 + 0.4 * falls + 0.5);
  }

  // Only compares. The player's own board stays as it is, even if it differs.
  void Compare(const Numbers& tiles) {
    Numbers own;
    Core::Match3::BoardState(_match.Board()).AppendSerialized(own);
    if (own != tiles) Complain("Another board");
  }

  void Note(std::int64_t coins, const Network::Socket::Response::UserInventory& inventory) {
    _coins = coins;
    _booster_count = 0;
    for (const auto& stock : *inventory.Boosters) _booster_count += stock.Amount;
  }

  void Complain(std::string text) { _complaints.push_back(std::move(text)); }

  const int _id;
  const std::string _token;
  Engine::Clock& _clock;
  Engine::Random& _random;
  const int _honesty;
  Send _send;
  Qtr::Network::MsgPackParser _received;
  std::vector<std::string> _complaints;

  bool _has_enough = false;
  int _wins = 0;
  int _losses = 0;
  int _moves_made = 0;
  std::int64_t _coins = 0;
  int _booster_count = 0;

  // Members are built in this order: _preferences needs _store, and _match needs _preferences.
  Engine::KeyValueStore _store;
  Qorvel::Core::Util::Preferences _preferences{_store};
  Data::GameManager _match{_clock, _preferences};
  Data::BoosterManager _boosters;
  Core::Match3::MoveFinder _move_finder{Core::Match3::MatchGrid};
  Core::Match3::Replay _replay{10, {}};
  // Outlives the call to Generator(), so that a play can be read while its request is written.
  std::optional<Core::Match3::BoardCommandsGenerator> _generator;
  bool _is_playing = false;
  bool _has_to_play = false;
  Engine::Seconds _has_seen_all_at{0};
  Engine::Seconds _moves_end_at{0};
  int _brought = 0;  // boosters that the match will cost
  bool _has_ended = false;
  std::int64_t _episode_coins = 0;
  int _episode_boosters = 0;
};

}  // namespace Glintara::Servers
