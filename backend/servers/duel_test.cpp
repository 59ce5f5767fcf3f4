/*
 * Lets two test clients play matches against a Backend in stepped time and checks what both of
 * them hear. A recorded duel supplies the plays: RecordedDuel replays a log on its own copy of the
 * board, the test sends log and board as the mover's client would, and the answers, the rival's
 * copies and the game state are compared with that copy. The clock moves when a test advances it,
 * so time limits can be checked to the second. Other tests send what a client could make up, such
 * as matches without end, and the last one goes through a real socket.
 */
#include <fstream>
#include <gmock/gmock.h>
#include <iterator>
#include <sstream>

#include "backend/servers/backend.h"
#include "backend/servers/test_player_fixture.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/moves/replay.h"
#include "game/match3/tiles/level_builder.h"
#include "testing/wait.h"

namespace Glintara::Servers {
namespace {

using namespace Network::Socket::Request;
using namespace Network::Socket::Response;
using namespace std::chrono_literals;
using Core::Match3::BoardState;
using Core::Match3::EBoosterType;
using Core::Match3::MeterCounts;
using testing::ElementsAre;
using Numbers = std::vector<int>;

constexpr int Mira = 101;
constexpr int Elodie = 102;
// A whole steering command: the word, Mira's id and 64 tiles in rows of eight. It has to be given
// before the match is made. The logs in the recorded file are replayed on the board that is dealt,
// so changing a tile here can make them invalid.
constexpr auto SteeredBoard =
    "board 101 3 6 1 3 6 1 3 1 1 6 6 4 2 3 5 2 3 2 4 1 5 5 2 4 6 5 1 3 5 2 2 5 "
    "5 5 1 3 6 1 6 1 3 6 5 1 4 1 5 4 2 5 2 6 5 4 5 3 1 5 5 3 5 6 4 6";

class DuelTest : public testing::Test {
 protected:
  Engine::SteppedClock clock;
  Engine::Random random{7};
  Backend backend{clock, random};
};

/// Plays a recorded duel, as two clients would. A line of it has the player, the points, the extra
/// move, the player's red, blue and yellow meter afterwards, and the log.
class RecordedDuel {
 public:
  struct Play {
    int Player = 0;
    int Score = 0;
    bool HasExtraMove = false;
    // Kept as bytes, the form in which the game state reports the meters, so that both compare
    // directly.
    Network::Socket::Bytes Meters;
    Numbers Log;
  };

  explicit RecordedDuel(const Numbers& board)
      : _board(*Core::Match3::LevelBuilder::Build(board, Core::Match3::AllColorsAlike)) {}

  // Peeking sets no position, so this can be asked between plays. A file that couldn't be opened
  // gives EOF as well and looks like a duel that is over.
  bool IsOver() { return _file.peek() == EOF; }

  // Reads one line and moves the board on by replaying its log. `Board()` therefore gives the
  // board before a play until `Next()` is called, and the board after it from then on; callers
  // rely on that order. After the six leading numbers, whatever is left of the line is the log. A
  // log that can't be read or replayed throws.
  Play Next() {
    Play play;
    std::string line;
    std::getline(_file, line);
    std::istringstream numbers(line);
    numbers >> play.Player >> play.Score >> play.HasExtraMove;
    for (int color = 0, stones = 0; color < 3; ++color) {
      numbers >> stones;
      play.Meters.push_back(static_cast<std::uint8_t>(stones));
    }
    play.Log.assign(std::istream_iterator<int>(numbers), {});
    const auto commands = Core::Match3::ReadBoardCommands(play.Log).SuccessOrThrow();
    _board = Core::Match3::Replay(10, {}).Run(_board, commands).SuccessOrThrow().Board;
    return play;
  }

  Numbers Board() const {
    Numbers tiles;
    _board.AppendSerialized(tiles);
    return tiles;
  }
  // For an attack that was blocked: the recorded log has put the obstacles on this copy, while the
  // server's board stays without them.
  void RemoveObstacles() {
    for (const int tile : _board.WithObstacle()) _board.RemoveObstacle(tile);
  }

