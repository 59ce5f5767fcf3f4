/*
 * Checks the rules of the game server around the duel itself: signing in, lost connections, the
 * time a turn may take, challenges between friends, leagues, and the troubles that can be steered.
 * The clients are TestPlayers on one Backend. Their messages queue up until they are heard, so a
 * test empties a queue before it looks for what the next step brings. Time passes when the clock
 * is advanced. In the lists of heard messages, a number after a name is the error of that answer.
 * Some tests also read or change the database directly.
 */
#include <gmock/gmock.h>

#include "backend/servers/backend.h"
#include "backend/servers/test_player_fixture.h"
#include "backend/world/league.h"
#include "engine/storage/temporary_folder.h"
#include "testing/console_texts.h"

namespace Glintara::Servers {
namespace {

using namespace Network::Socket::Request;
using namespace Network::Socket::Response;
using namespace std::chrono_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr int Mira = 101;
constexpr int Elodie = 102;
constexpr int Noah = 103;
constexpr int Sam = 104;

class GameServerTest : public testing::Test {
 protected:
  /// Starts a match, in which `first` begins. All messages were heard.
  void Seat(TestPlayer& first, TestPlayer& second) {
    // Whoever asks first gets the first turn, so the order of these two requests counts. The
    // queues are emptied after both, because it is the second request that makes the match.
    first.Send(MatchMakeRequest());
    second.Send(MatchMakeRequest());
    first.HearAll();
    second.HearAll();
  }

  /// A whole match without points. The second player hears next how it ends.
  void PlayMatch(TestPlayer (&players)[2]) {
    Seat(players[0], players[1]);
    players[0].Send(GetGameStateRequest());
    const auto board = players[0].Hear<GetGameStateResponse>().GameState->Board;
    // Sixteen turns are the ten of a normal match and three tie breaks of two turns, as the score
    // stays 0 to 0. The second player's queue is emptied before each turn, so that after the loop
    // it holds just the last turn and the end. The first player's queue stays full.
    for (int turn = 0; turn < 16; ++turn) {
      players[1].HearAll();
      players[turn % 2].Send(TurnStartRequest());
      players[turn % 2].Send(TurnEndRequest{.FinalBoard = board});
    }
    players[1].Hear<TurnStartResponse>();
    players[1].Hear<TurnEndResponse>();
  }

  /// What the player hears meanwhile, but for the answers to pings.
  std::vector<std::string> Wait(int seconds, TestPlayer& player, TestPlayer& other) {
    // Goes in steps of five seconds, so other times are rounded up: 12 would take 15. Both players
    // ping before a step, or they would be taken for silent. The queue of `other` isn't emptied.
    for (; seconds > 0; seconds -= 5) {
      for (TestPlayer* one : {&player, &other}) one->Send(PingRequest());
      clock.Advance(5s);
    }
    auto heard = player.HearAll();
    std::erase(heard, "Ping");
    return heard;
  }

  Engine::SteppedClock clock;
  Engine::Random random{7};
  Backend backend{clock, random};
};

TEST_F(GameServerTest, LetsNobodyInWithoutAGoodToken) {
  const std::string old_token = backend.GameToken(Mira);
  // The second token makes the first one worthless. Failed attempts leave the connection open, so
  // the good token can still be used on it below.
  const std::string token = backend.GameToken(Mira);
  TestPlayer player(backend);
  player.Send(MatchMakeRequest());
  player.Send(AuthenticateRequest());
  player.Send(AuthenticateRequest{.Token = old_token});
  player.Send(TurnStartRequest());
  EXPECT_THAT(player.HearAll(),
              ElementsAre("MatchMake 2", "Authenticate 1", "Authenticate 1", "TurnStart 2"));
  player.Send(AuthenticateRequest{.Token = token});
  EXPECT_THAT(player.HearAll(), ElementsAre("Authenticate"));

  player.Bytes().Send(std::string("\0\0\0\2\x91\x63", 6));  // a request with an unknown code
  // Three bytes follow the length: an array of two, with code 3 for MatchMake and nil in place of
  // its content. As the code is known, the answer is a MatchMake with 9999, while the unknown code
  // before it gets no answer.
  player.Bytes().Send(std::string("\0\0\0\3\x92\x03\xC0", 7));
  EXPECT_THAT(player.HearAll(), ElementsAre("MatchMake 9999"));
  // Read as a length, this announces more than four billion bytes. The connection ends instead of
  // waiting for them.
  player.Bytes().Send("\xFF\xFF\xFF\xFF");
  EXPECT_THAT(player.HearAll(), ElementsAre("SocketDisconnected"));
  EXPECT_FALSE(player.IsConnected());
}

TEST_F(GameServerTest, NobodyPlaysWithoutATable) {
  TestPlayer player(backend, Mira);
  player.HearAll();
  player.Send(TurnStartRequest());
  player.Send(MoveRequest());
  player.Send(UseScoreBoosterRequest());
  player.Send(AttackTurnStartRequest());
  player.Send(UseAttackBoosterRequest());
  player.Send(TurnEndRequest());
  player.Send(GetGameStateRequest());
  player.Send(SelectBoosterRequest());
  player.Send(SaveMultiplierRequest());
  player.Send(AcceptChallengeRequest{.FriendUid = Elodie});
  player.Send(DenyChallengeRequest{.FriendUid = Elodie});
  player.Send(RematchRequest());
  player.Send(CancelMatchMakeRequest());
  player.Send(LeaveTableRequest());
  // One answer for each request, in the same order. The seven that need a running match get 3.
  // Denying a challenge that doesn't exist and cancelling a search that doesn't run are answered
  // without an error, and a rematch without an offer is answered with LeaveTable.
  EXPECT_THAT(player.HearAll(),
              ElementsAre("TurnStart 3", "Move 3", "UseScoreBooster 3", "AttackTurnStart 3",
                          "UseAttackBooster 3", "TurnEnd 3", "GetGameState 3", "SelectBooster 11",
                          "SaveMultiplier 9999", "ChallengeAccepted 1", "ChallengeDenied",
                          "LeaveTable", "CancelMatchMake", "LeaveTable 11"));
}

TEST_F(GameServerTest, ANewConnectionTakesTheMatchOver) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  Seat(mira, elodie);
  TestPlayer again(backend, Mira);
  // The state of the match comes with the sign-in, and the old connection is told reason 1 and
  // closed. Elodie notices none of it: she hears the TurnStart, but no lost connection and no
  // rematch.
  EXPECT_EQ(again.Hear<AuthenticateResponse>().GameState->RemainingTurnTime, 30);
  EXPECT_EQ(mira.Hear<SocketDisconnectedResponse>().Reason, 1);
  EXPECT_FALSE(mira.IsConnected());
  again.Send(TurnStartRequest());
  again.Send(RematchRequest());  // too early
  EXPECT_THAT(elodie.HearAll(), ElementsAre("TurnStart"));
}

TEST_F(GameServerTest, ANewConnectionLeavesEverythingElse) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  mira.Send(FriendChallengeRequest{.FriendUid = Elodie});
  elodie.Send(AcceptChallengeRequest{.FriendUid = Mira});
  elodie.HearAll();
  TestPlayer again(backend, Mira);
  // At this table boosters are still being chosen. There is no match to take over yet, so Mira's
  // new connection counts as leaving, and the table closes.
  EXPECT_THAT(elodie.HearAll(), ElementsAre("LeaveTable"));
  again.Send(MatchMakeRequest());
  EXPECT_THAT(again.HearAll(), ElementsAre("Authenticate", "MatchMake"));
  TestPlayer last(backend, Mira);
  // The third connection has also ended the search of the second. If it still ran, Elodie's
  // request would find Mira, and `last` would hear of a table.
  elodie.Send(MatchMakeRequest());
  EXPECT_THAT(last.HearAll(), ElementsAre("Authenticate"));
}

