/*
 * Plays through the life of a duel in GameManager with hand-made server messages, a stepped clock
 * and a key-value store. Table() and Start() together make a running match in which the user sits
 * on seat 1 and begins; Snapshot() is the message that brings back an interrupted one. From there
 * the tests change turns, rounds, moves and scores, end the match, play it again, or go over to a
 * tutorial or to single play. Where a message is refused, they look at the error and also at the
 * old match, which has to stay as it was.
 */
#include "game/duel/game_manager.h"

#include <chrono>
#include <gtest/gtest.h>
#include <utility>

#include "engine/storage/key_value_store.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/match_responses.h"

namespace Glintara::Data {
namespace {

using namespace std::chrono_literals;
using namespace Network::Socket::Response;

constexpr std::int64_t Me = 9;
// The rival in Table() has this id, and IsRivalBot is expected to be true there.
constexpr std::int64_t Bot = -1;

// The order of the players gives the seats: the bot has 0 and the user 1. StartingPosition,
// TurnPosition, Winner and the order of Scores refer to these numbers, so swapping the two players
// changes what most tests expect.
JoinTableResponse Table() {
  return {.Players = {{{.UserId = Bot, .Name = "Bot"}, {.UserId = Me, .Name = "Me"}}},
          .RematchTimeInSeconds = 12,
          .TableId = 77};
}

// Position 1 begins, which is the user's seat in Table(). Eight turns between two players make
// four rounds. A start names no players; those come from the table before it.
StartGameResponse Start() {
  return {.Board = std::vector(64, 1),
          .Weights = std::vector{1, 2, 3},
          .StartingPosition = 1,
          .TotalTurnCount = 8,
          .TurnsPerUser = 3,
          .ScoreMultiplier = 20,
          .SelectedBoosters = {{{EBoosterType::Ice, EBoosterType::Meteor, EBoosterType::Shield},
                                {EBoosterType::Mine, EBoosterType::Hammer, EBoosterType::Shield}}},
          .TurnTime = 40,
          .AttackTurnTime = 20,
          .ActivationCosts = {{{3, 3, 4}, {4, 5, 6}}},
          .GameId = 88};
}

// The ids 78 and 89, the multiplier 10 and the 7 seconds left differ from the values in Table()
// and Start(), so a test can tell which message a value came from. Turn 3 of 8, counted from 0, is
// the second turn of round 1.
ReconnectData Snapshot() {
  return {.Board = std::vector(64, 1),
          .TurnPosition = 1,
          .CurrentTurn = 3,
          .TotalTurnCount = 8,
          .MovesPerTurn = 3,
          .RemainingMoveCount = 1,
          .Players = Table().Players,
          .IsTurnStarted = true,
          .Scores = {{120, 90}},
          .ScoreMultiplier = 10,
          .SelectedBoosters = Start().SelectedBoosters,
          .BoosterFillCounts = {{{1, 2, 3}, {3, 2, 1}}},
          .TurnTime = 40,
          .AttackTurnTime = 20,
          .RemainingTurnTime = 7,
          .ActivationCosts = Start().ActivationCosts,
          .TableId = 78,
          .GameId = 89};
}

// GoogleTest makes a new fixture for each test, so neither the match nor the stored preferences
// pass from one to the next.
class GameManagerTest : public testing::Test {
 protected:
  // The table has to come before the start, which doesn't say who plays. A failed ASSERT leaves
  // this function alone, not the test that called it, so the test's own checks still run and may
  // fail as well.
  void StartMatch() {
    ASSERT_TRUE(_match.Update(Table(), Me).IsSuccessful());
    ASSERT_TRUE(_match.Update(Start()).IsSuccessful());
  }

