/*
 * Plays duels by messages alone, keeps its own copy of the match and complains when the server's
 * view differs from it. Receive cuts the incoming bytes into messages, Take sets errors apart, and
 * the Hear overloads bring the copy up to date; many of them end in Play, which picks the next
 * request at once. So the server's answers drive the player, and each step of a turn waits for the
 * reply to the one before. Connect has to come first, since it supplies the function that sends.
 */
#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "backend/duels/prizes.h"
#include "backend/world/boosters.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/random.h"
#include "game/match3/duel/level_builder.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/match3/moves/replay.h"
#include "game/match3/tiles/move_finder.h"
#include "game/protocol/connection/msg_pack_parser.h"
#include "game/protocol/messages/messages.h"

namespace Glintara::Servers {

/// A client that plays one match after the other without a screen, as the real one would: with the
/// same rules and the same order of messages. If it is told to, it lies now and then.
class RandomPlayer {
 public:
  using Send = std::function<void(std::string frame)>;

  // The clock and the random source are held by reference and must outlive the player. Each draw
  // moves the random source on, so a draw added anywhere changes all later plays.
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
    // Half a message from the lost connection would spoil the first one of the new connection.
    _received = {};
    Ask(Network::Socket::Request::AuthenticateRequest{.Token = _token});
  }

  void Ping() { Ask(Network::Socket::Request::PingRequest()); }

  void Receive(std::string_view bytes) {
    _received.Add(bytes);
    // One call may bring several messages, or only a part of one, which then waits in _received
    // for the rest.
    while (const auto message = _received.GetMessage()) {
      ReadMessage(Network::Socket::Responses(), Network::Socket::ReadCommand(*message), *message,
                  [this](const auto& response) { Take(response); });
    }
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
    // After an error the player finds its own way back. A refused login ends here. A refused state
    // means that there is no match to return to, so the player looks for a new one; asking for the
    // state again could go round in circles. After any other error during a match it fetches the
    // state and goes on from that.
    _complaints.push_back(std::to_string(Response::Command) + " has error " +
                          std::to_string(response.Error));
    if (Response::Command == Network::Socket::Request::AuthenticateRequest::Command) return;
    if (Response::Command == Network::Socket::Request::GetGameStateRequest::Command) {
      return GoToLobby();
    }
    if (_is_playing) Ask(Network::Socket::Request::GetGameStateRequest());
  }

  // Messages without an overload of their own end here and change nothing. Where a plain function
  // fits the type as well, the compiler prefers it to this template.
  template <class Response>
  void Hear(const Response&) {}

  // If a match is still running, the login brings its state, and the player goes on there instead
  // of looking for another one.
  void Hear(const Network::Socket::Response::AuthenticateResponse& account) {
    Note(account.Coins, *account.Inventory);
    account.GameState ? Resume(*account.GameState) : GoToLobby();
  }

  void Hear(const Network::Socket::Response::JoinTableResponse& table) { Sit(*table.Players); }

  // JoinTableResponse must have come before, because SetBoosters needs _position to count this
  // player's own boosters. Board and costs are set before BeginTurn, which may send a request at
  // once.
  void Hear(const Network::Socket::Response::StartGameResponse& start) {
    _is_playing = true;
    _turn = 0;
    _fills = {};
    _has_ended = false;
    SetBoard(*start.Board);
    SetBoosters(*start.SelectedBoosters, *start.ActivationCosts);
    BeginTurn();
  }

  void Hear(const Network::Socket::Response::GetGameStateResponse& state) {
    Resume(*state.GameState);
  }

  void Hear(const Network::Socket::Response::TurnStartResponse&) {
    _is_started = true;
    Play();
  }

  void Hear(const Network::Socket::Response::MoveResponse& move) {
    if (move.MoveData) Watch(*move.MoveData);
    // A valid move costs one and an extra move gives one back: with 2 left, a plain valid move
    // leaves 1, and one with an extra move leaves 2. An invalid move costs nothing.
    if (move.IsValid) --_moves;
    if (move.HasExtraMove) ++_moves;
    Play();
  }

  void Hear(const Network::Socket::Response::UseScoreBoosterResponse& use) {
    if (use.MoveData) Watch(*use.MoveData);
    Play();
  }

  void Hear(const Network::Socket::Response::AttackTurnStartResponse& start) {
    if (start.MoveData) Watch(*start.MoveData);
    // FinalBoard is the state after the log, so the log is replayed first.
    Compare(*start.FinalBoard);
    _is_attacking = true;
    Play();
  }