TEST_F(GameServerTest, WhoeverSignsInAsSomebodyElseHasLeft) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  // A connection stands for one player at a time, so signing in as Noah takes Mira offline
  // although her connection stays open.
  mira.Send(AuthenticateRequest{.Token = backend.GameToken(Noah)});
  elodie.HearAll();
  elodie.Send(GetOnlineFriendsRequest{.FriendUids = {{Mira, Noah}}});
  EXPECT_THAT(*elodie.Hear<GetOnlineFriendsResponse>().OnlineFriends, ElementsAre(Noah));
}

TEST_F(GameServerTest, WithoutPointsTheSecondPlayerWinsAfterThreeTieBreaks) {
  TestPlayer players[] = {{backend, Mira}, {backend, Elodie}};
  PlayMatch(players);
  EXPECT_EQ(players[1].Hear<GameEndResponse>().Winner, 1);
}

TEST_F(GameServerTest, NobodyIsTakenIntoARematchLongAfterItsOffer) {
  TestPlayer players[] = {{backend, Mira}, {backend, Elodie}};
  auto& [mira, elodie] = players;
  PlayMatch(players);
  elodie.Send(RematchRequest());
  elodie.Send(SelectBoosterRequest());
  mira.HearAll();
  // The offer closes between 25 and 30 seconds after the match. Mira's rematch then gets
  // LeaveTable, and her choice gets 11, as there is no table left to choose for.
  EXPECT_THAT(Wait(25, mira, elodie), IsEmpty()) << "on a slow line it has begun late";
  EXPECT_THAT(Wait(5, mira, elodie), ElementsAre("LeaveTable"));
  mira.Send(RematchRequest());
  mira.Send(SelectBoosterRequest());
  EXPECT_THAT(mira.HearAll(), ElementsAre("LeaveTable", "SelectBooster 11"));
}

TEST_F(GameServerTest, WhoeverHasMissedTheEndIsStillOfferedARematch) {
  TestPlayer players[] = {{backend, Mira}, {backend, Elodie}};
  auto& [mira, elodie] = players;
  PlayMatch(players);
  mira.HearAll();
  elodie.HearAll();
  mira.Send(GetGameStateRequest());  // as when she comes back from another app
  // The match is over, hence 3. Asking for its state must not use up the offer of a rematch, which
  // both accept below.
  EXPECT_THAT(mira.HearAll(), ElementsAre("GetGameState 3"));
  for (TestPlayer& player : players) {
    player.Send(RematchRequest());
    player.Send(SelectBoosterRequest());
  }
  EXPECT_THAT(elodie.HearAll(), ElementsAre("Rematch", "SelectBooster", "StartGame"));
}

TEST_F(GameServerTest, FiftyTrophiesOpenTheSecondEpisode) {
  // A win brings ten trophies, so from 40 it reaches the 50 exactly. Elodie's leaving gives Mira
  // that win without a turn being played.
  backend.Steer("set 101 trophies 40 streak 0");
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  Seat(mira, elodie);
  elodie.Send(LeaveTableRequest());
  EXPECT_EQ(backend.Shared().players.Get(Mira).Episode, 1);
  mira.Hear<GameEndResponse>();
  mira.Hear<LeaveTableResponse>();
  EXPECT_EQ(mira.Hear<EpisodeIncreasedResponse>().CoinsWon, 100);
  EXPECT_EQ(mira.Hear<UserInfoChangeResponse>().EpisodeIndex, 1);
}

