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
  static constexpr Engine::Seconds LongestOpening{5};
  /// In bytes. Moves have a few thousand, and so has a question about a thousand friends.
  static constexpr std::size_t LargestRequest = 1 << 16;

  /// Games send a few, and may send as many as this at once. Whoever sends more floods the server.
  static constexpr int MostMessagesPerSecond = 100;

  Connection(std::unique_ptr<Line> line, Engine::Clock& clock, const Traffic& traffic);

  template <Network::Socket::Message T>
  void Send(const T& message) {
    Send(Write(message));
  }
  /// The same for a message to the match screen: it waits until that screen is open.
  template <Network::Socket::Message T>
  void Tell(const T& message) {
    Tell(Write(message));
  }
  /// Sends these bytes as they are, even if they are no message.
  void SendBytes(std::string bytes);

  /// The client opens its match screen now, and can't listen meanwhile. It shows that it is done by
  /// its next request for the match, or takes `LongestOpening`.
  void OnScreenOpening();
  void OnScreenOpen();
  bool IsScreenOpening() const { return _opens_at.has_value(); }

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
  struct Written {
    int command;
    std::string bytes;
  };
  struct Delayed {
    Engine::Seconds due;
    std::string bytes;
  };

  template <Network::Socket::Message T>
  Written Write(const T& message) const {
    if (!_traffic.IsEmpty()) _traffic.Call("< " + Network::Socket::Describe(message));
    return {T::Command, Network::Socket::WriteMessage(message)};
  }
  void Send(Written message);
  void Tell(Written message);

  std::unique_ptr<Line> _line;
  Engine::Clock& _clock;
  const Traffic& _traffic;
  Qtr::Network::MsgPackParser _received{LargestRequest};
  Engine::Seconds _last_message;
  Engine::Seconds _flood_ends_at{0};  // when its messages would have come at the highest pace
  std::optional<Engine::Seconds> _opens_at;  // when the match screen counts as open, at the latest
  std::vector<Written> _kept_back;
  std::deque<Delayed> _delayed;
  int _player = 0;
  Trouble _no_trouble;
  Trouble* _trouble = &_no_trouble;
};

}  // namespace Glintara::Servers
