/*
 * Runs one table from the joining of its two guests to its closing. Requests reach the `Do`
 * overloads, which check the turn, let `_duel` judge the play and relay it, while `Update` has to
 * be called regularly to act on the deadlines. A turn goes from `BeginTurn` through `StartClock`
 * to `GoOn`, which begins the next one or calls `End`. `_duel` exists only during a match, and
 * much of the private code needs it. `_end` keeps a decided match until it is booked, and only
 * then are the players told.
 */
#include "backend/duels/table.h"

#include <algorithm>
#include <chrono>
#include <limits>
#include <utility>

#include "backend/duels/account_messages.h"
#include "backend/duels/duel_messages.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/tiles/board_creator.h"
#include "game/match3/tiles/move_finder.h"

namespace Glintara::Servers {

using namespace Network::Socket::Request;
using namespace Network::Socket::Response;
using Core::Match3::Board;
using Engine::Seconds;

namespace {

constexpr int TurnTime = 30;
constexpr int AttackTurnTime = 15;
constexpr int RematchTime = 20;
/// The offer of a rematch begins when the screen with the result is open.
constexpr Seconds ResultTime{5};
// Counts for a whole turn, not for each loss: `BeginTurn` refills `_patience`, and `Return` keeps
// what is left of it.
constexpr Seconds LossTime{30};
constexpr int ChoiceTime = 60;
/// How late a slow line brings a player's clock, and then what they choose in its last second.
constexpr Seconds LineTime{4};
/// How long a client may stay silent after the end of its time: the client's clock starts after the
/// texts of a turn, and it lets animations finish.
constexpr Seconds SilenceTime{15};
// The time to begin a turn, and again to react after `Remind`. The longest turn is thus 20 + 30 +
// 15 + 15 = 80 seconds.
constexpr Seconds TurnStartTime{20};
/// All that a turn may take, beside the pauses for boosters and lost connections.
constexpr Seconds LongestTurn = TurnStartTime + Seconds(TurnTime + AttackTurnTime) + SilenceTime;

Board NewBoard(Engine::Random& random) {
  const Core::Match3::MoveFinder move_finder(Core::Match3::MatchGrid);
  while (true) {
    const int seed = random.Range(0, std::numeric_limits<int>::max());
    Board board =
        Core::Match3::CreateMatchBoard(Duel::ColorWeights, static_cast<std::uint32_t>(seed));
    if (move_finder.HasValidMove(board)) return board;
  }
}

/// In whole seconds. A tiny error of the calculation doesn't add another one.
int RoundedUp(Seconds time) {
  // Rounding to milliseconds first turns 12.0000001 seconds into 12, while 12.3 still becomes 13.
  const auto exact = std::chrono::round<std::chrono::milliseconds>(time);
  return static_cast<int>(std::chrono::ceil<std::chrono::seconds>(exact).count());
}

}  // namespace

Table::Table(Hall& hall, std::int64_t id, Kind kind, const Guest& first, const Guest& second)
    : _hall(hall), _id(id), _kind(kind), _guests{first, second} {
  // In a match the boosters count as chosen, so `StartWhenReady` begins it at once. A challenge
  // waits for `Choose`, for 60 + 4 seconds at most before `Update` closes the table.
  for (Guest& guest : _guests) {
    guest.WantsToPlay = true;
    guest.HasChosenBoosters = kind == Kind::Match;
  }
  _silence_ends_at = Now() + Seconds(ChoiceTime) + LineTime;
  Join();
  StartWhenReady();
}

std::optional<int> Table::PositionOf(int player) const {
  for (const int position : Positions) {
    if (_guests[position].Info.UserId == player) return position;
  }
  return {};
}

void Table::Join() {
  JoinTableResponse join;
  join.Players = {_guests[0].Info, _guests[1].Info};
  join.RematchTimeInSeconds = RematchTime;
  join.TableId = _id;
  if (_kind == Kind::Match) return Tell(join);
  JoinChallengeResponse challenge;
  static_cast<JoinTableResponse&>(challenge) = join;
  challenge.ChoiceTimeInSeconds = ChoiceTime;
  Tell(challenge);
}

void Table::Choose(int position, const Data::ChosenBoosters& boosters) {
  Guest& guest = _guests[position];
  guest.Boosters = boosters;
  guest.HasChosenBoosters = true;
  Tell(guest, SelectBoosterResponse());
  StartWhenReady();
}

void Table::AskForRematch(int position) {
  if (IsPlaying()) return;
  _guests[position].WantsToPlay = true;
  Tell(_guests[1 - position], RematchResponse());
  StartWhenReady();
}

void Table::StartWhenReady() {
  // Two players must both choose boosters and want to play. `Start` clears both flags, so a
  // rematch needs both again. Against a bot, the choice alone is enough.
  const auto is_ready = [&](const Guest& guest) {
    return guest.IsBot() || (guest.HasChosenBoosters && (guest.WantsToPlay || HasBot()));
  };
  if (std::ranges::all_of(_guests, is_ready)) Start();
}

void Table::Start() {
  std::optional<Board> board;
  for (Guest& guest : _guests) {
    guest.HasChosenBoosters = false;
    guest.WantsToPlay = false;
    const int player = static_cast<int>(guest.Info.UserId);
    // Takes the board out of the hall, so it serves for one match. If both players have one, both
    // are used up and the second guest's is played.
    const auto wanted = _hall.boards.extract(player);
    if (wanted) board = std::move(wanted.mapped());
  }
  if (!board) board = NewBoard(_hall.world.random);
  _duel.emplace(*std::move(board), std::array{_guests[0].Boosters, _guests[1].Boosters});
  _game_id = _hall.NextGameId();
  _has_played = true;

  StartGameResponse start = DescribeStart(*_duel);
  start.TurnTime = TurnTime;
  start.AttackTurnTime = AttackTurnTime;
  start.GameId = _game_id;
  Tell(start);
  BeginTurn();
}

ReconnectData Table::Describe() const {
  ReconnectData match = DescribeDuel(*_duel);
  match.Players = {_guests[0].Info, _guests[1].Info};
  match.TurnTime = TurnTime;
  match.AttackTurnTime = AttackTurnTime;
  match.RemainingTurnTime = RoundedUp(RemainingTime());
  match.TableId = _id;
  match.GameId = _game_id;
  return match;
}

// Against a bot, the client at position 0 plays both sides, so its position doesn't tell whose
// turn it is.
Outcome Table::CheckTurn(int position) const {
  if (!HasBot() && position != _duel->TurnPosition()) return Refuse(ErrorCodes::NotUserTurn);
  return Outcome::Success();
}

/// Plays come no faster than the rival can watch them. But a bad line may hold back what a player
/// has done, and then bring it all at once.
template <class Play>
Outcome Table::Take(int position, const Play& play) {
  TRY(CheckTurn(position));
  // `_watched_at` runs ahead of the clock when plays come faster than they can be watched. A
  // single play may still take it past this limit.
  if (_watched_at > Now() + Connection::LongestSilence) {
    return Refuse(ErrorCodes::Unknown, "Nobody can watch so much");
  }
  // At time 100, with plays to watch until 103, a play of 2 seconds moves this to 105. A refused
  // play returns early and leaves it as it was.
  _watched_at = std::max(_watched_at, Now()) + TRY(_duel->Play(play));
  return Outcome::Success();
}

/// Sends a play to both players, but its log only to the other one: the mover's client has played
/// it already. For a bot's play, the other one is the client that moves for the bot.
template <class Message>
void Table::Relay(int mover, Message message) {
  Tell(_guests[1 - mover], message);
  message.MoveData.reset();
  Tell(_guests[mover], message);
}

Outcome Table::Do(int position, const TurnStartRequest&) {
  TRY(CheckTurn(position));
  TRY(_duel->StartTurn());
  StartClock(TurnTime);
  Tell(TurnStartResponse());
  return Outcome::Success();
}

Outcome Table::Do(int position, const MoveRequest& request) {
  // Players may try as many swaps as they like. A rival who can't keep up isn't shown those that
  // are undone.
  constexpr Seconds MostUndone{5};
  if (!request.IsValid && !HasBot() && _watched_at > Now() + MostUndone) {
    // This path goes round `Take`, so the turn is checked here. The duel still plays the swap, but
    // `_watched_at` doesn't grow.
    TRY(CheckTurn(position));
    TRY(_duel->Play(request));
    Tell(_guests[position], MoveResponse());
    return Outcome::Success();
  }
  TRY(Take(position, request));
  if (request.IsValid) NotePlay();  // a turn isn't prolonged by swaps that are undone
  MoveResponse move;
  move.MoveData = request.MoveData.value_or(std::vector<int>());
  move.HasExtraMove = request.HasExtraMove;
  move.Score = request.Score;
  move.IsValid = request.IsValid;
  // Not `position`: when the client at 0 moves for the bot at 1, the mover is 1, and so the client
  // at 0 gets the data.
  Relay(_duel->TurnPosition(), std::move(move));
  return Outcome::Success();
}

Outcome Table::Do(int position, const UseScoreBoosterRequest& request) {
  TRY(Take(position, request));
  UseScoreBoosterResponse use;
  use.MoveData = request.MoveData;
  use.Score = request.Score;
  use.DelayTimeInMilliseconds =
      std::clamp(request.DelayTimeInMilliseconds, 0, Core::Match3::LongestBooster);
  ProlongTurn(std::chrono::milliseconds(use.DelayTimeInMilliseconds));
  NotePlay();
  Relay(_duel->TurnPosition(), std::move(use));
  return Outcome::Success();
}

Outcome Table::Do(int position, const AttackTurnStartRequest& request) {
  TRY(CheckTurn(position));
  TRY(_duel->StartAttackTurn(request));
  // Replaces what is left of the first clock instead of adding to it. `_latest_end` stays, so the
  // whole turn keeps its limit.
  StartClock(AttackTurnTime);
  AttackTurnStartResponse start;
  start.FinalBoard = request.FinalBoard;
  start.MoveData = request.MoveData;
  Relay(_duel->TurnPosition(), std::move(start));
  return Outcome::Success();
}

Outcome Table::Do(int position, const UseAttackBoosterRequest& request) {
  TRY(CheckTurn(position));
  UseAttackBoosterResponse use;
  use.IsBlocked = TRY(_duel->Play(request));
  use.MoveData = request.MoveData;
  NotePlay();
  Relay(_duel->TurnPosition(), std::move(use));
  return Outcome::Success();
}

Outcome Table::Do(int position, const TurnEndRequest& request) {
  TRY(CheckTurn(position));
  // Read before `EndTurn`, after which it may be the other one's turn.
  const int mover = _duel->TurnPosition();
  TRY(_duel->EndTurn(request));
  TurnEndResponse end;
  end.FinalBoard = request.FinalBoard;
  end.MoveData = request.MoveData;
  Relay(mover, std::move(end));
  GoOn();
  return Outcome::Success();
}

void Table::GoOn() {
  if (const auto winner = _duel->Winner()) return End(*winner);
  if (_duel->IsTieBreak()) Tell(TieBreakerResponse());
  BeginTurn();
}

void Table::BeginTurn() {
  // The next player may still be watching the last plays. At time 100, with plays until 106, the
  // turn should begin by 126, and its latest end is 186 unless that is put off.
  const Seconds begin = std::max(Now(), _watched_at);
  _silence_ends_at = begin + TurnStartTime;
  _latest_end = begin + LongestTurn;
  _patience = LossTime;
  WaitForAwaited();
}

void Table::StartClock(int time) {
  _turn_ends_at = Now() + Seconds(time);
  _silence_ends_at = _turn_ends_at + SilenceTime;
}

void Table::ProlongTurn(Seconds time) {
  _turn_ends_at += time;
  _latest_end += time;
}

void Table::NotePlay() {
  // If the turn ends at 130, a play at 110 counts as one at 130 and gives time until 145. One at
  // 138 gives until 153, and later ones until 160 at most.
  const Seconds played = std::clamp(Now(), _turn_ends_at, _turn_ends_at + SilenceTime);
  _silence_ends_at = std::max(_silence_ends_at, played + SilenceTime);
}

Seconds Table::RemainingTime() const {
  if (!_duel->IsTurnStarted()) return Seconds(TurnTime);
  return std::max(_turn_ends_at - Now(), Seconds(0));
}

void Table::Update() {
  if (!IsPlaying()) {
    if (!_is_closed && Now() >= _silence_ends_at) Close();
    return;
  }
  // The order matters: a decided match only has to be booked, and while a lost player is awaited,
  // silence isn't counted.
  if (_end) return BookEnd();
  if (!_lost_at) return CheckSilence();
  if (Now() >= *_lost_at) End(1 - AwaitedPosition());
}

void Table::CheckSilence() {
  if (Now() < std::min(_silence_ends_at, _latest_end)) return;
  // Success means that the turn hadn't begun: it runs now, and the player gets another chance. At
  // the next silence this fails, and the turn is ended. For a turn due from 100, without any word,
  // that is at 120 and 140.
  if (_duel->StartTurn().IsSuccessful()) return Remind();
  const TurnEndRequest silent = _duel->EndSilentTurn(_hall.world.clock, _hall.world.random);
  TurnEndResponse end;
  end.FinalBoard = silent.FinalBoard;
  end.MoveData = silent.MoveData;
  Tell(end);
  GoOn();
}

/// Tells the client that its turn, which it should have begun, runs by now. An error in a match
/// makes it ask for the state of the match, and `Resume`.
void Table::Remind() {
  StartClock(TurnTime);
  // Has to follow `StartClock`, whose limit it shortens. After a reminder at 120 the turn runs
  // until 150, but a silent client has only until 140. `Resume` lifts that to 165.
  _silence_ends_at = Now() + TurnStartTime;
  TurnStartResponse reminder;
  Tell(_guests[1 - AwaitedPosition()], reminder);
  reminder.Error = ErrorCodes::TurnNotStarted;
  Tell(_guests[AwaitedPosition()], reminder);
}

void Table::Resume(int position) {
  if (position == AwaitedPosition() && _duel->IsTurnStarted()) {
    _silence_ends_at = std::max(_silence_ends_at, _turn_ends_at + SilenceTime);
  }
  TellOfWait(position);
}

void Table::Leave(int position) {
  if (IsPlaying()) return End(1 - position, true);
  Close();
}

void Table::Lose(int position) {
  // Cleared first, as `Tell` and `IsAway` go by it.
  _guests[position].Client = nullptr;
  if (!IsPlaying()) return Close();
  WaitForAwaited();
}

void Table::Return(int position, Connection& client) {
  _guests[position].Client = &client;
  if (!_lost_at || position != AwaitedPosition()) return;
  // The time spent waiting is added to the limits of the turn. If the wait runs from 100 to 130
  // and the player is back at 112, both move by 12, and 18 seconds of patience are left.
  const Seconds patience = std::max(*_lost_at - Now(), Seconds(0));
  _silence_ends_at += _patience - patience;
  _latest_end += _patience - patience;
  _patience = patience;
  _lost_at.reset();
  Tell(_guests[1 - position], OpponentReconnectedResponse());
}

/// Tells the rival that the match waits for a lost player. This stops the rival's own play, so it
/// is told only when the match really has to wait.
void Table::WaitForAwaited() {
  const int position = AwaitedPosition();
  if (_lost_at || _end || !_guests[position].IsAway()) return;
  _lost_at = Now() + _patience;
  TellOfWait(1 - position);
}

void Table::TellOfWait(int position) {
  if (!_lost_at) return;
  OpponentDisconnectedResponse wait;
  wait.TechnicalLossTimerInSeconds = RoundedUp(*_lost_at - Now());
  Tell(_guests[position], wait);
}

void Table::End(int winner, bool somebody_leaves) {
  // The first winner stands. A later call, as from `Leave` while the booking still fails, only
  // adds that somebody leaves.
  if (!_end) _end = {winner, false};
  _end->SomebodyLeaves |= somebody_leaves;
  BookEnd();
}

void Table::BookEnd() {
  const auto [winner, somebody_leaves] = *_end;
  std::array<Prize, 2> prizes;
  const auto book = [&] {
    for (const int position : Positions) {
      const Guest& guest = _guests[position];
      if (guest.IsBot()) continue;
      prizes[position] = BookResult(_hall.world, _hall.leagues,
                                    {.Player = static_cast<int>(guest.Info.UserId),
                                     .Boosters = guest.Boosters,
                                     .HasWon = position == winner,
                                     .IsChallenge = _kind == Kind::Challenge});
    }
  };
  // Until this succeeds, `_end` and `_duel` stay, so that `Update` comes back here, and nobody is
  // told a result. Each attempt fills in the prizes anew.
  if (!_booking.Book(Now(), [&] { _hall.world.database.Book(book); })) return;
  const std::vector scores{_duel->SideOf(0).Score, _duel->SideOf(1).Score};
  _end.reset();
  _duel.reset();
  _lost_at.reset();
  // At time 100, with plays to watch until 103, the table stays open for a rematch until 103 + 5 +
  // 20 + 4 = 132.
  _silence_ends_at = std::max(Now(), _watched_at) + ResultTime + Seconds(RematchTime) + LineTime;

  for (const int position : Positions) {
    GameEndResponse end;
    end.Winner = winner;
    end.StreakModeMultiplier = 1;
    end.Scores = scores;
    if (_kind == Kind::Match) {
      end.BaseTrophyIncrease = BasePrizes::Trophies;
      end.BaseTrophyDecrease = BasePrizes::LostTrophies;
      end.BaseCoinChange = BasePrizes::Coins;
      end.BaseBatteryChange = prizes[position].Batteries ? BasePrizes::Batteries : 0;
      end.StreakModeMultiplier = BasePrizes::StreakMultiplier;
    }
    Tell(_guests[position], end);
  }
  // Comes after the result, so that clients get that first. Closing doesn't cut them off: the
  // prizes below still reach those who are connected.
  if (somebody_leaves || _guests[0].IsAway() || _guests[1].IsAway()) Close();
  for (const int position : Positions) {
    if (_guests[position].Client) TellOf(prizes[position], _guests[position], position == winner);
  }
}

void Table::TellOf(const Prize& prize, const Guest& guest, bool has_won) {
  const Player player = _hall.world.players.Get(static_cast<int>(guest.Info.UserId));
  if (prize.Episode) Tell(guest, DescribeEpisode(*prize.Episode));
  Tell(guest, DescribeChange(_hall.world, player.Id));
  if (prize.HasJoinedLeague) {
    Tell(guest, DescribeLeague(_hall.leagues, player));
    Tell(guest, JoinLeagueResponse());
  }
  if (!prize.Batteries) return;
  if (has_won) {
    LeagueWinResponse win;
    win.NewMultiplierIndex = player.MultiplierIndex;
    win.BatteryChange = *prize.Batteries;
    return Tell(guest, win);
  }
  Tell(guest, LeagueLoseResponse());
  Tell(guest, DescribeLeague(_hall.leagues, player));
  if (player.LostMultiplierIndex > 0) Tell(guest, DescribeOffer(player.LostMultiplierIndex));
}

void Table::Close() {
  _is_closed = true;
  _closed_at = Now();
  Tell(LeaveTableResponse());
}

}  // namespace Glintara::Servers