TEST_F(GameServerTest, AMatchWaitsForWhoeverIsOnTurn) {
  TestPlayer elodie(backend, Elodie);
  {
    TestPlayer mira(backend, Mira);
    // Mira is seated first and so is on turn. The end of the block destroys her client, which
    // drops her connection.
    Seat(mira, elodie);
  }
  EXPECT_EQ(elodie.Hear<OpponentDisconnectedResponse>().TechnicalLossTimerInSeconds, 30);
  clock.Advance(10s);
  elodie.Send(GetGameStateRequest());
  elodie.Hear<GetGameStateResponse>();
  EXPECT_EQ(elodie.Hear<OpponentDisconnectedResponse>().TechnicalLossTimerInSeconds, 20);
  clock.Advance(5s);
  {
    TestPlayer mira(backend, Mira);
    EXPECT_THAT(elodie.HearAll(), ElementsAre("OpponentReconnected"));
  }
  // The times without a connection add up.
  EXPECT_EQ(elodie.Hear<OpponentDisconnectedResponse>().TechnicalLossTimerInSeconds, 15);
  elodie.Send(PingRequest());
  // Ten and five seconds were used up before, so 15 of the 30 are left. The match therefore
  // outlasts these 14 seconds and ends with the one that follows. Elodie pings in between to stay
  // connected herself.
  clock.Advance(14s);
  elodie.Send(PingRequest());
  EXPECT_THAT(elodie.HearAll(), ElementsAre("Ping", "Ping"));
  clock.Advance(1s);
  EXPECT_THAT(elodie.HearAll(), ElementsAre("GameEnd", "LeaveTable", "UserInfoChange"));
  TestPlayer mira(backend, Mira);
  const AuthenticateResponse account = mira.Hear<AuthenticateResponse>();
  EXPECT_EQ(account.GameState, std::nullopt);
  // The lost match has cost Mira five of her 45 trophies.
  EXPECT_EQ(account.Trophy, 40);
}

TEST_F(GameServerTest, AMatchDoesNotWaitLongerWhenBothWereAway) {
  std::optional<TestPlayer> mira(std::in_place, backend, Mira);
  std::optional<TestPlayer> elodie(std::in_place, backend, Elodie);
  Seat(*mira, *elodie);
  mira.reset();
  clock.Advance(10s);
  // Elodie goes and returns in the same instant. The time for Mira still counts from her own
  // departure: 10 of 30 seconds are over, so 20 are left and not a fresh 30.
  elodie.reset();
  elodie.emplace(backend, Elodie);
  elodie->Hear<AuthenticateResponse>();
  EXPECT_EQ(elodie->Hear<OpponentDisconnectedResponse>().TechnicalLossTimerInSeconds, 20);
}

TEST_F(GameServerTest, OnlyAnEndThatCantBeBookedWaits) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  TestPlayer noah(backend, Noah);
  TestPlayer sam(backend, Sam);
  Seat(mira, elodie);
  Seat(noah, sam);
  Database& database = backend.Shared().database;
  const Testing::ConsoleTexts complaints;
  // Without its table no result can be stored. This has to come before Mira leaves, as her leaving
  // ends the match.
  database.Run("ALTER TABLE player RENAME TO lost");
  mira.Send(LeaveTableRequest());
  // Forty seconds, in which the match of Noah and Sam has to go on: the server starts and ends
  // Noah's silent turn. Mira hears nothing, because an end is announced once it is booked. One
  // attempt a second gives about 40 complaints, below the limit of 50.
  for (int i = 0; i < 8; ++i) {
    for (TestPlayer* player : {&mira, &elodie, &noah, &sam}) player->Send(PingRequest());
    clock.Advance(5s);
  }
  const auto heard = [](TestPlayer& player) {
    auto all = player.HearAll();
    std::erase(all, "Ping");
    return all;
  };
  EXPECT_THAT(heard(sam), ElementsAre("TurnStart", "TurnEnd"));
  EXPECT_THAT(heard(mira), IsEmpty());
  EXPECT_THAT(complaints, testing::SizeIs(testing::Lt(50))) << "tried once a second";
  database.Run("ALTER TABLE lost RENAME TO player");
  // One second is enough for the next attempt, which now succeeds and lets both players hear the
  // end.
  clock.Advance(1s);
  for (TestPlayer* player : {&mira, &elodie}) {
    EXPECT_THAT(heard(*player), ElementsAre("GameEnd", "LeaveTable", "UserInfoChange"));
  }
  EXPECT_EQ(backend.Shared().players.Get(Elodie).Games, 21);
}

TEST_F(GameServerTest, SilentTurnsEnd) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  Seat(mira, elodie);
  const auto wait = [&](int seconds) { return Wait(seconds, mira, elodie); };
  // Mira doesn't start her turn, so the server does it for her. She is told with error 12, while
  // Elodie gets a plain TurnStart.
  EXPECT_THAT(wait(20), ElementsAre("TurnStart 12"));
  EXPECT_THAT(elodie.HearAll(), Contains("TurnStart")) << "its time runs";
  EXPECT_THAT(wait(20), ElementsAre("TurnEnd"));
  elodie.Send(TurnStartRequest());
  // A turn that its player has started lasts more than 40 seconds and is over by 45. Elodie's own
  // end comes after that and gets 5.
  EXPECT_THAT(wait(40), ElementsAre("TurnStart"));
  EXPECT_THAT(wait(5), ElementsAre("TurnEnd"));
  elodie.HearAll();
  elodie.Send(TurnEndRequest());
  EXPECT_THAT(elodie.HearAll(), ElementsAre("TurnEnd 5"));
}