 private:
  // A relative path, so the test has to run in the folder from which it resolves.
  std::ifstream _file{"game/match3/moves/recorded_duel.txt"};
  BoardState _board;
};

// Follows all twelve turns of the recording. Both clients and the server's state are checked after
// a play, so a difference shows at the play that caused it and not in the final score.
TEST_F(DuelTest, IsCountedAndRelayed) {
  backend.Steer(SteeredBoard);
  TestPlayer players[] = {{backend, Mira}, {backend, Elodie}};
  TestPlayer& mira = players[0];
  TestPlayer& elodie = players[1];
  EXPECT_EQ(mira.Hear<AuthenticateResponse>().Coins, 1500);
  EXPECT_EQ(elodie.Hear<AuthenticateResponse>().Name, "Élodie");

  mira.Send(MatchMakeRequest{.SelectedAttackBooster = EBoosterType::Ice,
                             .SelectedScoreBooster = EBoosterType::Hammer,
                             .SelectedDefenceBooster = EBoosterType::Shield});
  elodie.Send(MatchMakeRequest{.SelectedAttackBooster = EBoosterType::Ivy,
                               .SelectedScoreBooster = EBoosterType::Lightning,
                               .SelectedDefenceBooster = EBoosterType::Shield});
  EXPECT_THAT(mira.HearAll(), ElementsAre("MatchMake", "JoinTable", "StartGame"));
  elodie.Hear<MatchMakeResponse>();
  const JoinTableResponse table = elodie.Hear<JoinTableResponse>();
  EXPECT_THAT(*table.Players, ElementsAre(PlayerInfo{Mira, "Mira", 1500, 45},
                                          PlayerInfo{Elodie, "Élodie", 820, 60}));
  const StartGameResponse start = elodie.Hear<StartGameResponse>();
  EXPECT_EQ(start.GameId, 1767225600000);
  EXPECT_EQ(start.ScoreMultiplier, 10);
  EXPECT_THAT(*start.ActivationCosts, ElementsAre(ElementsAre(3, 3, 4), ElementsAre(4, 4, 4)));

  RecordedDuel duel(*start.Board);
  int scores[2] = {};
  // What each turn plays: m is a move, s and a are the boosters, e removes obstacles at its end.
  const std::string turns[] = {"mm",  "mm",    "msmm", "mma", "mme", "mm",
                               "mma", "msmma", "mme",  "mm",  "mm",  "mmma"};
  for (int turn = 0; turn < std::ssize(turns); ++turn) {
    SCOPED_TRACE("turn " + std::to_string(turn));
    TestPlayer& mover = players[turn % 2];
    TestPlayer& rival = players[1 - turn % 2];
    clock.Advance(10s);  // both have seen the last turn
    mover.Send(TurnStartRequest());
    EXPECT_THAT(mover.HearAll(), ElementsAre("TurnStart"));
    EXPECT_THAT(rival.HearAll(), ElementsAre("TurnStart"));
    TurnEndRequest end;
    for (const char kind : turns[turn]) {
      if (kind == 'a') {
        // The attack begins on the board as the moves have left it. That is why this comes before
        // `duel.Next()`, which would already put the obstacles on it.
        mover.Send(AttackTurnStartRequest{.FinalBoard = duel.Board()});
        EXPECT_EQ(mover.Hear<AttackTurnStartResponse>().FinalBoard, duel.Board());
        EXPECT_EQ(rival.Hear<AttackTurnStartResponse>().FinalBoard, duel.Board());
        // Neither a second start nor a move may follow once the attack has begun; both get error
        // 21.
        mover.Send(AttackTurnStartRequest{.FinalBoard = duel.Board()});
        mover.Send(MoveRequest());
        EXPECT_THAT(mover.HearAll(), ElementsAre("AttackTurnStart 21", "Move 21"))
            << "there is neither more time nor another move";
      }
      const RecordedDuel::Play play = duel.Next();
      ASSERT_EQ(play.Player, turn % 2);
      scores[play.Player] += play.Score;
      if (kind == 'm') {
        mover.Send(MoveRequest{.MoveData = play.Log,
                               .FinalBoard = duel.Board(),
                               .HasExtraMove = play.HasExtraMove,
                               .IsValid = true,
                               .Score = play.Score});
        const MoveResponse own = mover.Hear<MoveResponse>();
        EXPECT_EQ(own.Error, 0);
        EXPECT_EQ(own.MoveData, std::nullopt);
        EXPECT_EQ(own.HasExtraMove, play.HasExtraMove);
        EXPECT_EQ(own.Score, play.Score);
        EXPECT_EQ(rival.Hear<MoveResponse>().MoveData, play.Log);
      } else if (kind == 's') {
        mover.Send(UseScoreBoosterRequest{.MoveData = play.Log,
                                          .FinalBoard = duel.Board(),
                                          .Score = play.Score,
                                          .DelayTimeInMilliseconds = 1500});
        EXPECT_EQ(mover.Hear<UseScoreBoosterResponse>().MoveData, std::nullopt);
        const UseScoreBoosterResponse copy = rival.Hear<UseScoreBoosterResponse>();
        EXPECT_EQ(copy.MoveData, play.Log);
        EXPECT_EQ(copy.Score, play.Score);
        EXPECT_EQ(copy.DelayTimeInMilliseconds, 1500);
      } else if (kind == 'a') {
        mover.Send(UseAttackBoosterRequest{.MoveData = play.Log, .FinalBoard = duel.Board()});
        const bool is_blocked = turn == 6;
        // Mira's attack in turn 6 meets Elodie's shield. The request above still carries the board
        // with the obstacles, as her client can't know of the block. They are removed afterwards,
        // so that the copy equals the server's board in the state check below.
        if (is_blocked) duel.RemoveObstacles();
        EXPECT_EQ(mover.Hear<UseAttackBoosterResponse>().IsBlocked, is_blocked);
        EXPECT_EQ(rival.Hear<UseAttackBoosterResponse>().MoveData, play.Log);
      } else {
        // Removing obstacles is no request of its own: its log travels in the TurnEnd. Until that
        // is sent the server knows nothing of it, so the state check is skipped.
        end.MoveData = play.Log;
        continue;
      }
      mover.Send(GetGameStateRequest());
      const ReconnectData state = *mover.Hear<GetGameStateResponse>().GameState;
      EXPECT_THAT(*state.Scores, ElementsAre(scores[0], scores[1]));
      EXPECT_EQ((*state.BoosterFillCounts)[play.Player], play.Meters);
      EXPECT_EQ(state.Board, duel.Board());
      if (kind == 's') EXPECT_EQ(state.RemainingTurnTime, 32) << "with the booster's own time";
      if (kind == 'a') EXPECT_EQ(state.RemainingTurnTime, 15);
    }
    end.FinalBoard = duel.Board();
    mover.Send(end);
    EXPECT_EQ(mover.Hear<TurnEndResponse>().MoveData, std::nullopt);
    const TurnEndResponse copy = rival.Hear<TurnEndResponse>();
    EXPECT_EQ(copy.FinalBoard, duel.Board());
    EXPECT_EQ(copy.MoveData, end.MoveData);
    // Index 9 is the tenth turn, five for each player. The match doesn't end there but goes on
    // with a tie break of two more turns, 10 and 11.
    if (turn == 9) {
      EXPECT_THAT(mira.HearAll(), ElementsAre("TieBreaker"));
      EXPECT_THAT(elodie.HearAll(), ElementsAre("TieBreaker"));
    }
  }
  EXPECT_TRUE(duel.IsOver());
  EXPECT_THAT(scores, ElementsAre(610, 710));

  EXPECT_EQ(elodie.Hear<GameEndResponse>().Winner, 1);
  const UserInfoChangeResponse won = elodie.Hear<UserInfoChangeResponse>();
  // The win adds 50 coins to Elodie's 820 and ten trophies to her 60. Mira's loss takes five of
  // her 45.
  EXPECT_EQ(won.Coins, 870);
  EXPECT_EQ(won.Trophies, 70);
  EXPECT_EQ(won.StreakModeProgress, 1);
  EXPECT_EQ(won.Inventory->Boosters->at(0).Amount, 1);  // Ivy
  EXPECT_EQ(won.Inventory->Boosters->at(1).Amount, 2);  // Lightning
  const GameEndResponse end = mira.Hear<GameEndResponse>();
  EXPECT_EQ(end.BaseCoinChange, 50);
  EXPECT_EQ(end.BaseBatteryChange, 0);
  EXPECT_EQ(mira.Hear<UserInfoChangeResponse>().Trophies, 40);

  // Elodie asks first, so the answer to her choice comes before Rematch, which she hears when Mira
  // asks too. For Mira, the second to ask, Rematch comes first. The new match starts once both
  // have chosen.
  for (TestPlayer* player : {&elodie, &mira}) {
    player->Send(RematchRequest());
    player->Send(SelectBoosterRequest{.AttackBooster = 2, .ScoreBooster = 15, .DefenseBooster = 1});
  }
  EXPECT_THAT(mira.HearAll(), ElementsAre("Rematch", "SelectBooster", "StartGame"));
  EXPECT_THAT(elodie.HearAll(), ElementsAre("SelectBooster", "Rematch", "StartGame"));
}

// Three recorded turns are played normally. In the fourth, Elodie uses up nearly all the time she
// has and doesn't end it, so the server has to.
TEST_F(DuelTest, EndsATurnThatNeverWouldEnd) {
  backend.Steer(SteeredBoard);
  TestPlayer players[] = {{backend, Mira}, {backend, Elodie}};
  players[0].Send(MatchMakeRequest());
  players[1].Send(MatchMakeRequest{.SelectedAttackBooster = EBoosterType::Ivy,
                                   .SelectedScoreBooster = EBoosterType::Lightning});
  players[0].Send(GetGameStateRequest());
  players[0].Hear<AuthenticateResponse>();
  players[0].Hear<MatchMakeResponse>();
  players[0].Hear<JoinTableResponse>();
  RecordedDuel duel(*players[0].Hear<StartGameResponse>().Board);
  const auto play = [&](TestPlayer& mover, char kind) {
    const RecordedDuel::Play next = duel.Next();
    if (kind == 's') {
      return mover.Send(UseScoreBoosterRequest{
          .MoveData = next.Log, .FinalBoard = duel.Board(), .Score = next.Score});
    }
    mover.Send(MoveRequest{.MoveData = next.Log,
                           .FinalBoard = duel.Board(),
                           .HasExtraMove = next.HasExtraMove,
                           .IsValid = true,
                           .Score = next.Score});
  };
  int turn = 0;
  for (const std::string_view plays : {"mm", "mm", "msmm"}) {
    TestPlayer& mover = players[turn++ % 2];
    mover.Send(TurnStartRequest());
    for (const char kind : plays) play(mover, kind);
    clock.Advance(10s);  // both have seen all
    mover.HearAll();
    // The recorded turn has used up its moves, including the extra ones it earned, so one more
    // gets error 14.
    mover.Send(MoveRequest());
    EXPECT_THAT(mover.HearAll(), ElementsAre("Move 14")) << "no more moves in this turn";
    mover.Send(TurnEndRequest{.FinalBoard = duel.Board()});
  }
  for (TestPlayer& player : players) player.HearAll();

  // She does everything at the last moment.
  TestPlayer& elodie = players[1];
  int seconds = 0;
  // Goes on to a given second, counted from the start of Elodie's turn. Both clients ping once a
  // second, so that neither is taken for silent during the long waits.
  const auto wait_until = [&](int end) {
    for (; seconds < end; ++seconds) {
      for (TestPlayer& player : players) player.Send(PingRequest());
      clock.Advance(1s);
    }
  };
  wait_until(19);
  elodie.Send(TurnStartRequest());
  wait_until(63);
  // She began at second 19, so 44 seconds have passed. SilentTurnsEnd in the game server's tests
  // shows that a turn left alone is over by 45.
  play(elodie, 'm');
  play(elodie, 'm');
  wait_until(77);
  elodie.Send(AttackTurnStartRequest{.FinalBoard = duel.Board()});
  const RecordedDuel::Play attack = duel.Next();
  elodie.Send(UseAttackBoosterRequest{.MoveData = attack.Log, .FinalBoard = duel.Board()});
  wait_until(79);
  auto heard = players[0].HearAll();
  std::erase(heard, "Ping");
  EXPECT_THAT(heard,
              ElementsAre("TurnStart", "Move", "Move", "AttackTurnStart", "UseAttackBooster"));
  // At second 79 no TurnEnd had been heard; it has to come by 81. Pings are in this list too,
  // hence `Contains`.
  wait_until(81);
  EXPECT_THAT(players[0].HearAll(), testing::Contains("TurnEnd"));
  players[0].Send(GetGameStateRequest());
  EXPECT_EQ(players[0].Hear<GetGameStateResponse>().GameState->Board, duel.Board())
      << "the ivy stays for Mira's turn";
}

/// The mover's client chooses the new stones, but can't let them match for ever.
TEST_F(DuelTest, NoMoveGoesOnForEver) {
  backend.Steer(SteeredBoard);
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  for (TestPlayer* player : {&mira, &elodie}) player->Send(MatchMakeRequest());
  mira.Send(TurnStartRequest());
  mira.HearAll();
  const auto state = [&] {
    mira.Send(GetGameStateRequest());
    return *mira.Hear<GetGameStateResponse>().GameState;
  };
  Numbers last_board = *state().Board;
  // The board after the last fall: colors 4, 1, 4 in tiles 57 to 59 and the swapped 3 in tile 60.
  // The first digit is the color.
  last_board[57] = last_board[59] = 40000011;
  last_board[58] = 10000011;
  last_board[60] = 30000011;
  const auto play = [&](int falls) {
    // The bottom row has 5 5 3 5 in tiles 57 to 60, so swapping 60 and 59 brings three 5s
    // together. A cycle then removes tiles 59, 58 and 57 and puts new stones there. With 4 4 4
    // they match again; in the last cycle the middle one is a 1, and 4 1 4 ends the move.
    Numbers log{5, 60, 59, 255};
    for (int fall = 1; fall <= falls; ++fall) {
      const int middle = fall == falls ? 1 : 4;
      const Numbers cycle{3, 59, 58, 57, 255, 1, 57, 4, 255, 1, 58, middle, 255, 1, 59, 4, 255};
      log.insert(log.end(), cycle.begin(), cycle.end());
    }
    mira.Send(MoveRequest{.MoveData = log, .FinalBoard = last_board, .IsValid = true});
    return mira.Hear<MoveResponse>().Error;
  };
  // The refused move must come first: it leaves board and turn untouched, so the shorter one can
  // start from the same board. Its 30 falls of three stones bring 30 points each, 900 together.
  EXPECT_EQ(play(31), ErrorCodes::Unknown);
  EXPECT_EQ(play(30), 0);
  EXPECT_THAT(*state().Scores, ElementsAre(900, 0));
}

TEST_F(DuelTest, TheRivalIsSparedMostSwapsThatAreUndone) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  for (TestPlayer* player : {&mira, &elodie}) player->Send(MatchMakeRequest());
  mira.Send(GetGameStateRequest());
  mira.Send(TurnStartRequest());
  mira.Hear<AuthenticateResponse>();
  mira.Hear<MatchMakeResponse>();
  mira.Hear<JoinTableResponse>();
  const auto board = mira.Hear<StartGameResponse>().Board;
  mira.HearAll();
  elodie.HearAll();
  // Tiles 0 and 1 are swapped and put back, so the board sent along stays the same. 60 steps of
  // 333 milliseconds are just under 20 seconds and fit into one turn. Mira gets an answer to each
  // swap, Elodie about half of them.
  for (int i = 0; i < 60; ++i) {
    clock.Advance(333ms);
    mira.Send(MoveRequest{.MoveData = Numbers{6, 0, 1, 255}, .FinalBoard = board});
  }
  EXPECT_THAT(mira.HearAll(), testing::AllOf(testing::SizeIs(60), testing::Each("Move")));
  EXPECT_THAT(elodie.HearAll(), testing::AllOf(testing::SizeIs(31), testing::Each("Move")));
}

/// The mover's client chooses the new stones, and may choose them so that each move earns another.
TEST_F(DuelTest, NoTurnGoesOnForEver) {
  using namespace Core::Match3;
  // Character 16 is the fourth tile, a 3. As a 6 it makes the first row 3 6 1 6 6, and the 6 below
  // the 1 can be swapped up to give four in a row.
  backend.Steer(std::string(SteeredBoard).replace(16, 1, "6"));  // now a swap brings a propeller
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  for (TestPlayer* player : {&mira, &elodie}) player->Send(MatchMakeRequest());
  mira.Send(GetGameStateRequest());
  mira.Hear<AuthenticateResponse>();
  mira.Hear<MatchMakeResponse>();
  mira.Hear<JoinTableResponse>();
  const SpawnerPreset few_colors = LevelBuilder::ColorWeights({{1, 1, 1, 1}});
  Board board = *LevelBuilder::Build(*mira.Hear<StartGameResponse>().Board, few_colors);
  mira.Send(TurnStartRequest());
  mira.HearAll();

  MoveFinder finder(MatchGrid);
  const auto play = [&] {
    MoveRequest best;
    std::optional<BoardState> best_board;
    // Below any possible count, so that a move which leaves no good successor is still taken if
    // there is no better one. Among moves that earn another, the one whose board offers the most
    // such swaps wins, which keeps the chain going. If none earns another, `best_board.value()`
    // throws.
    std::ptrdiff_t most_merges = -1;
    const auto possible = finder.FindValidMoves(board);
    for (int seed = 0; seed < 8; ++seed) {
      Engine::Random chance(seed);
      BoardCommandsGenerator moves(board, {.ColorWeights = AllColorsAlike}, clock, chance);
      for (const PossibleValidMove& move : possible) {
        const PlayData& play = moves.GetPlayData(move);
        if (!play.HasExtraMove) continue;
        const auto commands = ReadBoardCommands(play.Moves).SuccessOrThrow();
        const BoardState next = Replay(10, {}).Run(board, commands).SuccessOrThrow().Board;
        const auto merges = std::ranges::count(finder.FindValidMoves(next),
                                               MoveFinder::PrioritySwipeAndCreatePowerUp,
                                               &PossibleValidMove::Priority);
        if (merges <= most_merges) continue;
        most_merges = merges;
        best_board = next;
        best = {.MoveData = play.Moves,
                .FinalBoard = play.BoardLastState,
                .HasExtraMove = true,
                .IsValid = true};
      }
    }
    best_board.value().CopyTo(board);
    mira.Send(best);
  };
  // A line may hold back what an honest player has done, and bring it all at once. But nobody can
  // watch more than that.
  int moves = 0;
  // The clock stands still here, so the moves arrive all at once, and from 6 to 10 of them are
  // taken. A refused move isn't counted, and the board goes back to what the server still has.
  for (bool is_taken = true; is_taken; moves += is_taken) {
    const BoardState before = board;
    play();
    is_taken = mira.HearAll() == std::vector<std::string>{"Move"};
    if (!is_taken) before.CopyTo(board);
  }
  EXPECT_NEAR(moves, 8, 2);
  clock.Advance(10s);
  // With two seconds for each move the refusals stop, and the turn goes on up to 20 moves. The
  // next one gets 14, although the move before it had earned another.
  for (; moves < 20; ++moves) {
    play();
    clock.Advance(2s);
    elodie.Send(PingRequest());
  }
  EXPECT_THAT(mira.HearAll(), testing::Each("Move"));
  play();
  EXPECT_THAT(mira.HearAll(), ElementsAre("Move 14"));
}

TEST_F(DuelTest, WhoWasAttackedMeltsTheIceBeforeTheTurnEnds) {
  backend.Steer(SteeredBoard);
  TestPlayer players[] = {{backend, Mira}, {backend, Elodie}};
  players[0].Send(MatchMakeRequest());
  players[1].Send(MatchMakeRequest{.SelectedAttackBooster = EBoosterType::Ivy,
                                   .SelectedScoreBooster = EBoosterType::Lightning});
  for (TestPlayer& player : players) player.HearAll();
  players[0].Send(GetGameStateRequest());
  RecordedDuel duel(*players[0].Hear<GetGameStateResponse>().GameState->Board);
  int turn = 0;
  for (const std::string_view plays : {"mm", "mm", "msmm", "mma", "mm"}) {
    TestPlayer& mover = players[turn++ % 2];
    clock.Advance(10s);
    for (TestPlayer& player : players) player.Send(PingRequest());
    mover.Send(TurnStartRequest());
    for (const char kind : plays) {
      if (kind == 'a') mover.Send(AttackTurnStartRequest{.FinalBoard = duel.Board()});
      const RecordedDuel::Play next = duel.Next();
      const auto log = next.Log;
      const auto board = duel.Board();
      if (kind == 'm') {
        mover.Send(MoveRequest{.MoveData = log,
                               .FinalBoard = board,
                               .HasExtraMove = next.HasExtraMove,
                               .IsValid = true});
      } else if (kind == 's') {
        mover.Send(UseScoreBoosterRequest{.MoveData = log, .FinalBoard = board});
      } else {
        mover.Send(UseAttackBoosterRequest{.MoveData = log, .FinalBoard = board});
      }
    }
    mover.HearAll();
    mover.Send(TurnEndRequest{.FinalBoard = duel.Board()});
    // Elodie's ivy in the fourth turn leaves obstacles on the board for Mira. In the fifth she
    // tries to end without removing them and gets 9999. The turn stays open, so the same request
    // with the recorded removal is then accepted.
    EXPECT_THAT(mover.HearAll(), ElementsAre(turn < 5 ? "TurnEnd" : "TurnEnd 9999"));
  }
  const RecordedDuel::Play removal = duel.Next();
  players[0].Send(TurnEndRequest{.FinalBoard = duel.Board(), .MoveData = removal.Log});
  EXPECT_THAT(players[0].HearAll(), ElementsAre("TurnEnd"));
}

TEST_F(DuelTest, IsReachedThroughSockets) {
  backend.Listen();
  Engine::NetworkThread network;
  const auto ping = [&] {
    using Qtr::Network::MsgPackParser;
    Engine::TcpStream game(network);
    Testing::Wait(game.Connect("localhost", backend.GamePort()));
    Testing::Wait(game.Write(MsgPackParser::Frame(Network::Socket::WriteMessage(PingRequest()))));
    return Testing::Wait(game.Read(100));
  };
  // Four bytes of length, most significant first, then a MessagePack array of three numbers. The
  // explicit size is needed because the bytes contain zeros, at which a plain literal would end.
  EXPECT_EQ(ping(), std::string("\0\0\0\x04\x93\x01\0\0", 8));
  backend.Steer("refuse");
  EXPECT_THROW(ping(), std::system_error);
  backend.Steer("accept");
  EXPECT_EQ(ping().size(), 8);
}

}  // namespace
}  // namespace Glintara::Servers