  void Hear(const Network::Socket::Response::UseAttackBoosterResponse& use) {
    if (use.MoveData) Watch(*use.MoveData);
    // The one who blocks is the one who does not move: on turn 3 position 1 attacks, and position
    // 0 loses its yellow meter. The log has been replayed by now, so obstacles that it lays are
    // removed, too.
    if (use.IsBlocked) {
      _board.RemoveAllObstacles();
      _fills[1 - _turn % 2].Yellow = 0;
    }
    Play();
  }

  void Hear(const Network::Socket::Response::TurnEndResponse& end) {
    if (end.MoveData) Watch(*end.MoveData);
    Compare(*end.FinalBoard);
    // The new count decides who moves next, so it changes only when the finished turn has been
    // replayed and compared.
    ++_turn;
    BeginTurn();
  }

  void Hear(const Network::Socket::Response::GameEndResponse& end) {
    ++(end.Winner == _position ? _wins : _losses);
    _has_won = end.Winner == _position;
    // Stays set until the next UserInfoChangeResponse, where the prize is checked.
    _has_ended = true;
    _is_playing = false;
  }

  // Kept for the check after the match, which then expects these coins and six more boosters.
  void Hear(const Network::Socket::Response::EpisodeIncreasedResponse& episode) {
    _episode_coins = episode.CoinsWon;
    _episode_boosters = 6;
  }

  // Checks the account against the match that has just ended. Note overwrites the old numbers, so
  // they are saved first. From 500 coins, a win with StreakModeProgress 3 must give 600, or 800 if
  // a new episode has brought 200. Of 30 boosters, 2 of them taken into the match, 34 must be
  // there after a new episode.
  void Hear(const Network::Socket::Response::UserInfoChangeResponse& change) {
    const std::int64_t coins = _coins;
    const int boosters = _booster_count;
    Note(change.Coins, *change.Inventory);
    // Changes at other times only refresh the numbers. Clearing the flag here makes each result
    // count once.
    if (!std::exchange(_has_ended, false)) return;
    const int doubled = change.StreakModeProgress == 3 ? 2 : 1;
    const std::int64_t won = _has_won ? BasePrizes::Coins * doubled : 0;
    if (_coins != coins + won + std::exchange(_episode_coins, 0)) Complain("Coins don't add up");
    if (_booster_count != boosters - _brought + std::exchange(_episode_boosters, 0)) {
      Complain("Boosters don't add up");
    }
    GoToLobby();
  }

  // What the player does.

  void GoToLobby() {
    // Needed after a refused state, when no GameEndResponse has cleared the flag.
    _is_playing = false;
    if (_has_enough) return;
    Network::Socket::Request::MatchMakeRequest search;
    search.SelectedAttackBooster = PickBooster();
    search.SelectedScoreBooster = PickBooster();
    search.SelectedDefenceBooster = PickBooster();
    Ask(search);
  }

  // Draws from the whole table for each slot, so the same booster may turn up in more than one of
  // them.
  Core::Match3::EBoosterType PickBooster() {
    return Boosters[_random.Range(0, std::ssize(Boosters))].Type;
  }

  // Rebuilds the match from the server's state alone. Sit comes before SetBoosters, which needs
  // _position, and Play comes last, because it may send a request at once. With _has_ended
  // cleared, an older result is no longer checked against the account.
  void Resume(const Network::Socket::Response::ReconnectData& state) {
    _is_playing = true;
    _has_ended = false;
    Sit(*state.Players);
    SetBoard(*state.Board);
    SetBoosters(*state.SelectedBoosters, *state.ActivationCosts);
    for (int position : {0, 1}) {
      const auto& fills = (*state.BoosterFillCounts)[position];
      _fills[position] = {fills[0], fills[1], fills[2]};
    }
    _turn = state.CurrentTurn;
    _moves = state.RemainingMoveCount;
    _is_started = state.IsTurnStarted;
    _is_attacking = state.IsAttackTurnStarted;
    Play();
  }

  // Whoever is not first in the list sits second. A bot is known by its negative id and is looked
  // for only in the second seat, which is why PlaysForBot asks for odd turns.
  void Sit(const std::vector<Network::Socket::Response::PlayerInfo>& players) {
    _position = players[0].UserId == _id ? 0 : 1;
    _has_bot = players[1].UserId < 0;
  }

  void BeginTurn() {
    _moves = 2;
    _is_started = false;
    _is_attacking = false;
    // After the last turn the match may be over. The player acts anyway, and the server says so.
    Play();
  }

  bool PlaysForBot() const { return _has_bot && _turn % 2 == 1; }