TEST_F(GameServerTest, ATurnIsNotProlongedByWhatChangesNothing) {
  std::optional<TestPlayer> mira(std::in_place, backend, Mira);
  TestPlayer elodie(backend, Elodie);
  Seat(*mira, elodie);
  mira->Send(GetGameStateRequest());
  const auto board = mira->Hear<GetGameStateResponse>().GameState->Board;
  mira->Send(TurnStartRequest());
  mira->HearAll();
  mira->Send(TurnStartRequest());  // it runs already
  // Tiles 0 and 1 are swapped and put back. Such a swap can't earn an extra move, so the claim
  // gets 9999; without the claim the same swap is accepted below.
  mira->Send(MoveRequest{
      .MoveData = std::vector{6, 0, 1, 255}, .FinalBoard = board, .HasExtraMove = true});
  EXPECT_THAT(mira->HearAll(), ElementsAre("TurnStart 13", "Move 9999"));
  // Sends such a swap every five seconds. What it returns is what Elodie hears, without pings and
  // relayed swaps, so that the start and end of the turn stand out.
  const auto try_for = [&](int seconds) {
    for (; seconds > 0; seconds -= 5) {
      clock.Advance(5s);
      elodie.Send(PingRequest());
      mira->Send(MoveRequest{.MoveData = std::vector{6, 0, 1, 255}, .FinalBoard = board});
    }
    auto heard = elodie.HearAll();
    std::erase(heard, "Ping");
    std::erase(heard, "Move");
    return heard;
  };
  EXPECT_THAT(try_for(25), ElementsAre("TurnStart"));
  // Whoever comes back when the time is over can still end the turn.
  mira.reset();
  clock.Advance(10s);
  mira.emplace(backend, Mira);
  EXPECT_THAT(try_for(15), ElementsAre("OpponentDisconnected", "OpponentReconnected"));
  // The turn has now run for 50 seconds, ten of them without Mira's connection. In SilentTurnsEnd
  // a turn ends between 40 and 45 seconds; here it is between 50 and 55. So the absence was added
  // to the time, and the swaps weren't.
  EXPECT_THAT(try_for(5), ElementsAre("TurnEnd"));
}

TEST_F(GameServerTest, TheLogSaysWhyAPlayIsRefused) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  Seat(mira, elodie);
  std::vector<std::string> log;
  const Engine::Handle listening =
      backend.OnMessage([&](const std::string& message) { log.push_back(message); });
  mira.Send(TurnStartRequest());
  // Tiles 0 and 63 are opposite corners of the board.
  mira.Send(MoveRequest{.MoveData = std::vector{5, 0, 63, 255}});
  EXPECT_THAT(log, Contains(testing::HasSubstr("Swap of tiles that aren't neighbours")));
}

TEST_F(GameServerTest, ReadsNoEndlessQuestions) {
  TestPlayer mira(backend, Mira);
  const TestPlayer elodie(backend, Elodie);
  mira.Hear<AuthenticateResponse>();
  // Sam isn't connected. Ten thousand questions about Sam must not keep the last one, about
  // Elodie, from being answered.
  std::vector<std::int64_t> ids(10'000, Sam);
  ids.push_back(Elodie);
  mira.Send(GetOnlineFriendsRequest{.FriendUids = ids});
  EXPECT_THAT(*mira.Hear<GetOnlineFriendsResponse>().OnlineFriends, ElementsAre(Elodie));
  // The list keeps its 10,001 ids and is filled up with zeros. A request of this size isn't
  // answered but ends the connection.
  ids.resize(1'000'000);
  mira.Send(GetOnlineFriendsRequest{.FriendUids = ids});
  EXPECT_THAT(mira.HearAll(), ElementsAre("SocketDisconnected"));
  EXPECT_FALSE(mira.IsConnected());
}

TEST_F(GameServerTest, WhoeverSendsFarTooMuchIsCutOff) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  // 150 pings 20 milliseconds apart make 50 a second, which is allowed. The same number from Mira
  // without any time between them cuts her off.
  for (int i = 0; i < 150; ++i) {
    clock.Advance(20ms);
    elodie.Send(PingRequest());
  }
  EXPECT_TRUE(elodie.IsConnected());
  for (int i = 0; i < 150; ++i) mira.Send(PingRequest());
  EXPECT_FALSE(mira.IsConnected());
}

TEST_F(GameServerTest, WhoeverFallsSilentIsNoLongerOnline) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  // After ten silent seconds Elodie is still online, after twenty she isn't, and her connection is
  // closed. Mira pings in both rounds and so stays. The flag also serves as the expected number of
  // friends, 1 or 0.
  for (const bool is_online : {true, false}) {
    clock.Advance(10s);
    mira.Send(PingRequest());
    mira.HearAll();
    mira.Send(GetOnlineFriendsRequest{.FriendUids = {{Elodie}}});
    EXPECT_EQ(mira.Hear<GetOnlineFriendsResponse>().OnlineFriends->size(), is_online);
    EXPECT_EQ(elodie.IsConnected(), is_online);
  }
}

TEST_F(GameServerTest, WhoeverFindsNobodyPlaysForABot) {
  backend.Steer("set 101 trophies 0");
  TestPlayer mira(backend, Mira);
  mira.Send(MatchMakeRequest());
  // Six seconds of searching without another player are enough to get a made-up rival. Its id is
  // negative, which tells it from real players, while its trophies don't fall below zero although
  // Mira has none.
  clock.Advance(6s);
  mira.Hear<AuthenticateResponse>();
  mira.Hear<MatchMakeResponse>();
  const PlayerInfo bot = mira.Hear<JoinTableResponse>().Players->at(1);
  EXPECT_LT(bot.UserId, 0);
  EXPECT_GE(bot.Trophy, 0);
  const StartGameResponse start = mira.Hear<StartGameResponse>();
  EXPECT_EQ(start.TurnTime, 30);
  EXPECT_EQ(start.AttackTurnTime, 15);
  const auto board = start.Board;
  // Mira's client plays for both sides. Turn 0 is her own, so its move comes back without data.
  // Turn 1 is the bot's, and she hears that move as the rival's, with its data.
  for (int turn = 0; turn < 2; ++turn) {
    mira.Send(TurnStartRequest());
    mira.Send(MoveRequest{.MoveData = std::vector<int>(), .FinalBoard = board});
    mira.Send(TurnEndRequest{.FinalBoard = board});
    mira.Hear<TurnStartResponse>();
    EXPECT_EQ(mira.Hear<MoveResponse>().MoveData.has_value(), turn == 1);  // only of the bot's move
    mira.Hear<TurnEndResponse>();
  }
  mira.Send(LeaveTableRequest());
  EXPECT_THAT(mira.HearAll(), ElementsAre("GameEnd", "LeaveTable", "UserInfoChange"));
}

