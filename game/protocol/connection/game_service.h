#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/runtime/current.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"
#include "framework/log/qtr_logger.h"
#include "game/protocol/connection/game_transport_client.h"
#include "game/protocol/connection/response_queue.h"
#include "game/protocol/messages/message_text.h"

namespace Glintara::Network::Socket::Response {
struct AuthenticateResponse;
}  // namespace Glintara::Network::Socket::Response

namespace Glintara::Network {

using Qtr::Network::DisconnectReason;

/// The game server as the game sees it: it is sent requests, and everybody can listen for its
/// responses.
///
///     UntilDisabled() += GameService::Current().RegisterForResponse<MoveResponse>(
///         [this](const MoveResponse& move) { Replay(move); });
///     GameService::Current().SendRequest(TurnStartRequest());
///
/// For the main thread.
class GameService {
 public:
  /// A ping that has no answer by then means that the connection is slow.
  static constexpr Engine::Seconds SlowConnectionThreshold{5};
  /// A question that has no answer by then ends the connection: something was lost on the way.
  static constexpr Engine::Seconds AnswerTime{10};

  static GameService& Current() { return *Engine::current<GameService>; }

  explicit GameService(Qtr::Network::GameTransportClient& client);

  void SetAvailableServers(std::vector<Qtr::Network::GameServer> servers) {
    _client.SetAvailableServers(std::move(servers));
  }

  /// Ends with true when there is a connection, at once if it is there already; with false when no
  /// server can be reached, or when `ForceDisconnect` is called before.
  Engine::Task<bool> Connect();
  /// Ends the connection that there is. `OnDisconnected` is told before this returns.
  void Disconnect();
  /// The same when the player leaves on purpose: nobody is told that the connection was lost.
  void Logout();
  /// Ends the connection, or all attempts to get one.
  void ForceDisconnect();
  /// Ends the connection as if it had been lost. The next one leads the player to where they are
  /// for the server.
  void Reconnect() { _client.ForceReconnect(); }
  bool IsConnected() const { return _client.IsConnected(); }
  bool IsTrying() const { return _client.IsTrying(); }

  /// Sends a request, and waits for the next response of this type. None when the connection ends
  /// before. This does so itself, as `Reconnect`, after `limit`, and when the server refuses
  /// because the player isn't where their screen thinks.
  template <Socket::Message Response, Socket::Message Request>
  Engine::Task<std::optional<Response>> Ask(Request request, Engine::Seconds limit = AnswerTime);

  /// Signs the player in on this connection. None when the server refuses, or the connection ends
  /// before it has answered.
  Engine::Task<std::optional<Socket::Response::AuthenticateResponse>> LogIn(std::string token);
  bool IsLoggedIn() const { return _is_logged_in && IsConnected(); }

  /// Sends a request. Without a connection it is lost.
  template <Socket::Message Request>
  void SendRequest(const Request& request) {
    Qtr::Systems::Logging::QtrLogger::Info(Socket::Describe(request));
    Send(Socket::WriteMessage(request));
  }

  /// The listener hears every response of exactly this type, also one with an error. At position 0
  /// it hears them before all others.
  template <Socket::Message Response>
  Engine::Handle RegisterForResponse(std::function<void(const Response&)> listener,
                                     std::size_t position = Qtr::Network::ResponseQueue::Last) {
    return _responses->Listen(std::move(listener), position);
  }

  /// For the screen of a match, when it has begun to listen: it hears now what has happened since
  /// the server has last described the match.
  void CatchUp() { _responses->CatchUp(); }

  /// Holds all responses back, even from listeners that haven't heard the current one yet.
  void Pause();
  void Resume();

  Engine::Handle OnConnected(std::function<void()> listener) {
    return _connected.Add(std::move(listener));
  }
  /// The listener hears when a connection ends on which the player was signed in.
  Engine::Handle OnDisconnected(std::function<void(DisconnectReason)> listener) {
    return _disconnected.Add(std::move(listener));
  }
  /// The listener hears of each attempt to connect that has failed.
  Engine::Handle OnConnectionFailed(std::function<void()> listener) {
    return _connection_failed.Add(std::move(listener));
  }
  /// The listener is called within `ForceDisconnect`, whether there was a connection or not.
  Engine::Handle OnForceDisconnect(std::function<void()> listener) {
    return _given_up.Add(std::move(listener));
  }
  Engine::Handle OnSlowConnection(std::function<void()> listener) {
    return _slow.Add(std::move(listener));
  }
  Engine::Handle OnLoggedIn(std::function<void()> listener) {
    return _logged_in.Add(std::move(listener));
  }

 private:
  void TellConnected();
  void TellDisconnected(DisconnectReason reason);
  void Send(const std::string& message);
  void Receive(const std::string& message);
  void FollowMatch();
  /// Whether the server has refused a request because the player is elsewhere. If they have been
  /// led to another `place` since it was sent, that explains the refusal.
  bool IsElsewhere(int error, int place) const;
  void OnPingReceived();
  void CheckPing();

  Qtr::Network::GameTransportClient& _client;
  const std::shared_ptr<Qtr::Network::ResponseQueue> _responses =
      std::make_shared<Qtr::Network::ResponseQueue>();

  /// Completed for all who wait in `Connect`.
  Engine::TaskCompletionSource<bool> _connecting;
  bool _is_connected = false;
  bool _is_logged_in = false;
  /// The server has described a match that hasn't ended since.
  bool _is_match_known = false;
  /// Another number whenever the player's match begins or ends, or their table has gone.
  int _place = 0;
  /// When the last ping was sent.
  Engine::Seconds _ping_time{0};
  /// The last ping has no answer yet, and nobody was told that it is slow.
  bool _is_ping_watched = false;

  Engine::Listeners<> _connected;
  Engine::Listeners<DisconnectReason> _disconnected;
  Engine::Listeners<> _connection_failed;
  Engine::Listeners<> _given_up;
  Engine::Listeners<> _slow;
  Engine::Listeners<> _logged_in;
  Engine::Lifetime _listening;
  Engine::MakeCurrent<GameService> _current{*this};
};

template <Socket::Message Response, Socket::Message Request>
Engine::Task<std::optional<Response>> GameService::Ask(Request request, Engine::Seconds limit) {
  if (!IsConnected()) co_return std::nullopt;
  Engine::Lifetime waiting;
  const auto answer = [&] {
    const Engine::TaskCompletionSource<std::optional<Response>> source;
    waiting +=
        RegisterForResponse<Response>([this, source, place = _place](const Response& response) {
          if (IsElsewhere(response.Error, place)) return Reconnect();
          source.SetResult(response);
        });
    waiting += _client.OnDisconnected(
        [source](DisconnectReason) { source.SetResult(std::optional<Response>()); });
    waiting += Engine::FrameLoop::Current().On(
        Engine::FramePhase::Routines, [this, limit, asked = Engine::Clock::Current().Time()] {
          const Engine::Seconds waiting_since = std::max(asked, _client.LastPart());
          if (Engine::Clock::Current().Time() - waiting_since >= limit) Reconnect();
        });
    return source.Task();
  }();
  SendRequest(request);
  co_return co_await answer;
}

}  // namespace Glintara::Network
