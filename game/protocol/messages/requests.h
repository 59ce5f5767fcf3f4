/*
 * Defines the records that the client fills and sends. Each has its own `Command` number; those
 * with data list their fields in `Members`, under the names used on the wire. The two `With`
 * functions build a request from the player's `ChosenBoosters`, one with enum values and one with
 * plain numbers. Lists are optional, so a request can leave one out instead of sending it empty.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/match3/moves/chosen_boosters.h"
#include "game/protocol/messages/message_base.h"
#include "game/protocol/messages/message_codec.h"

/// What the client asks the game server for. A move's `MoveData` is its command log, and boards
/// have one encoded tile each.
namespace Glintara::Network::Socket::Request {

using Core::Match3::EBoosterType;

struct PingRequest : GameRequestBase {
  static constexpr int Command = 1;
  std::int64_t TimeStamp = 0;

  static void Members(auto& r, auto&& member) { member("TimeStamp", r.TimeStamp); }
};

struct AuthenticateRequest : GameRequestBase {
  static constexpr int Command = 2;
  std::optional<std::string> Token;

  // The one member here that is passed with `Qorvel::Masked`, as it is a credential. Callables
  // given to `Members` must therefore take a third argument too.
  static void Members(auto& r, auto&& member) { member("Token", r.Token, Qorvel::Masked); }
};

struct MatchMakeRequest : GameRequestBase {
  static constexpr int Command = 3;
  EBoosterType SelectedAttackBooster{};
  EBoosterType SelectedScoreBooster{};
  EBoosterType SelectedDefenceBooster{};

  // Designated initializers must stand in the order of the fields, so move both together. They
  // also need an aggregate: a constructor added to this struct would stop this from compiling. The
  // base isn't named and takes its defaults.
  static MatchMakeRequest With(const Data::ChosenBoosters& boosters) {
    return {.SelectedAttackBooster = boosters.Attack,
            .SelectedScoreBooster = boosters.Score,
            .SelectedDefenceBooster = boosters.Defence};
  }

  static void Members(auto& r, auto&& member) {
    member("SelectedAttackBooster", r.SelectedAttackBooster);
    member("SelectedScoreBooster", r.SelectedScoreBooster);
    // Spelled with a "c" here but with an "s" in `SelectBoosterRequest`. Both are wire names, so
    // don't make them alike on one side only.
    member("SelectedDefenceBooster", r.SelectedDefenceBooster);
  }
};

struct MoveRequest : GameRequestBase {
  static constexpr int Command = 6;
  std::optional<std::vector<int>> MoveData;
  std::optional<std::vector<int>> FinalBoard;
  bool HasExtraMove = false;
  bool IsValid = false;
  int Score = 0;
  // The order matters, since the entries have no names: `ToString` takes index 0 as A, 1 as S and
  // 2 as D.
  std::optional<Bytes> BoosterFillCounts;  // of this move: attack, score, defence

  static void Members(auto& r, auto&& member) {
    member("MoveData", r.MoveData);
    member("FinalBoard", r.FinalBoard);
    member("HasExtraMove", r.HasExtraMove);
    member("IsValid", r.IsValid);
    member("Score", r.Score);
    member("BoosterFillCounts", r.BoosterFillCounts);
  }
  std::string ToString() const;
};

struct TurnStartRequest : GameRequestBase {
  // It carries no board, unlike `AttackTurnStartRequest`.
  static constexpr int Command = 7;
};

struct TurnEndRequest : GameRequestBase {
  static constexpr int Command = 8;
  // The board comes along even when `MoveData` is absent, as the two are set independently.
  std::optional<std::vector<int>> FinalBoard;
  std::optional<std::vector<int>>
      MoveData;  // of the obstacles that were removed; none: there were none

  static void Members(auto& r, auto&& member) {
    member("FinalBoard", r.FinalBoard);
    member("MoveData", r.MoveData);
  }
};

struct CancelMatchMakeRequest : GameRequestBase {
  static constexpr int Command = 10;
};

struct LeaveTableRequest : GameRequestBase {
  static constexpr int Command = 12;
};

struct UseScoreBoosterRequest : GameRequestBase {
  static constexpr int Command = 13;
  std::optional<std::vector<int>> MoveData;
  std::optional<std::vector<int>> FinalBoard;
  // Score and delay are what this adds to the log and board that `UseAttackBoosterRequest` has as
  // well.
  int Score = 0;
  int DelayTimeInMilliseconds = 0;  // how long the clock stands still for it

  static void Members(auto& r, auto&& member) {
    member("MoveData", r.MoveData);
    member("FinalBoard", r.FinalBoard);
    member("Score", r.Score);
    member("DelayTimeInMilliseconds", r.DelayTimeInMilliseconds);
  }
};

// Starts a turn as `TurnStartRequest` does, but has its own command and brings the board and the
// log of removed obstacles with it.
struct AttackTurnStartRequest : GameRequestBase {
  static constexpr int Command = 14;
  std::optional<std::vector<int>> FinalBoard;
  std::optional<std::vector<int>> MoveData;  // as in `TurnEndRequest`

  static void Members(auto& r, auto&& member) {
    member("FinalBoard", r.FinalBoard);
    member("MoveData", r.MoveData);
  }
};

struct UseAttackBoosterRequest : GameRequestBase {
  static constexpr int Command = 15;
  std::optional<std::vector<int>> MoveData;
  std::optional<std::vector<int>> FinalBoard;

  static void Members(auto& r, auto&& member) {
    member("MoveData", r.MoveData);
    member("FinalBoard", r.FinalBoard);
  }
};

struct GetGameStateRequest : GameRequestBase {
  static constexpr int Command = 20;
};

struct RematchRequest : GameRequestBase {
  static constexpr int Command = 21;
};

struct SelectBoosterRequest : GameRequestBase {
  static constexpr int Command = 22;
  // Plain ints, where `MatchMakeRequest` has the enum itself.
  int AttackBooster = 0;  // numbers of `EBoosterType`
  int ScoreBooster = 0;
  int DefenseBooster = 0;

  // The casts send the enumerators' numbers, so renumbering `EBoosterType` changes what the server
  // receives for the same choice. As in `MatchMakeRequest`, the initializers must keep the order
  // of the fields.
  static SelectBoosterRequest With(const Data::ChosenBoosters& boosters) {
    return {.AttackBooster = static_cast<int>(boosters.Attack),
            .ScoreBooster = static_cast<int>(boosters.Score),
            .DefenseBooster = static_cast<int>(boosters.Defence)};
  }

  static void Members(auto& r, auto&& member) {
    member("AttackBooster", r.AttackBooster);
    member("ScoreBooster", r.ScoreBooster);
    member("DefenseBooster", r.DefenseBooster);
  }
  std::string ToString() const;
};

/// Whether the player pays to keep the league's multiplier.
struct SaveMultiplierRequest : GameRequestBase {
  static constexpr int Command = 7002;
  // False until set, so a request that nobody has filled in declines to pay.
  bool Save = false;

  static void Members(auto& r, auto&& member) { member("Save", r.Save); }
  std::string ToString() const;
};

// The values count up from 0, so `SetBoard` is 4 and `FillUser` is 7. Add new codes at the end:
// one put in the middle would shift the numbers of those after it.
enum class ECheatCode {
  None,
  Win,
  Lose,
  FillBooster,
  SetBoard,
  UpdateTrophy,
  Mimicked,
  FillUser,
};

// One record serves all the cheat codes. What a code doesn't use stays at its default: the lists
// empty, `Trophies` at 0 and `CheatCode` at `None`.
struct CheatRequest : GameRequestBase {
  static constexpr int Command = 9000;
  ECheatCode CheatCode{};
  std::optional<std::vector<int>> Board;
  int Trophies = 0;
  std::optional<Bytes> Response;
  std::optional<std::vector<int>> Boosters;

  static void Members(auto& r, auto&& member) {
    member("CheatCode", r.CheatCode);
    member("Board", r.Board);
    member("Trophies", r.Trophies);
    member("Response", r.Response);
    member("Boosters", r.Boosters);
  }
  std::string ToString() const;
};

struct GetOnlineFriendsRequest : GameRequestBase {
  static constexpr int Command = 9991;
  // Ids are 64 bits wide, like `FriendModel::UserId`; a narrower type would cut off large ones.
  std::optional<std::vector<std::int64_t>> FriendUids;

  static void Members(auto& r, auto&& member) { member("FriendUids", r.FriendUids); }
  std::string ToString() const;
};

// The challenge, its acceptance and its denial have the same single field. Only the command (9994,
// 9995 or 9996) tells them apart on the wire, so the numbers must not be swapped.
struct FriendChallengeRequest : GameRequestBase {
  static constexpr int Command = 9994;
  std::int64_t FriendUid = 0;

  static void Members(auto& r, auto&& member) { member("FriendUid", r.FriendUid); }
  std::string ToString() const;
};

// `FriendUid` names the other player of the challenge, not the sender.
struct AcceptChallengeRequest : GameRequestBase {
  static constexpr int Command = 9995;
  std::int64_t FriendUid = 0;

  static void Members(auto& r, auto&& member) { member("FriendUid", r.FriendUid); }
  std::string ToString() const;
};

// Has the shape of `AcceptChallengeRequest`, with the opposite answer in its command.
struct DenyChallengeRequest : GameRequestBase {
  static constexpr int Command = 9996;
  std::int64_t FriendUid = 0;

  static void Members(auto& r, auto&& member) { member("FriendUid", r.FriendUid); }
  std::string ToString() const;
};

}  // namespace Glintara::Network::Socket::Request