TEST_F(GameServerTest, FriendsChallengeEachOther) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  mira.HearAll();
  elodie.HearAll();
  const int guest = backend.Shared().players.AddGuest(0).Id;
  TestPlayer stranger(backend, guest);
  // Elodie alone is listed. Noah isn't connected, Mira asks about herself, the guest is connected
  // but left out, and the last id is far beyond those in use.
  mira.Send(GetOnlineFriendsRequest{.FriendUids = {{Elodie, Noah, Mira, guest, 1 << 30}}});
  EXPECT_THAT(*mira.Hear<GetOnlineFriendsResponse>().OnlineFriends, ElementsAre(Elodie));
  mira.Send(FriendChallengeRequest{.FriendUid = Noah});
  mira.Send(FriendChallengeRequest{.FriendUid = Elodie});
  EXPECT_THAT(mira.HearAll(), ElementsAre("FriendChallenge 1", "FriendChallenge"));
  const FriendChallengeResponse call = elodie.Hear<FriendChallengeResponse>();
  EXPECT_EQ(call.FriendUid, Mira);
  EXPECT_EQ(call.Name, "Mira");
  stranger.Send(AcceptChallengeRequest{.FriendUid = Mira});
  EXPECT_THAT(stranger.HearAll(), ElementsAre("Authenticate", "ChallengeAccepted 1"));
  elodie.Send(DenyChallengeRequest{.FriendUid = Mira});
  // The refusal has used up the challenge. Accepting it afterwards gets the same error as the
  // stranger, who was never challenged.
  elodie.Send(AcceptChallengeRequest{.FriendUid = Mira});
  EXPECT_EQ(elodie.Hear<ChallengeDeniedResponse>().FriendUid, Mira);
  EXPECT_THAT(elodie.HearAll(), ElementsAre("ChallengeAccepted 1"));
  EXPECT_EQ(mira.Hear<FriendChallengeResponse>().FriendUid, Elodie) << "she refuses";
  {
    TestPlayer noah(backend, Noah);
    // Noah's connection goes while the question is open. Mira first hears that it was asked, and
    // within five seconds error 1.
    mira.Send(FriendChallengeRequest{.FriendUid = Noah});
  }
  clock.Advance(5s);
  EXPECT_THAT(mira.HearAll(), ElementsAre("FriendChallenge", "FriendChallenge 1")) << "he has left";

  elodie.Send(FriendChallengeRequest{.FriendUid = Mira});
  mira.Send(AcceptChallengeRequest{.FriendUid = Elodie});
  EXPECT_EQ(mira.Hear<FriendChallengeResponse>().FriendUid, Elodie);
  mira.Hear<ChallengeAcceptedResponse>();
  // The challenger is the first at the table. While Mira sits there, a search for another match
  // gets 10; the duel starts when both have chosen.
  EXPECT_EQ(mira.Hear<JoinChallengeResponse>().Players.value().at(0).UserId, Elodie);
  mira.Send(MatchMakeRequest());
  mira.Send(SelectBoosterRequest());
  elodie.Send(SelectBoosterRequest());
  EXPECT_THAT(mira.HearAll(), ElementsAre("MatchMake 10", "SelectBooster", "StartGame"));
  TestPlayer noah(backend, Noah);
  noah.HearAll();
  noah.Send(FriendChallengeRequest{.FriendUid = Elodie});
  EXPECT_THAT(noah.HearAll(), ElementsAre("FriendChallenge 29")) << "she plays already";
  elodie.Send(LeaveTableRequest());
  clock.Advance(5s);
  // A duel between friends brings no coins, unlike the 50 for a match that was searched for.
  EXPECT_EQ(mira.Hear<GameEndResponse>().BaseCoinChange, 0);
  EXPECT_THAT(mira.HearAll(), ElementsAre("LeaveTable", "UserInfoChange"));
}

TEST_F(GameServerTest, AChallengeNeedsTwoWhoAreFree) {
  std::optional<TestPlayer> mira(std::in_place, backend, Mira);
  TestPlayer elodie(backend, Elodie);
  mira->Send(FriendChallengeRequest{.FriendUid = Elodie});
  mira.reset();
  elodie.HearAll();
  // The question has reached Elodie, but accepting it needs Mira to be connected as well.
  elodie.Send(AcceptChallengeRequest{.FriendUid = Mira});
  EXPECT_THAT(elodie.HearAll(), ElementsAre("ChallengeAccepted 1")) << "she has left";
  mira.emplace(backend, Mira);
  elodie.Send(MatchMakeRequest());
  mira->HearAll();
  mira->Send(FriendChallengeRequest{.FriendUid = Elodie});
  EXPECT_THAT(mira->HearAll(), ElementsAre("FriendChallenge 29")) << "she looks for a match";
}

TEST_F(GameServerTest, FriendsWhoAskEachOtherPlayAsSoonAsOneAccepts) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  mira.Send(FriendChallengeRequest{.FriendUid = Elodie});
  elodie.Send(FriendChallengeRequest{.FriendUid = Mira});
  mira.HearAll();
  elodie.HearAll();
  // Both questions are open at this moment. Accepting one of them is enough to seat both players,
  // and the other one must not make Mira count as taken.
  elodie.Send(AcceptChallengeRequest{.FriendUid = Mira});
  EXPECT_THAT(mira.HearAll(), ElementsAre("JoinChallenge"));
  EXPECT_THAT(elodie.HearAll(), ElementsAre("ChallengeAccepted", "JoinChallenge"))
      << "and not that Mira is busy";
}

