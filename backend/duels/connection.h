#pragma once

#include <cstddef>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "backend/duels/line.h"
#include "backend/duels/trouble.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/listeners.h"
#include "game/protocol/connection/msg_pack_parser.h"
#include "game/protocol/messages/message_text.h"
#include "game/protocol/messages/messages.h"

namespace Glintara::Servers {

/// Those who hear, in words, each message to and from clients.
using Traffic = Engine::Listeners<const std::string&>;

/// Why the server ends a connection. The client is told the number.
enum class EndReason { NewerConnection = 1, Silence, Unreadable, ServerStops };

/// One connection of a client, and the messages on it.
class Connection {
 public:
  /// A client that is silent for longer is lost: one that has nothing to say sends pings.
  static constexpr Engine::Seconds LongestSilence{15};
  /// In bytes. Moves have a few thousand, and so has a question about a thousand friends.
  static constexpr std::size_t LargestRequest = 1 << 16;

  /// Games send a few, and may send as many as this at once. Whoever sends more floods the server.
  static constexpr int MostMessagesPerSecond = 100;

  Connection(std::unique_ptr<Line> line, Engine::Clock& clock, const Traffic& traffic);

  template <Network::Socket::Message T>
  void Send(const T& message) {
    if (!_traffic.IsEmpty()) _traffic.Call("< " + Network::Socket::Describe(message));
    Send(T::Command, Network::Socket::WriteMessage(message));
  }
  /// Sends these bytes as they are, even if they are no message.
  void SendBytes(std::string bytes);

  // What the client says.

  void Receive(std::string_view bytes);
  std::optional<std::string> TakeMessage();
  /// Nonsense, or far too much.
  bool IsUnreadable() const;

  /// Does what has become due.
  void Update();
  bool IsSilent() const;

  void Close();
  void Close(EndReason reason);
  bool IsClosed() const { return !_line; }

  std::optional<int> TakeError(int command) { return _trouble->TakeError(command); }

  /// 0 before signing in.
  int Player() const { return _player; }
  void SignIn(int player, Trouble& trouble) {
    _player = player;
    _trouble = &trouble;
  }

 private:
  struct Delayed {
    Engine::Seconds due;
    std::string bytes;
  };

  void Send(int command, const std::string& message);

  std::unique_ptr<Line> _line;
  Engine::Clock& _clock;
  const Traffic& _traffic;
  Qtr::Network::MsgPackParser _received{LargestRequest};
  Engine::Seconds _last_message;
  Engine::Seconds _flood_ends_at{0};  // when its messages would have come at the highest pace
  std::deque<Delayed> _delayed;
  int _player = 0;
  Trouble _no_trouble;
  Trouble* _trouble = &_no_trouble;
};

}  // namespace Glintara::Servers
