/*
 * Checks the messages against bytes written as hex. `ExpectAll` takes the examples of a union,
 * lets the code pick the type, and compares both the text and the bytes that are written back. The
 * other tests cover what the examples don't: arrays that are shorter or longer than their type,
 * nil against an empty list, input that has to be refused, the sizes at which a longer form
 * begins, and unions. Since everything is compared exactly, a change to the order of members or to
 * a `ToString` shows up here.
 */
#include "game/protocol/messages/messages.h"

#include <gtest/gtest.h>
#include <initializer_list>

#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/message_text.h"

namespace Glintara::Network::Socket {
namespace {

using namespace Request;
using namespace Response;

// Each byte is two digits and a space, hence the steps of 3: "92 01" is read at 0 and at 3. The
// last byte needs no space behind it, and an empty text gives no bytes.
std::string FromHex(std::string_view hex) {
  std::string bytes;
  for (std::size_t i = 0; i < hex.size(); i += 3) {
    bytes += static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
  }
  return bytes;
}

// The reverse of `FromHex`. It writes capital digits with single spaces, and the examples have to
// be written the same way, because they are compared as text.
std::string ToHex(std::string_view bytes) {
  std::string hex;
  // Has to be unsigned: as a negative char, 0x92 would give a negative index. As 146 it gives the
  // digits 9 and 2.
  for (const unsigned char byte : bytes) {
    if (!hex.empty()) hex += ' ';
    hex += "0123456789ABCDEF"[byte / 16];
    hex += "0123456789ABCDEF"[byte % 16];
  }
  return hex;
}

// `Hex` is both the input and the expected output, so numbers and lengths in it have to be in
// their shortest form.
struct Example {
  std::string_view Hex;
  std::string_view Text;
};

/// Every message has its example here, which is read, described, and written as it was.
template <class Base, class... Messages>
void ExpectAll(Union<Base, Messages...> messages, std::initializer_list<Example> examples) {
  // A message that is added to the union fails here until it gets an example. `Base` isn't
  // counted.
  EXPECT_EQ(examples.size(), sizeof...(Messages));
  for (const Example& example : examples) {
    const std::string bytes = FromHex(example.Hex);
    // The lambda is compiled for each type of the union, so a message that can't be described or
    // written already fails to build.
    const auto check = [&](const auto& message) {
      EXPECT_EQ(Describe(message), example.Text);
      EXPECT_EQ(ToHex(WriteMessage(message)), example.Hex);
    };
    // Without this check, a code that no type has would pass unnoticed, as `check` would never be
    // called.
    EXPECT_TRUE(ReadMessage(messages, ReadCommand(bytes), bytes, check)) << example.Text;
  }
}

// Requests have no error code, so their members start right behind the code. Codes above 255 take
// three bytes: 7002 is CD 1B 5A.
TEST(Messages, RequestsAreWrittenAsTheyWereRead) {
  // In `TurnEndRequest`, 90 is an empty list and described as "[]", while C0 is a missing one and
  // leaves its text empty. Both are written back as they came. The token is hidden only in the
  // text, not in the bytes.
  ExpectAll(Requests(),
            {
                {"92 01 00", "[PingRequest Command: 1, TimeStamp: 0]"},
                {"92 02 A6 73 33 63 72 65 74", "[AuthenticateRequest Command: 2, Token: ***]"},
                {"94 03 02 0F 01",
                 "[MatchMakeRequest Command: 3, SelectedAttackBooster: Ice, SelectedScoreBooster: "
                 "Hammer, SelectedDefenceBooster: Shield]"},
                {"97 06 92 05 CC FF 91 CE 01 C9 C3 8B C2 C3 1E C4 03 03 00 05",
                 "[MoveRequest Command: 6, BoosterFillCounts:[A:3,S:0,D:5], MoveData: [5,255], "
                 "FinalBoard: [30000011], HasExtraMove: False, IsValid: True, Score: 30]"},
                {"91 07", "[TurnStartRequest Command: 7]"},
                {"93 08 90 C0", "[TurnEndRequest Command: 8, FinalBoard: [], MoveData: ]"},
                {"91 0A", "[CancelMatchMakeRequest Command: 10]"},
                {"91 0C", "[LeaveTableRequest Command: 12]"},
                {"95 0D 91 09 91 01 CC B4 CD 08 98",
                 "[UseScoreBoosterRequest Command: 13, MoveData: [9], FinalBoard: [1], Score: 180, "
                 "DelayTimeInMilliseconds: 2200]"},
                {"93 0E 91 01 91 0B",
                 "[AttackTurnStartRequest Command: 14, FinalBoard: [1], MoveData: [11]]"},
                {"93 0F 91 09 91 01",
                 "[UseAttackBoosterRequest Command: 15, MoveData: [9], FinalBoard: [1]]"},
                {"91 14", "[GetGameStateRequest Command: 20]"},
                {"91 15", "[RematchRequest Command: 21]"},
                {"94 16 02 0F 01",
                 "[SelectBoosterRequest Command: 22, AttackBooster : 2, ScoreBooster : 15, "
                 "DefenseBooster : 1]"},
                {"92 CD 1B 5A C3", "[SaveMultiplierRequest Command: 7002, Save : True]"},
                {"96 CD 23 28 01 C0 00 C0 C0", "CheatRequest: Command: 9000"},
                {"92 CD 27 07 92 05 CD 01 2C",
                 "[GetOnlineFriendsRequest Command: 9991, [FriendUids : 5,300]]"},
                {"92 CD 27 0A CD 01 2C", "[FriendChallengeRequest Command: 9994 FriendUid : 300]"},
                {"92 CD 27 0B 2A", "[AcceptChallengeRequest Command: 9995 FriendUid : 42]"},
                {"92 CD 27 0C 2A", "[DenyChallengeRequest Command: 9996 FriendUid : 42]"},
            });
}

// The error code is the second element of each response, as the 9 in 92 03 09. The length of a
// text counts bytes, not letters: "Élodie" has A7 in front, since its first letter takes two.
TEST(Messages, ResponsesAreWrittenAsTheyWereRead) {
  // Texts may have another order than the bytes or leave members out. `GameId` is the last element
  // of `StartGameResponse` but comes first in its text. Records inside a message have no code or
  // error: the game state starts with DC 00 14, an array of 20 members, and the first of them is
  // already a list.
  ExpectAll(
      Responses(),
      {
          {"93 01 00 00", "Command: 1, Error: 0, TimeStamp: 0"},
          {"9B 02 00 A7 C3 89 6C 6F 64 69 65 CD 03 34 3C 00 00 C0 91 92 92 03 02 92 0D 03 01 14",
           "[AuthenticateResponse Command: 2, Error: 0, Name: Élodie, GameCount: 20, Coins: 820, "
           "Trophy: 60, StreakModeProgress: 0, RemainingSecondsForEndOfStreak: 0, Inventory:  "
           "Boosters: [Id: 3, Amount: 2], [Id: 13, Amount: 3],  , GameState: , EpisodeIndex: 1]"},
          {"92 03 09", "[MatchMakeResponse Command: 3, Error: 9]"},
          {"95 04 00 92 94 FF A3 42 6F 74 05 06 94 09 C0 00 00 14 07",
           "[JoinTableResponse Command: 4, Error: 0, TableId: 7, Players: [ [[UserId: -1, Name: "
           "Bot, Coins: 5, Trophy: 6] 20]  [[UserId: 9, Name: , Coins: 0, Trophy: 0] 20] ]]"},
          {"9D 05 00 92 CE 01 C9 C3 8B 01 91 14 01 0A 02 0B 92 93 02 0F 01 90 1E 0F 91 93 03 03 04 "
           "CF 00 00 01 9B 77 42 18 00",
           "[StartGameResponse Command: 5, Error: 0, GameId: 1767232378880, Board: [30000011,1], "
           "Weights: [20], StartingPosition: 1, TotalTurnCount: 10, TurnsPerUser: 2, "
           "ScoreMultiplier: 11, TurnTime: 30, AttackTurnTime: 15]"},
          {"96 06 00 93 05 01 02 C2 0A C3",
           "[MoveResponse Command: 6, Error: 0, MoveData: [5,1,2], HasExtraMove: False, Score: 10, "
           "IsValid: True]"},
          {"92 07 00", "[TurnStartResponse Command: 7, Error: 0]"},
          {"94 08 00 91 01 90",
           "[TurnEndResponse Command: 8, Error: 0, FinalBoard: [1], MoveData: []]"},
          {"99 09 00 01 0A 05 32 07 02 92 CC 96 1E",
           "[GameEndResponse Command: 9, Error: 0, Winner: 1, BaseTrophyIncrease: 10, "
           "BaseTrophyDecrease: 5, BaseCoinChange: 50, BaseBatteryChange: 7, "
           "StreakModeMultiplier: 2, Scores: [150,30]]"},
          {"92 0A 00", "[CancelMatchMakeResponse Command: 10, Error: 0]"},
          {"98 0B 00 CD 03 66 46 91 C0 03 CD 0E 10 01",
           "[UserInfoChangeResponse Command: 11, Error: 0, Coins: 870, Trophies: 70, "
           "StreakModeProgress: 3, RemainingSecondsForEndOfStreak: 3600, EpisodeIndex: 1]"},
          {"92 0C 00", "[LeaveTableResponse Command: 12, Error: 0]"},
          {"95 0D 00 C0 CC B4 CD 08 98",
           "[UseScoreBoosterResponse Command: 13, Error: 0, DelayTimeInMilliseconds: 2200, "
           "MoveData: , Score: 180]"},
          {"94 0E 00 91 01 C0",
           "[AttackTurnStartResponse Command: 14, Error: 0, FinalBoard: [1], MoveData: ]"},
          {"94 0F 00 C0 C3",
           "[UseAttackBoosterResponse Command: 15, Error: 0, MoveData: , IsBlocked: True]"},
          {"92 11 00", "[TieBreakerResponse Command: 17, Error: 0]"},
          {"96 13 00 64 03 0D 01",
           "[EpisodeIncreasedResponse Command: 19, Error: 0, NewEpisode: 1, CoinsWon: 100, "
           "ScoreBoosterWon: Lightning, AttackBoosterWon: Ivy]"},
          {"93 14 00 DC 00 14 92 01 02 91 14 01 03 0A 02 01 91 94 09 A2 4D 65 00 00 C3 92 78 5A 0B "
           "91 93 02 0F 01 92 C4 03 01 02 03 C4 03 03 02 01 1E 0F 07 C2 91 93 03 03 04 4E 59",
           "[GetGameStateResponse Command: 20, Error: 0, GameState: [IsAttackTurnStarted: False, "
           "TableId: 78, GameId: 89, Board:  [1,2] , Weights:  [20] , TurnTime: 30, "
           "AttackTurnTime: 15, TurnPosition: 1, CurrentTurn: 3, TotalTurnCount: 10, "
           "MovesPerTurn: 2, Players:  [[UserId: 9, Name: Me, Coins: 0, Trophy: 0]] , "
           "RemainingMoveCount: 1, IsTurnStarted: True, Scores: [120,90], ScoreMultiplier: 11, "
           "RemainingTurnTime: 7]]"},
          {"92 15 00", "[RematchResponse Command: 21, Error: 0]"},
          {"92 16 00", "[SelectBoosterResponse Command: 22, Error: 0]"},
          {"92 CD 1B 58 00", "[LeagueEndResponse Command: 7000, Error: 0]"},
          {"92 CD 1B 59 00", "[JoinLeagueResponse Command: 7001, Error: 0]"},
          {"94 CD 1B 5A 00 02 CD 01 2C",
           "SaveMultiplierResponse Command: 7002, Error: 0 Cost : 300, OldMultiplierIndex, 2"},
          {"9A CD 1B 5B 00 A6 4A 75 6E 69 6F 72 3C 92 01 02 01 04 05 CE 00 09 3A 80 14",
           "[LeagueInfoResponse Command: 7003, Error: 0, LeagueName : Junior, "
           "RemainingTimeInSeconds : 60, Multipliers : [1,2], MultiplierIndex : 1 LeagueId : 4 "
           "GroupId : 5 LeagueDuration : 604800 LeaderboardCapacity : 20"},
          {"92 CD 1B 5C 00", "LeagueLoseResponse Command: 7004, Error: 0"},
          {"94 CD 1B 5D 00 01 0A",
           "LeagueWinResponse Command: 7005, Error: 0 NewMultiplierIndex : 1, BatteryChange : 10"},
          {"93 CD 1B 5E 00 3C", "LeagueClosedResponse Command: 7006, Error: 0 RemainingTime : 60"},
          {"93 CD 1F 40 00 01", "Command: 8000, Error: 0, Reason: 1"},
          {"93 CD 27 07 00 92 05 CD 01 2C",
           "[GetOnlineFriendsResponse Command: 9991, Error: 0 OnlineFriends : [5,300]]"},
          {"96 CD 27 09 00 C0 14 07 3C",
           "JoinChallengeResponse [JoinTableResponse Command: 9993, Error: 0, TableId: 7, "
           "Players: []]"},
          {"94 CD 27 0A 00 A3 53 61 6D 2A",
           "[FriendChallengeResponse Command: 9994, Error: 0, Name : Sam, FriendUid : 42]"},
          {"92 CD 27 0B 00", "Command: 9995, Error: 0"},
          {"93 CD 27 0C 00 2A",
           "[ChallengeDeniedResponse Command: 9996, Error: 0, FriendUid : 42]"},
          {"92 CD 27 0D 00", "[OpponentReconnectedResponse Command: 9997, Error: 0]"},
          {"93 CD 27 0E 00 1E",
           "[OpponentDisconnectedResponse Command: 9998, Error: 0, TechnicalLossTimerInSeconds: "
           "30]"},
          {"93 CD 27 0F 00 A4 53 6F 6F 6E",
           "[ServerMaintenanceResponse Command: 9999, Error: 0, Message: Soon]"},
      });
}

// Covers both directions of a difference between the array and the type: too few elements, and
// more than the type has members.
TEST(Messages, MissingElementsKeepTheirDefaultsAndFurtherOnesAreSkipped) {
  // After the code and the error no elements are left, so `MemberReader` returns without touching
  // the other members.
  EXPECT_EQ(Describe(ReadMessage<JoinTableResponse>(FromHex("92 04 00"))),
            "[JoinTableResponse Command: 4, Error: 0, TableId: 0, Players: []]");
  // An answer may consist of just its code and an error, here 5, and can still be read.
  EXPECT_FALSE(ReadMessage<StartGameResponse>(FromHex("92 05 05")).IsSuccessful());
  // An entry of a list may be nil. The ping has a byte behind its end.
  EXPECT_EQ(ReadMessage<JoinTableResponse>(FromHex("93 04 00 92 C0 91 09")).Players,
            (std::vector<PlayerInfo>{{}, {.UserId = 9}}));
  EXPECT_EQ(ReadMessage<PingRequest>(FromHex("91 01 00")).TimeStamp, 0);

  // Most of these are filled with 0x91, which would itself start an array. If `Skip` took too few
  // bytes, the rest would be read as the next entry, and too many would swallow the entry of user
  // 9.
  for (const char* further : {
           "81 A1 61 92 01 C0",  // a map with a text and an array
           "C4 02 91 91",
           "C7 01 05 91",
           "D5 91 91 91",
           "D9 01 91",
           "DA 00 01 91",  // texts and bytes
           "CA 91 91 91 91",
           "CB 91 91 91 91 91 91 91 91",
           "CD 91 91",
           "D3 91 91 91 91 91 91 91 91",
           "DC 00 02 C2 C3",
           "DE 00 01 01 90",
       }) {
    // The skipped elements lie between two entries of a list: the second entry is only found when
    // all of them were skipped.
    const auto players =
        ReadMessage<JoinTableResponse>(
            FromHex(std::string("93 04 00 92 95 07 C0 00 00 ") + further + " 91 09"))
            .Players;
    // User 7 comes from the entry with the further element, its fifth where a player has four
    // members. User 9 comes from the entry behind it.
    EXPECT_EQ(players, (std::vector<PlayerInfo>{{.UserId = 7}, {.UserId = 9}})) << further;
  }
}

// `MoveData` is optional. Nil leaves it without a value, while an empty array gives it an empty
// vector, and code that reads it can tell the two apart.
TEST(Messages, AnAbsentLogIsNotAnEmptyOne) {
  EXPECT_EQ(ReadMessage<MoveResponse>(FromHex("96 06 00 C0 C2 0A C3")).MoveData, std::nullopt);
  EXPECT_EQ(ReadMessage<MoveResponse>(FromHex("96 06 00 90 C2 0A C3")).MoveData,
            std::vector<int>());
}

// `ReadMessage` returns only after the whole array was read, the skipped elements included. An
// error in the last element therefore leaves the caller nothing of the ones before it.
TEST(Messages, AreRefusedWholeWhenAnElementIsWrong) {
  // 64 arrays, each the only entry of the one around it. `Skip` starts at a depth of 64 and loses
  // one with each array, so the number inside them would be read at 0, which throws.
  const std::string deep(64, '\x91');
  // The valid message is 96 06 00 C0 C2 0A C3, and most cases change one thing about it. The
  // number CE 80 00 00 00 is 2'147'483'648: `ReadLong` still takes it, but it doesn't fit its
  // member. The list with the length FF FF FF FF is refused in `ReadArrayStart`, before memory is
  // reserved for it.
  for (const std::string& bytes : {
           FromHex("96 06 00 C0 01 0A C3"),              // 1 for true
           FromHex("96 06 00 C0 C2 C0 C3"),              // nil for a number
           FromHex("96 06 00 C0 C2 CE 80 00 00 00 C3"),  // a number above 32 bits
           FromHex("96 06 00 91 C0 C2 0A C3"),           // nil in a list of numbers
           FromHex("96 06 00 C0 C2 0A"),                 // the end is missing
           FromHex("96 06 00 DD FF FF FF FF 01"),  // a list of more numbers than there are bytes
           FromHex("83 06 00 C0 C2 0A C3"),        // a map
           FromHex("C0"),
           std::string(),
           FromHex("97 06 00 C0 C2 0A C3 C1"),  // a kind that doesn't exist
           FromHex("97 06 00 C0 C2 0A C3") + deep + '\x01',
       }) {
    // The bytes are added to a failure, since the cases have no names.
    EXPECT_THROW(ReadMessage<MoveResponse>(bytes), MessageError) << ToHex(bytes);
  }
  // With one array less, the number is reached at a depth of 1 and the same message is read.
  // Together with the last case above, this fixes the limit from both sides.
  EXPECT_NO_THROW(
      ReadMessage<MoveResponse>(FromHex("97 06 00 C0 C2 0A C3") + deep.substr(1) + '\x01'));
}

TEST(Messages, NumbersAndSizesAreAsShortAsTheyCanBe) {
  // Takes the message by value, so that `decltype(message)` is the plain type that `ReadMessage`
  // needs.
  const auto expect = [](auto message, const std::string& hex) {
    const std::string bytes = WriteMessage(message);
    // Only the beginning is compared, up to the number or length in question, so that contents of
    // 65'536 bytes needn't be written out.
    EXPECT_EQ(ToHex(bytes.substr(0, FromHex(hex).size())), hex);
    // Reading and writing once more covers what the comparison above leaves out.
    EXPECT_EQ(WriteMessage(ReadMessage<decltype(message)>(bytes)), bytes);
  };
  // 127 and -32 are the last numbers that fit into the kind itself. Each of the others is the
  // first that needs its form: 255 would still be CC FF, but 256 is CD 01 00.
  for (const auto& [number, hex] : std::initializer_list<std::pair<std::int64_t, const char*>>{
           {127, "7F"},
           {128, "CC 80"},
           {256, "CD 01 00"},
           {65'536, "CE 00 01 00 00"},
           {4'294'967'296, "CF 00 00 00 01 00 00 00 00"},
           {-32, "E0"},
           {-33, "D0 DF"},
           {-129, "D1 FF 7F"},
           {-32'769, "D2 FF FF 7F FF"},
           {-2'147'483'649, "D3 FF FF FF FF 7F FF FF FF"},
       }) {
    // In front of the number are the array of two elements and the code 1.
    expect(PingRequest{.TimeStamp = number}, std::string("92 01 ") + hex);
  }
  // The same size takes different forms. 16 fits into the kind of a text as B0, which holds up to
  // 31. Bytes always have a length of their own, here C4 10. Lists hold up to 15 in the kind and
  // then go straight to 2 bytes, DC 00 10.
  for (const auto& [size, text, bytes, list] :
       std::initializer_list<std::tuple<std::size_t, const char*, const char*, const char*>>{
           {15, "AF", "C4 0F", "9F"},
           {16, "B0", "C4 10", "DC 00 10"},
           {32, "D9 20", "C4 20", "DC 00 20"},
           {256, "DA 01 00", "C5 01 00", "DC 01 00"},
           {65'536, "DB 00 01 00 00", "C6 00 01 00 00", "DD 00 01 00 00"},
       }) {
    expect(AuthenticateRequest{.Token = std::string(size, 'a')}, std::string("92 02 ") + text);
    // Three members come before `Response`, so their defaults 00 C0 00 are part of the expected
    // bytes.
    expect(CheatRequest{.Response = Bytes(size)}, std::string("96 CD 23 28 00 C0 00 ") + bytes);
    expect(GetOnlineFriendsRequest{.FriendUids = std::vector<std::int64_t>(size)},
           std::string("92 CD 27 07 ") + list);
  }
}

// The code comes twice: once as the key of the union, and again as the first element of the
// message in it.
TEST(Messages, AUnionHasTheCodeInFront) {
  // 92 starts the pair, D2 00 00 00 07 is the key in its full length, and 91 07 is the message.
  EXPECT_EQ(ToHex(WriteUnion(TurnStartRequest())), "92 D2 00 00 00 07 91 07");

  std::string text;
  const auto describe = [&](const auto& message) { text = Describe(message); };
  // The key 27 0E is 9998, which picks the type before the message itself is read.
  EXPECT_TRUE(ReadUnion(Responses(), FromHex("92 D2 00 00 27 0E 93 CD 27 0E 00 1E"), describe));
  EXPECT_EQ(text.substr(0, 29), "[OpponentDisconnectedResponse");

  // The key 16 is read, here in its short form, but no response has this code. That is no error,
  // just false.
  EXPECT_FALSE(ReadUnion(Responses(), FromHex("92 10 91 10"), describe));
  // Nil returns false before an array is asked for, which would throw.
  EXPECT_FALSE(ReadUnion(Responses(), FromHex("C0"), describe));
  // Caught by hand because the text of the error is checked as well. `FAIL` is reached only when
  // nothing was thrown.
  try {
    // An array of one element, where a union needs two.
    ReadUnion(Requests(), FromHex("91 01"), describe);
    FAIL();
  } catch (const MessageError& error) {
    // The name at the end is the `FullName` of the union's `Base`, so it tells requests from
    // responses.
    EXPECT_STREQ(error.what(),
                 "Invalid Union data was detected. "
                 "Type:global::Glintara.Network.Socket.Request.GameRequestBase");
  }
}

}  // namespace
}  // namespace Glintara::Network::Socket