TEST_F(GameServerTest, AQuestionThatWasLostIsAskedAgain) {
  TestPlayer elodie(backend, Elodie);
  elodie.HearAll();
  // Makes a question to Elodie get lost on its way. Mira asks twice, each time on a new
  // connection, and Elodie hears one question. It is a valid one, as accepting it brings both to
  // the table.
  backend.Steer("lose 102 9994");
  std::optional<TestPlayer> mira;
  for (int i = 0; i < 2; ++i) {
    clock.Advance(1s);
    mira.reset();
    mira.emplace(backend, Mira);
    mira->Send(FriendChallengeRequest{.FriendUid = Elodie});
  }
  EXPECT_THAT(elodie.HearAll(), ElementsAre("FriendChallenge"));
  elodie.Send(AcceptChallengeRequest{.FriendUid = Mira});
  EXPECT_THAT(elodie.HearAll(), ElementsAre("ChallengeAccepted", "JoinChallenge"));
}

TEST_F(GameServerTest, WhoWasRefusedWaitsAMinuteBeforeTheNextChallenge) {
  std::optional<TestPlayer> mira(std::in_place, backend, Mira);
  std::optional<TestPlayer> elodie(std::in_place, backend, Elodie);
  mira->Send(FriendChallengeRequest{.FriendUid = Elodie});
  clock.Advance(1s);
  mira->Send(FriendChallengeRequest{.FriendUid = Elodie});  // again, while the first one is read
  // This comes one second after the first question but at once after the second. It counts as
  // Elodie's own refusal, so the time is taken from the first question. The next test refuses
  // after 0.9 seconds, which doesn't count.
  elodie->Send(DenyChallengeRequest{.FriendUid = Mira});
  // Six attempts, from 0 to 50 seconds after the refusal, get 28. Both players connect anew each
  // time, so the wait has to belong to the players and not to their connections. After the loop
  // the 60 seconds are over.
  for (int seconds = 0; seconds < 60; seconds += 10) {
    mira.emplace(backend, Mira);
    elodie.emplace(backend, Elodie);
    mira->Send(FriendChallengeRequest{.FriendUid = Elodie});
    EXPECT_THAT(mira->HearAll(), ElementsAre("Authenticate", "FriendChallenge 28"));
    EXPECT_THAT(elodie->HearAll(), ElementsAre("Authenticate")) << "and isn't asked";
    clock.Advance(10s);
  }
  mira->Send(FriendChallengeRequest{.FriendUid = Elodie});
  EXPECT_THAT(elodie->HearAll(), ElementsAre("FriendChallenge"));
}

/// A game refuses by itself while its player still looks at the result of a duel.
TEST_F(GameServerTest, WhoWasRefusedByTheGameAloneMayAskAgain) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  elodie.HearAll();
  for (int i = 0; i < 2; ++i) {
    mira.Send(FriendChallengeRequest{.FriendUid = Elodie});
    // Less than a second is taken for a refusal by the game, so no minute of waiting follows. With
    // the 0.2 seconds below, the second question comes 1.1 seconds after the first and reaches
    // Elodie again.
    clock.Advance(0.9s);  // on a slow line
    elodie.Send(DenyChallengeRequest{.FriendUid = Mira});
    EXPECT_THAT(elodie.HearAll(), ElementsAre("FriendChallenge", "ChallengeDenied"));
    clock.Advance(0.2s);
  }
}

TEST_F(GameServerTest, FriendsWhoNeverStopAskingThrowNobodyOut) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  TestPlayer noah(backend, Noah);
  // 300 rounds of 12 milliseconds take 3.6 seconds. Mira denies just the questions that reach her,
  // so the few that are let through also keep her own messages few, and she isn't cut off for
  // sending too much.
  for (int i = 0; i < 300; ++i) {
    clock.Advance(12ms);
    for (const auto& [id, one] : {std::pair(Elodie, &elodie), std::pair(Noah, &noah)}) {
      one->Send(FriendChallengeRequest{.FriendUid = Mira});
      if (std::ranges::count(mira.HearAll(), "FriendChallenge") == 0) continue;
      mira.Send(DenyChallengeRequest{.FriendUid = id});
    }
  }
  EXPECT_TRUE(mira.IsConnected());
  const auto answers = elodie.HearAll();
  // 296 of the questions get 28 at once. The other four, about one a second, bring a plain answer
  // first and then 28 when Mira denies them, which makes 300.
  EXPECT_EQ(std::ranges::count(answers, "FriendChallenge 28"), 300) << "each has its answer";
  EXPECT_EQ(std::ranges::count(answers, "FriendChallenge"), 4) << "a few have reached her";
}

TEST_F(GameServerTest, ATableAtWhichSomebodyDoesNotChooseIsClosed) {
  TestPlayer mira(backend, Mira);
  TestPlayer elodie(backend, Elodie);
  mira.Send(FriendChallengeRequest{.FriendUid = Elodie});
  elodie.Send(AcceptChallengeRequest{.FriendUid = Mira});
  elodie.Send(SelectBoosterRequest());
  elodie.HearAll();
  mira.Hear<AuthenticateResponse>();
  mira.Hear<FriendChallengeResponse>();
  const int time = mira.Hear<JoinChallengeResponse>().ChoiceTimeInSeconds;
  // Elodie has chosen and Mira hasn't. The table stays open for the whole time that was announced
  // and closes within the next five seconds. After that Elodie is free to search for a match.
  EXPECT_THAT(Wait(time, elodie, mira), IsEmpty()) << "the last choices may still be on their way";
  EXPECT_THAT(Wait(5, elodie, mira), ElementsAre("LeaveTable"));
  elodie.Send(MatchMakeRequest());
  EXPECT_THAT(elodie.HearAll(), ElementsAre("MatchMake"));
}

