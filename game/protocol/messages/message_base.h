#pragma once

#include <cstdint>
#include <vector>

namespace Glintara::Network::Socket {

/// Written as they are; every other vector is an array.
using Bytes = std::vector<std::uint8_t>;

/// Values of `GameResponseBase::Error`. Servers may send others.
struct ErrorCodes {
  enum : int {
    NoError = 0,
    UserNotFound = 1,
    AuthenticationRequired = 2,
    NotInGame = 3,
    NotUserTurn = 5,
    IpBanned = 6,
    GdprBlocked = 7,
    AlreadyInGame = 8,
    AlreadyInMatchMake = 9,
    AlreadyInTable = 10,
    NotInTable = 11,
    TurnNotStarted = 12,
    TurnAlreadyStarted = 13,
    AlreadyMoved = 14,
    AttackTurnNotStarted = 19,
    BoosterNotFilled = 20,
    AttackTurnAlreadyStarted = 21,
    TechnicalLossTimerStarted = 22,
    Unknown = 9999,
  };
};

namespace Request {

/// A message from the client to the server.
struct GameRequestBase {
  static constexpr auto FullName = "Glintara.Network.Socket.Request.GameRequestBase";

  static void Members(auto&, auto&&) {}
};

}  // namespace Request

namespace Response {

/// What the server sends, as an answer or by itself.
struct GameResponseBase {
  static constexpr auto FullName = "Glintara.Network.Socket.Response.GameResponseBase";

  int Error = ErrorCodes::NoError;  // with any other value, no other member counts
  bool IsSuccessful() const { return Error == ErrorCodes::NoError; }

  static void Members(auto&, auto&&) {}
};

}  // namespace Response

}  // namespace Glintara::Network::Socket