  // The order of these members matters: the preferences are built on the store, and the match on
  // the clock and the preferences. They are destroyed the other way round, so the match goes
  // first.
  Engine::SteppedClock _clock;
  Engine::KeyValueStore _store;
  Qorvel::Core::Util::Preferences _preferences{_store};
  GameManager _match{_clock, _preferences};
};

TEST_F(GameManagerTest, ATableAndAStartMakeAMatch) {
  StartMatch();

  EXPECT_EQ(_match.TableId(), 77);
  EXPECT_EQ(_match.GameId(), 88);
  EXPECT_EQ(_match.Data().MyPlayerInfo().Name, "Me");
  EXPECT_TRUE(_match.IsRivalBot());
  EXPECT_TRUE(_match.IsMyTurn());
  // Eight turns divided by two players.
  EXPECT_EQ(_match.TotalRoundCount(), 4);
  EXPECT_EQ(_match.Data().MovesPerTurn, 3);
  // A turn begins with all of its moves, so this equals MovesPerTurn until one is used.
  EXPECT_EQ(_match.Data().RemainingMoves, 3);
  EXPECT_EQ(_match.Data().ScoreMultiplier, 20);
  EXPECT_EQ(_match.Data().RematchTime, 12s);
  EXPECT_EQ(_match.Data().SelectedBoosters[0],
            (ChosenBoosters{EBoosterType::Ice, EBoosterType::Meteor, EBoosterType::Shield}));
  // The costs are listed by seat, and the defence comes last: the second row is 4, 5, 6.
  EXPECT_EQ(_match.Data().ActivationCosts[1].Defence, 6);
  EXPECT_EQ(_match.Data().ColorWeights.BlueWeight, 3);
  EXPECT_EQ(_match.Board().GetItemAtIndex(0), Core::Match3::EItemType::Red);
  // Compared exactly, so the clock must stand still between the update and this line. The 40
  // seconds are the TurnTime of the start, not its AttackTurnTime.
  EXPECT_EQ(_match.TurnEndsAt(), _clock.RealTime() + 40s);
  EXPECT_EQ(_match.Data().TurnTime, 40s);
  EXPECT_EQ(_match.Data().AttackTurnTime, 20s);
  EXPECT_TRUE(_match.UIIntroEnabled());
}

// Goes through all four pairs of seat and starting position. Just seat 0 with start 0 gives true;
// with seat 1 and start 1 the user has the first turn too, and UserStartsFirst is still false.
TEST_F(GameManagerTest, TheUserStartsFirstOnTheFirstSeatAlone) {
  for (const int user_position : {0, 1}) {
    for (const int starting_position : {0, 1}) {
      JoinTableResponse table = Table();
      // For position 0 this puts the user on the first seat and the bot on the second. For
      // position 1 it swaps the user with itself and leaves the table as it is.
      std::swap(table.Players->at(user_position), table.Players->at(1));
      StartGameResponse start = Start();
      start.StartingPosition = starting_position;
      ASSERT_TRUE(_match.Update(table, Me).IsSuccessful());
      ASSERT_TRUE(_match.Update(start).IsSuccessful());
      EXPECT_EQ(_match.UserStartsFirst(), user_position == 0 && starting_position == 0);
    }
  }
}

// The snapshot comes on top of a running match and has to replace all that is checked here,
// beginning with both ids.
TEST_F(GameManagerTest, AnInterruptedMatchGoesOnWhereItWas) {
  StartMatch();
  ASSERT_TRUE(_match.Update(Snapshot(), Me).IsSuccessful());

  EXPECT_EQ(_match.TableId(), 78);
  EXPECT_EQ(_match.GameId(), 89);
  EXPECT_TRUE(_match.IsMyTurn());
  EXPECT_FALSE(_match.UserStartsFirst());
  // Rounds count from 0: turn 3 divided by two players is 1.
  EXPECT_EQ(_match.CurrentRound(), 1);
  // The scores are 120 and 90 by seat, and the user sits on seat 1.
  EXPECT_EQ(_match.Data().MyScore(), 90);
  EXPECT_EQ(_match.Data().TheirScore(), 120);
  EXPECT_EQ(_match.Data().BoosterFillCounts[0].Defence, 3);
  EXPECT_EQ(_match.Data().ColorWeights.OrangeWeight, 20);  // the message had none
  // The 7 seconds that were left count here, not the full 40 of a turn.
  EXPECT_EQ(_match.TurnEndsAt(), _clock.RealTime() + 7s);
  EXPECT_FALSE(_match.UIIntroEnabled());
}

// A table needs exactly two players, one of them the user. The cases are nobody, the user alone,
// two strangers, the user twice, and the user with two rivals.
TEST_F(GameManagerTest, RefusesATableWithoutTheUserAndOneRival) {
  StartMatch();
  const std::vector<std::vector<PlayerInfo>> cases = {
      {},
      {{.UserId = Me}},
      {{.UserId = 1}, {.UserId = 2}},
      {{.UserId = Me}, {.UserId = Me}},
      {{.UserId = Me}, {.UserId = 1}, {.UserId = 2}},
  };
  for (const auto& players : cases) {
    EXPECT_EQ(_match.Update(JoinTableResponse{.Players = players}, Me).ErrorValue(),
              MatchDataError::Players);
  }
  // The refused tables carry no id of their own, so a table that was taken in part would show here
  // as a lost 77.
  EXPECT_EQ(_match.TableId(), 77);
  EXPECT_EQ(_match.Data().MyPlayerInfo().Name, "Me");
}

// A message is taken whole or not at all. Each change spoils one thing in an otherwise good
// snapshot, so the error can be traced to it.
TEST_F(GameManagerTest, RefusesAnIncompleteMatchAndKeepsTheOneItHas) {
  StartMatch();
  const auto refuses = [&](auto change, MatchDataError error) {
    // A new snapshot for each case, or the damage of earlier ones would add up and the first one
    // found would hide the others.
    ReconnectData match = Snapshot();
    change(match);
    EXPECT_EQ(_match.Update(match, Me).ErrorValue(), error);
  };
  refuses([](auto& match) { match.Board.reset(); }, MatchDataError::Board);
  // The board still has 64 tiles here, but 12 is not accepted as a tile.
  refuses([](auto& match) { match.Board->back() = 12; }, MatchDataError::Board);
  refuses([](auto& match) { match.Scores->pop_back(); }, MatchDataError::Scores);
  refuses([](auto& match) { match.SelectedBoosters->pop_back(); },
          MatchDataError::SelectedBoosters);
  // It isn't enough that both players have a row; a row with two of its three counts is refused as
  // well.
  refuses([](auto& match) { match.BoosterFillCounts->at(1).pop_back(); },
          MatchDataError::BoosterFillCounts);
  refuses([](auto& match) { match.ActivationCosts->clear(); }, MatchDataError::ActivationCosts);
  refuses([](auto& match) { match.RemainingTurnTime = -1; }, MatchDataError::Times);
  // An empty start lacks more than the boosters, but theirs is the error that is expected.
  EXPECT_EQ(_match.Update(StartGameResponse()).ErrorValue(), MatchDataError::SelectedBoosters);

  // The snapshots were at turn 3, so 0 shows that nothing of them got in. Their turn time was 40
  // seconds too, so the next line tells more about the empty start.
  EXPECT_EQ(_match.Data().CurrentTurn, 0);
  EXPECT_EQ(_match.Data().TurnTime, 40s);
}

// The messages are complete and would be taken if they had no error. Their new id 99 and the
// winner make it visible if one of them gets through.
TEST_F(GameManagerTest, AMessageWithAnErrorChangesNothing) {
  StartMatch();
  JoinTableResponse table = Table();
  StartGameResponse start = Start();
  GameEndResponse end{.Winner = 1};
  table.TableId = start.GameId = 99;
  table.Error = start.Error = end.Error = Network::Socket::ErrorCodes::Unknown;

  EXPECT_EQ(_match.Update(table, Me).ErrorValue(), MatchDataError::ServerError);
  EXPECT_EQ(_match.Update(start).ErrorValue(), MatchDataError::ServerError);
  _match.Update(end);

  EXPECT_EQ(_match.TableId(), 77);
  EXPECT_EQ(_match.GameId(), 88);
  EXPECT_FALSE(_match.IsGameOver());
}

// The match starts at turn 0, and the first ChangeTurn leads to turn 1, still in round 0. From
// turn 2 on, IsNewRound is expected after each change, also in the middle of a round.
TEST_F(GameManagerTest, TurnsGoRoundAndEveryTurnAfterTheFirstRoundRaisesANewOne) {
  StartMatch();
  // One move is used and both flags are set, so that the checks after ChangeTurn can see them
  // being reset.
  _match.ConsumeMove();
  _match.SetTurnAsStarted(true);
  _match.SetAttackTurnAsStarted(true);

  _match.ChangeTurn();
  EXPECT_FALSE(_match.IsMyTurn());
  EXPECT_FALSE(_match.Data().IsTurnStarted);
  EXPECT_FALSE(_match.Data().IsAttackTurnStarted);
  EXPECT_EQ(_match.Data().RemainingMoves, 3);
  EXPECT_FALSE(_match.IsNewRound());

  for (int turn = 2; turn < 8; ++turn) {
    _match.ChangeTurn();
    EXPECT_TRUE(_match.IsNewRound());
    // Takes back the sign of a new round, so the next pass sees one that ChangeTurn has raised
    // again and not a leftover.
    _match.ConsumeNewRound();
    EXPECT_EQ(_match.IsMyTurn(), turn % 2 == 0);
    // Turns 6 and 7 make up round 3, the last of four; the last turn is 7.
    EXPECT_EQ(_match.IsLastRound(), turn >= 6);
    EXPECT_EQ(_match.IsLastTurn(), turn == 7);
  }
}

// A round is two turns. From turn 1, one round on leads to 3, the first step back to 1, and the
// second stays there, because it would lead to -1. Whose turn it is within the round is kept.
TEST_F(GameManagerTest, RoundsGoBackToTheFirstAtMost) {
  StartMatch();
  _match.ChangeTurn();
  _match.IncreaseCurrentRound();
  EXPECT_EQ(_match.Data().CurrentTurn, 3);
  for (int i = 0; i < 2; ++i) _match.DecreaseCurrentRound();
  EXPECT_EQ(_match.Data().CurrentTurn, 1);
}

// The count stays between 0 and the three moves of a turn. An extra move at three is lost. Four
// uses of three moves end at 0 and not at -1, which the last check proves: one extra move then
// gives 1.
TEST_F(GameManagerTest, MovesStayBetweenNoneAndThoseOfATurn) {
  StartMatch();
  _match.AddExtraMove();
  EXPECT_EQ(_match.Data().RemainingMoves, 3);
  for (int i = 0; i < 4; ++i) _match.ConsumeMove();
  EXPECT_FALSE(_match.HasMoves());
  _match.AddExtraMove();
  EXPECT_EQ(_match.Data().RemainingMoves, 1);
}

// EndGame ends the match without naming a winner, so the first message after it still decides. It
// names seat 1, the user; the second names the bot and is ignored.
TEST_F(GameManagerTest, OnlyTheFirstWordOnTheWinnerCountsAlsoWhenSomebodyHasLeft) {
  StartMatch();
  _match.EndGame();
  _match.Update(GameEndResponse{.Winner = 1});
  _match.Update(GameEndResponse{.Winner = 0});

  EXPECT_TRUE(_match.IsGameOver());
  EXPECT_TRUE(_match.HasWon());
  EXPECT_TRUE(_preferences.GetBool("HasWonKey"));
}

// 480 to 500 is 96 percent and close, 440 to 880 is 50 percent and not. No points at all are not
// close either, nor is a match that somebody left, whatever the score.
TEST_F(GameManagerTest, IsCloseWithNearlyAsManyPointsForTheLoser) {
  struct Case {
    int mine, theirs;
    bool has_left, is_close;
  };
  for (const Case& one :
       {Case{480, 500, false, true}, Case{500, 410, false, true}, Case{440, 880, false, false},
        Case{0, 0, false, false}, Case{480, 500, true, false}}) {
    // Starts a new match for each case; otherwise the last one would still be over, and the check
    // before the end message would fail.
    StartMatch();
    _match.SetMyScore(one.mine);
    _match.SetTheirScore(one.theirs);
    _match.SetDidPlayerLeaveTable(one.has_left);
    EXPECT_FALSE(_match.WasClose()) << "it isn't over";
    // Seat 0 is the bot, which wins in each case, even at 500 to 410 for the user. The winner is
    // told by the message and not worked out from the scores.
    _match.Update(GameEndResponse{.Winner = 0});
    EXPECT_EQ(_match.WasClose(), one.is_close) << one.mine << " : " << one.theirs;
  }
}

// The match begins with scores, fill counts and turn 3 from the snapshot, and more is set before
// Rematch, so a value that isn't cleared would show.
TEST_F(GameManagerTest, ARematchKeepsThePlayersAndStartsFromNothing) {
  ASSERT_TRUE(_match.Update(Snapshot(), Me).IsSuccessful());
  _match.ChangeTurn();
  _match.SetTurnAsStarted(true);
  _match.Update(GameEndResponse{.Winner = 1});
  _match.SetStartDelay(1s);
  _match.SetDidEnemyLeaveTable(true);

  _match.Rematch();

  EXPECT_EQ(_match.Data().MyPlayerInfo().Name, "Me");
  EXPECT_EQ(_match.Data().MyScore(), 0);
  EXPECT_EQ(_match.Data().CurrentTurn, 0);
  EXPECT_EQ(_match.Data().BoosterFillCounts[0].Defence, 0);
  EXPECT_FALSE(_match.Data().IsTurnStarted);
  EXPECT_FALSE(_match.IsNewRound());
  EXPECT_FALSE(_match.IsGameOver());
  EXPECT_FALSE(_match.DidEnemyLeaveTable());
  EXPECT_EQ(_match.StartDelay(), 0s);
  EXPECT_FALSE(_match.HasWon());
  // No turn is timed until the next match starts.
  EXPECT_EQ(_match.TurnEndsAt(), std::nullopt);
}

// The snapshot leaves the user on seat 1 at turn 3 with 7 seconds to go. Both tutorials have to
// replace that: the user gets the first turn and 30 seconds.
TEST_F(GameManagerTest, BothTutorialsStartWithTheUser) {
  const auto expect_tutorial = [&](bool is_soft) {
    EXPECT_TRUE(_match.InTutorial());
    EXPECT_EQ(_match.IsSoftTutorial(), is_soft);
    EXPECT_TRUE(_match.IsMyTurn());
    EXPECT_TRUE(_match.UIIntroEnabled());
    EXPECT_EQ(_match.TurnEndsAt(), _clock.RealTime() + 30s);
  };
  ASSERT_TRUE(_match.Update(Snapshot(), Me).IsSuccessful());
  _match.SetSessionAsTutorial();
  expect_tutorial(false);
  EXPECT_EQ(_match.Data().MyPlayerInfo().Name, "YOU");
  // This is the O at the left end of the last row in the tutorial's drawing: index 0 is at the
  // bottom left. The first row of the drawing begins with R.
  EXPECT_EQ(_match.Board().GetItemAtIndex(0), Core::Match3::EItemType::Orange);

  _match.SetSessionAsSoftTutorial({.UserId = Me, .Name = "Me"});
  expect_tutorial(true);
  EXPECT_EQ(_match.Data().MyPlayerInfo().Name, "Me");
}

// EndTutorial decides the match and leaves the tutorial on; CompleteTutorial closes it and tells
// the listeners. A second call finds no tutorial to complete, so the count stays at 1.
TEST_F(GameManagerTest, ATutorialIsWonAndCompletedOnce) {
  int completions = 0;
  const auto counting = _match.OnTutorialCompleted([&] { ++completions; });
  _match.SetSessionAsTutorial();

  _match.EndTutorial();
  EXPECT_TRUE(_match.IsGameOver());
  EXPECT_TRUE(_match.HasWon());

  _match.CompleteTutorial();
  _match.CompleteTutorial();
  EXPECT_EQ(completions, 1);
  EXPECT_FALSE(_match.InTutorial());
  EXPECT_FALSE(_match.IsGameOver());
}

// A tutorial is won too, but doesn't touch the stored result. After the won duel the key stays
// true; after a duel that began and got no result it stays false, in spite of the tutorial won
// since.
TEST_F(GameManagerTest, TheLastResultStaysUntilAnotherDuelBegins) {
  const auto learn = [this] {
    _match.SetSessionAsTutorial();
    _match.EndTutorial();
    _match.CompleteTutorial();
  };
  StartMatch();
  _match.Update(GameEndResponse{.Winner = 1});
  learn();
  EXPECT_TRUE(_preferences.GetBool("HasWonKey"));
  StartMatch();  // given up, and the connection is lost before the server has said who has won
  learn();
  EXPECT_FALSE(_preferences.GetBool("HasWonKey"));
}

// Three uses would empty a normal turn. Here moves remain, and no turn runs out.
TEST_F(GameManagerTest, ASinglePlayerNeverRunsOutOfMoves) {
  ASSERT_TRUE(_match.SetSessionAsSinglePlay({.TotalRound = 1, .CurrentRound = 1}).IsSuccessful());
  for (int i = 0; i < 3; ++i) _match.ConsumeMove();
  EXPECT_TRUE(_match.HasMoves());
  EXPECT_EQ(_match.TotalRoundCount(), 1);
  EXPECT_EQ(_match.TurnEndsAt(), std::nullopt);

  // A board of one tile is refused, and the settings from before stay: TotalRound would be 0 if
  // the new ones had been taken.
  EXPECT_EQ(_match.SetSessionAsSinglePlay({.Board = {1}}).ErrorValue(), MatchDataError::Board);
  EXPECT_EQ(_match.DebugData().TotalRound, 1);
}

}  // namespace
}  // namespace Glintara::Data