  // Picks one request for the mover, or none while a human rival moves; a bot's requests are sent
  // by this player, too. The checks follow the order of a turn. With 2 moves and a red meter that
  // is full after them, an honest player may send TurnStart, two moves, AttackTurnStart,
  // UseAttackBooster and TurnEnd.
  void Play() {
    if (!_is_playing || (_turn % 2 != _position && !PlaysForBot())) return;
    // With _honesty at 20, about one action in 20 is a lie. At 0 nothing is drawn, and the random
    // sequence stays as it is.
    if (_honesty > 0 && _random.Range(0, _honesty) == 0) return Lie();
    const int mover = _turn % 2;
    const Core::Match3::MeterCounts& fills = _fills[mover];
    const Core::Match3::MeterCounts& costs = _costs[mover];
    if (!_is_started) return Ask(Network::Socket::Request::TurnStartRequest());
    if (_is_attacking) {
      // Attack empties the red meter, so the Play that follows its answer ends the turn here.
      if (fills.Red < costs.Red) return EndTurn();
      return Attack();
    }
    if (_moves > 0) {
      // Asking for equality is enough, because Move never fills a meter beyond its cost.
      if (fills.Blue == costs.Blue && _random.Range(0, 2) == 0) return UseScoreBooster();
      return Move();
    }
    // Turns count from 0: on turn 9, the tenth, the player attacks no more, even with a full red
    // meter.
    if (fills.Red == costs.Red && _turn != 9) return StartAttackTurn();
    EndTurn();
  }

  void Move() {
    const auto& moves = _move_finder.FindValidMoves(_board);
    if (moves.empty()) return Complain("The board has no moves");
    const Core::Match3::PossibleValidMove& move = moves[_random.Range(0, std::ssize(moves))];
    const int tile = move.TargetTile;
    // A row has 8 tiles: from tile 10, one column further is 11 and one row further is 18. Without
    // a direction both are the same tile, which is then played by itself and not swiped.
    const int other = tile + move.MoveDirectionAtColumn + 8 * move.MoveDirectionAtRow;
    const Core::Match3::PlayData& play =
        tile == other ? Generator().GetPlayData(tile)
                      : Generator().GetPlayData(Core::Match3::SwipeData{tile, other});
    ++_moves_made;
    // The mover's meters fill as soon as the move is made, while _moves waits for the answer. With
    // 4 red of 6, collecting 3 gives 6 and not 7.
    Core::Match3::MeterCounts& fills = _fills[_turn % 2];
    const Core::Match3::MeterCounts& costs = _costs[_turn % 2];
    fills.Red = std::min(fills.Red + play.CollectedRedCount, costs.Red);
    fills.Blue = std::min(fills.Blue + play.CollectedBlueCount, costs.Blue);
    fills.Yellow = std::min(fills.Yellow + play.CollectedYellowCount, costs.Yellow);
    Ask(Network::Socket::Request::MoveRequest{.MoveData = play.Moves,
                                              .FinalBoard = play.BoardLastState,
                                              .HasExtraMove = play.HasExtraMove,
                                              .IsValid = play.IsValid,
                                              .Score = play.Score});
    ShowOwn(play);
  }

  void UseScoreBooster() {
    const auto booster = _boosters[_turn % 2].Score;
    const auto& play = Generator().GetPlayData(booster, _random.Range(0, 64));
    _fills[_turn % 2].Blue = 0;
    Ask(Network::Socket::Request::UseScoreBoosterRequest{
        .MoveData = play.Moves,
        .FinalBoard = play.BoardLastState,
        .Score = play.Score,
        .DelayTimeInMilliseconds = play.TotalTime});
    ShowOwn(play);
  }

  // Obstacles are removed before the attack turn begins, and the log of their removal goes along
  // with the request.
  void StartAttackTurn() {
    Network::Socket::Request::AttackTurnStartRequest start;
    std::tie(start.FinalBoard, start.MoveData) = RemoveObstacles();
    Ask(start);
  }

  void Attack() {
    const auto booster = _boosters[_turn % 2].Attack;
    const auto& play = Generator().GetPlayData(booster, _random.Range(0, 64));
    _fills[_turn % 2].Red = 0;
    Ask(Network::Socket::Request::UseAttackBoosterRequest{.MoveData = play.Moves,
                                                          .FinalBoard = play.BoardLastState});
    ShowOwn(play);
  }

  void EndTurn() {
    Network::Socket::Request::TurnEndRequest end;
    // StartAttackTurn has already removed the obstacles, so the board goes out without a log.
    if (_is_attacking) {
      end.FinalBoard = Generator().GetBoardLastState();
    } else {
      std::tie(end.FinalBoard, end.MoveData) = RemoveObstacles();
    }
    Ask(end);
  }

  // Gives the board to report and the log that leads to it, or no log if there was nothing to
  // remove.
  std::pair<Log, Log> RemoveObstacles() {
    if (!_board.HasAnyObstacles()) return {Generator().GetBoardLastState(), std::nullopt};
    const auto& play = Generator().GetPlayDataToRemoveObstacles();
    std::pair<Log, Log> removal{play.BoardLastState, play.Moves};
    ShowOwn(play);
    return removal;
  }