TEST_F(GameServerTest, LeaguesFollowTheMatches) {
  TestPlayer noah(backend, Noah);
  TestPlayer sam(backend, Sam);
  EXPECT_THAT(noah.HearAll(), ElementsAre("Authenticate", "LeagueInfo"));
  Seat(noah, sam);
  noah.Send(LeaveTableRequest());
  EXPECT_THAT(sam.HearAll(),
              ElementsAre("GameEnd", "LeaveTable", "UserInfoChange", "LeagueInfo", "JoinLeague"));
  EXPECT_EQ(noah.Hear<GameEndResponse>().BaseBatteryChange, 10);
  noah.Hear<LeaveTableResponse>();
  EXPECT_EQ(noah.Hear<UserInfoChangeResponse>().Trophies, 500) << "nobody leaves the top";
  noah.Hear<LeagueLoseResponse>();
  EXPECT_EQ(noah.Hear<LeagueInfoResponse>().MultiplierIndex, 0);
  EXPECT_EQ(noah.Hear<SaveMultiplierResponse>().Cost, 200);
  noah.Send(AuthenticateRequest{.Token = backend.GameToken(Noah)});
  EXPECT_THAT(noah.HearAll(), ElementsAre("Authenticate", "LeagueInfo", "SaveMultiplier"))
      << "as after a lost connection";
  // The offer can be taken once. It brings the multiplier back from 0 to 1 and takes the 200
  // coins; the same request after it gets 9999.
  noah.Send(SaveMultiplierRequest{.Save = true});
  EXPECT_EQ(noah.Hear<LeagueInfoResponse>().MultiplierIndex, 1);
  EXPECT_EQ(noah.Hear<UserInfoChangeResponse>().Coins, 4800);
  noah.Send(SaveMultiplierRequest{.Save = true});
  EXPECT_THAT(noah.HearAll(), ElementsAre("SaveMultiplier 9999"));

  // 604,800 seconds are the seven days of a league, so it is over at the next step of the clock.
  backend.Steer("ahead 604800");
  clock.Advance(1s);
  noah.Hear<LeagueEndResponse>();
  const LeagueInfoResponse next = noah.Hear<LeagueInfoResponse>();
  EXPECT_EQ(next.LeagueName, "Senior");  // he was the first
  EXPECT_EQ(next.LeagueId, 2);
  sam.HearAll();
  TestPlayer mira(backend, Mira);
  // Closing also ends the league that has just begun. Sam's queue was emptied before, so the
  // LeagueEnd heard below is a second one. The three seconds pass within the next step of four,
  // and the leagues open again.
  backend.Steer("league close 3");
  EXPECT_THAT(mira.HearAll(), ElementsAre("Authenticate", "LeagueClosed"));
  clock.Advance(4s);
  EXPECT_THAT(sam.HearAll(), ElementsAre("LeagueEnd", "LeagueClosed", "LeagueInfo"));
  EXPECT_LE(mira.Hear<LeagueClosedResponse>().RemainingTime, 0) << "she could join again";
}

TEST_F(GameServerTest, ALostMultiplierIsForSaleUntilTheNextMatch) {
  // Declared first, so that the folder outlives the servers whose database is in it. The block
  // below destroys the first server before the second one opens the same file, as at a restart,
  // and the offer has to survive that.
  const Engine::TemporaryFolder folder;
  const BackendOptions options{.Store = folder.Path() / "backend.sqlite"};
  {
    Backend servers(clock, random, options);
    TestPlayer noah(servers, Noah);
    TestPlayer sam(servers, Sam);
    Seat(noah, sam);
    noah.Send(LeaveTableRequest());
  }
  Backend servers(clock, random, options);
  TestPlayer noah(servers, Noah);
  EXPECT_THAT(noah.HearAll(), ElementsAre("Authenticate", "LeagueInfo", "SaveMultiplier"));
  TestPlayer sam(servers, Sam);
  Seat(noah, sam);
  // The first round asks while the new match runs, and then Sam leaves it. The second round asks
  // after its end. The offer is gone both times, as the start of a match withdraws it.
  for (const char* moment : {"during the match", "after it"}) {
    noah.Send(SaveMultiplierRequest{.Save = true});
    EXPECT_THAT(noah.HearAll(), ElementsAre("SaveMultiplier 9999")) << moment;
    sam.Send(LeaveTableRequest());
    noah.HearAll();
  }
}

TEST_F(GameServerTest, LeaguesOpenAgainAfterAClockThatWasAhead) {
  const Engine::UtcTime now = clock.UtcNow();
  TestPlayer noah(backend, Noah);
  // A league that begins under this clock ends more than a year after the right time. Once the
  // clock is set back, Noah has to get a new league with a full week, and not wait for that end.
  clock.SetUtcNow(now + std::chrono::days(365));
  clock.Advance(1s);
  noah.HearAll();
  clock.SetUtcNow(now);
  clock.Advance(1s);
  EXPECT_THAT(noah.HearAll(), ElementsAre("LeagueInfo"));
  TestPlayer again(backend, Noah);
  again.Hear<AuthenticateResponse>();
  EXPECT_NEAR(again.Hear<LeagueInfoResponse>().RemainingTimeInSeconds, 7 * 24 * 3600, 5);
}

TEST_F(GameServerTest, LeaguesKeepTheirWeeksWhileNobodyPlays) {
  TestPlayer noah(backend, Noah);
  noah.HearAll();
  // Two and a half weeks, 1,512,000 seconds. The weeks follow one another without a gap, so the
  // third one is half over and 302,400 seconds of it are left, not a whole week.
  backend.Steer("ahead " + std::to_string(5 * 7 * 24 * 3600 / 2));
  clock.Advance(1s);
  noah.Hear<LeagueEndResponse>();
  EXPECT_NEAR(noah.Hear<LeagueInfoResponse>().RemainingTimeInSeconds, 7 * 24 * 3600 / 2, 5);
}

TEST_F(GameServerTest, ALeagueEndsDuringAMatch) {
  TestPlayer noah(backend, Noah);
  TestPlayer sam(backend, Sam);
  Seat(noah, sam);
  backend.Steer("ahead 604800");
  clock.Advance(1s);
  EXPECT_THAT(noah.HearAll(), ElementsAre("LeagueEnd", "LeagueInfo"));
  sam.Send(LeaveTableRequest());
  // The match goes on across the end of the league. Noah wins it afterwards, so the batteries are
  // booked for period 2, the new one.
  EXPECT_THAT(noah.HearAll(), ElementsAre("GameEnd", "LeaveTable", "UserInfoChange", "LeagueWin"));
  EXPECT_EQ(backend.Shared().database.Get<int>(
                "SELECT batteries FROM league_place WHERE user_id = 103 AND period = 2"),
            40);
}

