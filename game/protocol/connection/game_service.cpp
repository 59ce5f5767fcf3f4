/*
 * Turns what the transport client reports into responses and connection events for the game.
 * Messages are parsed in `Receive`, pushed to the response queue and heard by listeners, and the
 * service itself listens there to follow the player's match. Connecting and signing in are
 * separate steps: `LogIn` gives none at once unless `Connect` has led to a connection. `_place`
 * changes with the player's match or table, so that a refusal can be compared with where the
 * player was when the request was sent.
 */
#include "game/protocol/connection/game_service.h"

#include <algorithm>
#include <concepts>

#include "game/protocol/messages/messages.h"

namespace Glintara::Network {

using Engine::Task;
using Qorvel::Core::Format;
using Qtr::Systems::Logging::QtrLogger;
using Socket::Request::AuthenticateRequest;
using Socket::Response::AuthenticateResponse;
using Socket::Response::GameEndResponse;
using Socket::Response::GetGameStateResponse;
using Socket::Response::JoinChallengeResponse;
using Socket::Response::LeaveTableResponse;
using Socket::Response::PingResponse;
using Socket::Response::StartGameResponse;
using Socket::Response::TurnEndResponse;
using Socket::Response::TurnStartResponse;

namespace {

Engine::Seconds Now() {
  return Engine::Clock::Current().Time();
}

/// The first bytes as text for a log, like "92 D2 00".
std::string BytesToString(std::string_view bytes) {
  constexpr std::string_view Digits = "0123456789ABCDEF";
  std::string text;
  // Unsigned, because a negative char would index before the digits: 0xD2 is 210, so 210 / 16 = 13
  // gives 'D' and 210 % 16 = 2 gives '2'. Whatever follows the first 100 bytes is left out.
  for (const unsigned char byte : bytes.substr(0, 100)) {
    if (!text.empty()) text += ' ';
    text += Digits[byte / 16];
    text += Digits[byte % 16];
  }
  return text;
}

}  // namespace

GameService::GameService(Qtr::Network::GameTransportClient& client) : _client(client) {
  _listening += client.OnConnected([this] { TellConnected(); });
  _listening +=
      client.OnDisconnected([this](DisconnectReason reason) { TellDisconnected(reason); });
  _listening += client.OnMessageReceived([this](const std::string& message) { Receive(message); });
  _listening += client.OnPingSent([this] {
    // Has to come before `_ping_time` is overwritten, which would hide how late the previous
    // answer is.
    CheckPing();  // the last ping may have become too slow just now
    _ping_time = Now();
    _is_ping_watched = true;
  });
  _listening += RegisterForResponse<PingResponse>([this](const auto&) { OnPingReceived(); });
  FollowMatch();
  _listening +=
      Engine::FrameLoop::Current().On(Engine::FramePhase::Routines, [this] { CheckPing(); });
}

Task<bool> GameService::Connect() {
  if (IsConnected()) return Task<bool>::Done(true);
  QtrLogger::Info("[SocketServiceBase]::Connect Connecting to Socket...");
  if (!_client.Connect()) return Task<bool>::Done(false);
  // Stays pending through failed attempts, because the client goes on trying by itself.
  return _connecting.Task();
}

void GameService::Disconnect() {
  if (IsConnected()) _client.Disconnect();
}

void GameService::Logout() {
  // Cleared first: `TellDisconnected` runs within `Disconnect`, and must find nobody signed in to
  // stay silent.
  _is_logged_in = false;
  Disconnect();
}

void GameService::ForceDisconnect() {
  _client.ForceDisconnect();
  _given_up.Call();
  // The client reports this end as `Manual`, for which `TellDisconnected` completes nothing, so
  // those who wait are told here. The new source is in place before the result is set, so a
  // `Connect` called in reply waits for its own attempt.
  std::exchange(_connecting, {}).SetResult(false);
}

Task<std::optional<AuthenticateResponse>> GameService::LogIn(std::string token) {
  // Also ends a pause, which would otherwise hold back the answer to this login.
  _responses->Clear();
  auto answer = co_await Ask<AuthenticateResponse>(AuthenticateRequest{.Token = std::move(token)});
  if (!answer || !answer->IsSuccessful()) {
    QtrLogger::Warn(
        Format("[GameService]::LogIn {0}", answer ? Format("The server refused: {0}", answer->Error)
                                                  : "The connection has ended."));
    co_return std::nullopt;
  }
  // Set before the call, so that the listeners already find `IsLoggedIn` true.
  _is_logged_in = true;
  _logged_in.Call();
  co_return answer;
}

void GameService::Pause() {
  QtrLogger::Info("[GameService]::Pause");
  _responses->Pause();
}

void GameService::Resume() {
  QtrLogger::Info("[GameService]::Resume");
  _responses->Resume();
}

void GameService::TellConnected() {
  QtrLogger::Info("[GameService]::OnServiceConnected Socket connection established");
  _is_connected = true;
  std::exchange(_connecting, {}).SetResult(true);
  _connected.Call();
}

// Both flags are cleared before a listener runs. A player who was signed in has lost the
// connection; an attempt that never connected has failed, unless it was ended by hand; a
// connection that ends before the login causes neither event.
void GameService::TellDisconnected(DisconnectReason reason) {
  const bool was_connected = std::exchange(_is_connected, false);
  const bool was_logged_in = std::exchange(_is_logged_in, false);
  _is_ping_watched = false;
  // Responses held back by a pause belong to the old connection, and must not reach listeners on
  // the next one.
  _responses->ClearUnheard();
  if (was_logged_in) {
    _disconnected.Call(reason);
  } else if (!was_connected && reason != DisconnectReason::Manual) {
    _connection_failed.Call();
  }
  // Last, because a login may end with it, and nobody else cares for its connection.
  if (reason == DisconnectReason::MaxReconnectionAttempts) {
    std::exchange(_connecting, {}).SetResult(false);
  }
}

void GameService::Send(const std::string& message) {
  if (_client.Send(message).IsSuccessful()) return;
  QtrLogger::Error("[SocketServiceBase]::Send Cannot send request:");
}

void GameService::Receive(const std::string& message) {
  constexpr auto Problem = "[MessageFormatter]::FormatResponse ";
  const auto take = [this]<class Response>(Response response) {
    // Reached only with a parsed response, so a message that can't be read doesn't count as a sign
    // of life.
    _client.NoteSign();
    if constexpr (!std::same_as<Response, PingResponse>) {
      QtrLogger::Info("[GameServiceBase]::OnResponseReceived " + Socket::Describe(response));
    }
    // The second argument marks what the queue keeps for `CatchUp`.
    _responses->Push(std::move(response),
                     std::derived_from<Response, Socket::Response::MatchEvent>);
  };
  try {
    const int command = Socket::ReadCommand(message);
    if (Socket::ReadMessage(Socket::Responses(), command, message, take)) return;
    QtrLogger::Error(
        Format("{0}Could not find response formatter: {1}", Problem, BytesToString(message)));
  } catch (const Socket::MessageError& error) {
    QtrLogger::Error(Format("{0}Could not parse response: {1}\n{2}", Problem,
                            BytesToString(message), error.what()));
  }
}

void GameService::FollowMatch() {
  // A login counts as a new place even when it describes no match, because the player may have
  // been in one before.
  const auto begin = [this](bool is_match_known) {
    _responses->ForgetKept();
    _is_match_known = is_match_known;
    ++_place;
  };
  _listening += RegisterForResponse<AuthenticateResponse>(
      [begin](const auto& login) { begin(login.GameState.has_value()); });
  _listening += RegisterForResponse<GetGameStateResponse>([begin](const auto& state) {
    if (state.GameState) begin(true);
  });
  _listening += RegisterForResponse<StartGameResponse>([begin](const auto&) { begin(true); });
  // What was kept isn't forgotten here, so a screen that opens late can still catch up on a match
  // that has just ended.
  _listening += RegisterForResponse<GameEndResponse>([this](const auto&) {
    _is_match_known = false;
    ++_place;
  });
  _listening += RegisterForResponse<JoinChallengeResponse>(
      [this](const auto& table) { _place += table.IsSuccessful(); });
  _listening += RegisterForResponse<LeaveTableResponse>(
      [this](const auto& end) { _place += end.IsSuccessful(); });
  // Who hears of the turns of another match has missed how it began.
  const auto check = [this](const auto&) {
    if (!_is_match_known) Reconnect();
  };
  _listening += RegisterForResponse<TurnStartResponse>(check);
  _listening += RegisterForResponse<TurnEndResponse>(check);
}

// For example, a request is sent at place 4, then a match begins and makes it 5. A refusal with
// `AlreadyInTable` now gives false, and goes to whoever asked instead of ending the connection.
bool GameService::IsElsewhere(int error, int place) const {
  using Socket::ErrorCodes;
  const auto reasons = {ErrorCodes::NotInGame, ErrorCodes::NotInTable, ErrorCodes::AlreadyInGame,
                        ErrorCodes::AlreadyInTable};
  return place == _place && std::ranges::find(reasons, error) != reasons.end();
}

void GameService::OnPingReceived() {
  _is_ping_watched = false;
  // Measured even if `CheckPing` has already reported this ping, so an answer after 6 seconds
  // causes a second event.
  const Engine::Seconds time = Now() - _ping_time;
  if (time < SlowConnectionThreshold) return;
  QtrLogger::Info(Format("[GameService]::OnPingReceived - exceeded slow connection threshold: {0}",
                         time.count()));
  _slow.Call();
}

// Runs each frame, and stops watching when it reports, so an unanswered ping is reported once from
// here.
void GameService::CheckPing() {
  if (!_is_ping_watched || Now() - _ping_time < SlowConnectionThreshold) return;
  _is_ping_watched = false;
  QtrLogger::Info("[GameService]::OnPingTimeOut");
  _slow.Call();
}

}  // namespace Glintara::Network