  /// Sends something that the rules forbid.
  void Lie() {
    using namespace Network::Socket::Request;
    // The first tile is from 0 to 55 and the second from 0 to 63, so they need not be neighbours.
    // This play is not shown on the player's own board.
    const auto& play = Generator().GetPlayData(
        Core::Match3::SwipeData{_random.Range(0, 56), _random.Range(0, 64)});
    MoveRequest move{.MoveData = play.Moves,
                     .FinalBoard = play.BoardLastState,
                     .HasExtraMove = play.HasExtraMove,
                     .IsValid = play.IsValid,
                     .Score = 1'000'000};
    // Puts a number from -1 to 255 in a random place. An empty list has no place to draw and stays
    // empty.
    const auto spoil = [&](Numbers& numbers) {
      if (!numbers.empty()) numbers[_random.Range(0, std::ssize(numbers))] = _random.Range(-1, 256);
    };
    // Cases 0 to 4 send moves, some of them changed or empty. The others send a request without
    // asking if its time has come; a TurnStartRequest may even be in order if the turn has not
    // started.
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
    // Each play gets a new generator, which starts from the present board and the mover's costs.
    // The old one is destroyed, so nothing that points into it may be used after this call.
    return _generator.emplace(
        _board,
        Core::Match3::MoveSettings{.ColorWeights = Core::Match3::AllColorsAlike,
                                   .MeterSizes = _costs[_turn % 2]},
        _clock, _random);
  }

  void SetBoard(const Numbers& tiles) {
    _board = Core::Match3::LevelBuilder::Build(tiles, Core::Match3::AllColorsAlike).value().Board;
  }

  /// Shows the player's own play. A bot's play is shown when the server sends it back.
  void ShowOwn(const Core::Match3::PlayData& play) {
    // If a bot's play were shown here as well, Watch would replay its log on a board that has
    // already changed.
    if (!PlaysForBot()) SetBoard(Numbers(play.BoardLastState));
  }

  // A log that can't be read or replayed leads to a complaint and leaves the board as it was.
  void Watch(const Numbers& log) {
    const auto commands = Core::Match3::ReadBoardCommands(log);
    if (!commands.IsSuccessful()) return Complain("An unreadable log");
    const auto play = _replay.Run(_board, commands.SuccessValue());
    if (!play.IsSuccessful()) return Complain("An impossible log: " + play.ErrorValue());
    play.SuccessValue().Board.CopyTo(_board);
  }

  // Takes over the server's board even after a difference, so that one mistake is not complained
  // about every turn.
  void Compare(const Numbers& tiles) {
    Numbers own;
    Core::Match3::BoardState(_board).AppendSerialized(own);
    if (own != tiles) Complain("Another board");
    SetBoard(tiles);
  }

  void SetBoosters(const std::vector<std::vector<Core::Match3::EBoosterType>>& boosters,
                   const std::vector<Numbers>& costs) {
    for (int position : {0, 1}) {
      const auto& own = boosters[position];
      _boosters[position] = {own[0], own[1], own[2]};
      _costs[position] = {costs[position][0], costs[position][1], costs[position][2]};
    }
    // Free boosters don't reduce the stock. With one free booster and two others, _brought is 2,
    // and the check after the match expects two fewer.
    _brought = static_cast<int>(std::ranges::count_if(
        boosters[_position],
        [](Core::Match3::EBoosterType booster) { return !FindBooster(booster)->IsFree; }));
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

  // Only a placeholder of 64 tiles until a start or a state brings the real board.
  Core::Match3::Board _board{Core::Match3::MatchGrid, std::vector<Core::Match3::Tile>(64)};
  Core::Match3::MoveFinder _move_finder{Core::Match3::MatchGrid};
  Core::Match3::Replay _replay{10, {}};
  // Kept as a member so that a play can still be read after Generator() has returned.
  std::optional<Core::Match3::BoardCommandsGenerator> _generator;
  bool _is_playing = false;
  int _position = 0;
  bool _has_bot = false;
  int _turn = 0;
  int _moves = 0;
  bool _is_started = false;
  bool _is_attacking = false;
  std::array<Data::BoosterSelection, 2> _boosters;
  std::array<Core::Match3::MeterCounts, 2> _costs;
  std::array<Core::Match3::MeterCounts, 2> _fills;
  int _brought = 0;  // boosters that the match will cost
  bool _has_ended = false;
  bool _has_won = false;
  std::int64_t _episode_coins = 0;
  int _episode_boosters = 0;
};

}  // namespace Glintara::Servers