TEST_F(GameServerTest, TheLeaguesOfAYearAreRemembered) {
  for (int week = 0; week < 60; ++week) backend.Steer("league end");
  // The caller completes the SQL, including the bracket that closes `count(`. Of the 60 weeks,
  // both tables keep 52.
  const auto count = [&](const std::string& what) {
    return backend.Shared().database.Get<int>("SELECT count(DISTINCT " + what);
  };
  EXPECT_EQ(count("period) FROM league_place"), 52);
  EXPECT_EQ(count("id) FROM league_period"), 52);
}

TEST_F(GameServerTest, ALeagueHasTwentyPlaces) {
  // Setting the batteries a second time has to replace the 300 by 310 and not take up another
  // place. Mira's place is one of the 20; made-up rivals fill up the league.
  for (const char* batteries : {"300", "310"}) {
    EXPECT_TRUE(backend.Steer(std::string("set 101 league 1 batteries ") + batteries));
  }
  const auto places = RankedPlaces(backend.Shared().database, 1, 1);
  EXPECT_EQ(places.size(), 20);
  EXPECT_EQ(std::ranges::find(places, Mira, &LeaguePlace::UserId)->Batteries, 310);
  backend.Steer("league end");
  EXPECT_EQ(RankedPlaces(backend.Shared().database, 2, 2).size(), 20) << "in the next one, too";
}

TEST_F(GameServerTest, PlayersComeBeforeMadeUpRivalsWithTheSameBatteries) {
  // With 420 for everybody, the order among equals decides. Noah has to come before the made-up
  // rivals to rise to league 2.
  backend.Shared().database.Run("UPDATE league_place SET batteries = 420");
  backend.Steer("league end");
  EXPECT_EQ(backend.Shared().players.Get(Noah).League, 2);
}

TEST_F(GameServerTest, TheLastFiveOfALeagueGoDown) {
  backend.Steer("set 103 league 2 batteries 100");
  // Made-up rivals have negative ids. Those from -4 to -1 get nothing and the others 200, so Noah
  // with 100 has four places below and is fifth from the end, the highest place that still goes
  // down.
  backend.Shared().database.Run(
      "UPDATE league_place SET batteries = iif(user_id < -4, 200, 0) WHERE user_id < 0");
  backend.Steer("league end");
  EXPECT_EQ(backend.Shared().players.Get(Noah).League, 1);
}

TEST_F(GameServerTest, APlayerHearsAtOnceOfWhatIsSet) {
  TestPlayer mira(backend, Mira);
  mira.HearAll();
  // The new values have to reach the database and also Mira's connected client, without another
  // sign-in.
  backend.Steer("set 101 coins 70 booster-13 8");
  const UserInfoChangeResponse change = mira.Hear<UserInfoChangeResponse>();
  EXPECT_EQ(change.Coins, 70);
  EXPECT_EQ(backend.Shared().players.Boosters(Mira).at(0).Amount, 8);
}

TEST_F(GameServerTest, HasTroubleWhenItIsToldTo) {
  TestPlayer mira(backend, Mira);
  mira.HearAll();
  // 3 is the code of MatchMake and 8 the error it is answered with. Cancelling afterwards gets its
  // usual answer.
  backend.Steer("answer 101 3 8");
  mira.Send(MatchMakeRequest());
  mira.Send(CancelMatchMakeRequest());
  EXPECT_THAT(mira.HearAll(), ElementsAre("MatchMake 8", "CancelMatchMake"));
  backend.Steer("repeat 101 1");
  mira.Send(PingRequest());
  EXPECT_THAT(mira.HearAll(), ElementsAre("Ping", "Ping"));
  backend.Steer("delay 101 500");
  mira.Send(PingRequest());
  EXPECT_THAT(mira.HearAll(), IsEmpty());
  // 400 of the 500 milliseconds are too few; the 600 that follow pass the mark, and the ping's
  // answer arrives.
  clock.Advance(400ms);
  EXPECT_THAT(mira.HearAll(), IsEmpty());
  clock.Advance(600ms);
  EXPECT_THAT(mira.HearAll(), ElementsAre("Ping"));
  for (const char* words : {"mute 101", "deaf 101"}) {
    // Healing ends the trouble before, here the delay or the other word, so that one is tested at
    // a time. Mira keeps pinging for 20 seconds and hears nothing, yet stays connected.
    backend.Steer("heal 101");
    backend.Steer(words);
    for (int i = 0; i < 4; ++i) {
      mira.Send(PingRequest());
      clock.Advance(5s);
    }
    EXPECT_THAT(mira.HearAll(), IsEmpty());
    EXPECT_TRUE(mira.IsConnected());
  }
  EXPECT_FALSE(backend.Steer("set 102 luck 5"));
  backend.Steer("heal 101");
  // The eight bytes of an answer to a ping, sent without a request.
  backend.Steer("send 101 00 00 00 04 93 01 00 00");
  EXPECT_THAT(mira.HearAll(), ElementsAre("Ping"));
  // The cut falls within the next message: of the eight bytes of the answer, four arrive before
  // the connection ends.
  backend.Steer("cut 101 within 1");
  mira.Send(PingRequest());
  EXPECT_EQ(mira.Bytes().Take().size(), 4);
  EXPECT_FALSE(mira.IsConnected());
  backend.Steer("cut 101 after 1");
  // The order works once. The first connection is lost, and the second one stays.
  for (const bool is_cut : {true, false}) {
    TestPlayer again(backend, Mira);
    again.Send(PingRequest());
    EXPECT_NE(again.IsConnected(), is_cut);
  }
}

}  // namespace
}  // namespace Glintara::Servers
