/*
 * Takes bytes from numbered connections, cuts them into requests, and answers each one or passes
 * it to the lobby. `Receive` feeds a connection and hands its messages to `Answer`, which picks
 * the fitting `Do` and sends an error if that refuses. Signing in ties a connection to a player,
 * after which the lobby finds the client by player. Closed connections stay in the map until
 * `Receive`, `Update` or `Lose` removes them, so code that closes one needn't care about
 * iterators.
 */
#include "backend/duels/duel_server.h"

#include <cstdlib>
#include <exception>
#include <span>
#include <utility>

#include "backend/duels/account_messages.h"
#include "engine/runtime/console.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/tiles/level_builder.h"

namespace Glintara::Servers {

using namespace Network::Socket;
using namespace Network::Socket::Request;
using namespace Network::Socket::Response;

namespace {

void SendError(Connection& client, int command, int error) {
  MessageWriter writer;
  writer.WriteArrayStart(2);
  writer.WriteInteger(command);
  writer.WriteInteger(error);
  // Reads the pair back as the response that belongs to the command, so the error goes out with
  // the right type: command 12 with error 5 becomes the array [12, 5].
  ReadMessage(Responses(), command, writer.TakeBytes(),
              [&](const auto& response) { client.Send(response); });
}

std::string JoinFrom(const std::vector<std::string>& words, std::size_t first,
                     const char* separator) {
  std::string text;
  for (std::size_t i = first; i < words.size(); ++i) {
    if (i > first) text += separator;
    text += words[i];
  }
  return text;
}

std::string FromHex(const std::string& digits) {
  std::string bytes;
  // Takes two digits at a time and ignores a single one at the end: "0aff1" gives the bytes 0x0A
  // and 0xFF.
  for (std::size_t i = 0; i + 1 < digits.size(); i += 2) {
    bytes += static_cast<char>(std::strtol(digits.substr(i, 2).c_str(), nullptr, 16));
  }
  return bytes;
}

}  // namespace

DuelServer::DuelServer(World& world, Engine::Seconds bot_after)
    : _world(world),
      _lobby(world, bot_after),
      _changes(world.players.OnChange([this](int player) { TellOfChange(player); })) {}

int DuelServer::Open(std::unique_ptr<Line> line) {
  if (_refuses) {
    line->Close();
    return 0;
  }
  // Numbers start at 1, so the 0 for a refused line never belongs to a connection.
  _connections[++_last_connection] =
      std::make_unique<Connection>(std::move(line), _world.clock, _traffic);
  return _last_connection;
}

void DuelServer::Receive(int connection, std::string_view bytes) {
  const auto found = _connections.find(connection);
  if (found == _connections.end()) return;
  Connection& client = *found->second;
  client.Receive(bytes);
  // Bytes may hold several messages or only part of one. Any answer may close the client, so this
  // is asked again before each message.
  while (!client.IsClosed()) {
    const auto message = client.TakeMessage();
    if (!message) break;
    Answer(client, *message);
  }
  if (client.IsUnreadable()) client.Close(EndReason::Unreadable);
  // Has to be last, since it destroys the client that the lines above use.
  if (client.IsClosed()) Remove(found);
}

void DuelServer::Lose(int connection) {
  const auto found = _connections.find(connection);
  if (found != _connections.end()) Remove(found);
}

void DuelServer::Update() {
  for (auto connection = _connections.begin(); connection != _connections.end();) {
    Connection& client = *connection->second;
    client.Update();
    if (client.IsSilent()) client.Close(EndReason::Silence);
    // Removing makes the iterator invalid, so the loop goes on with the one that `Remove` returns.
    connection = client.IsClosed() ? Remove(connection) : std::next(connection);
  }
  _lobby.Update();
}

void DuelServer::Stop() {
  _refuses = true;
  // Only closes them, as removing would disturb this loop. The next `Update` clears the map.
  for (const auto& [number, client] : _connections) client->Close(EndReason::ServerStops);
}

bool DuelServer::Steer(const std::vector<std::string>& words) {
  // The list must have at least one word. Commands without a player come first, since the rest
  // need a number other than 0 as their second word.
  const std::string& what = words[0];
  if (what == "refuse" || what == "accept") {
    _refuses = what == "refuse";
    return true;
  }
  if (what == "stop") {
    ServerMaintenanceResponse notice;
    notice.Message = JoinFrom(words, 1, " ");
    for (const auto& [number, client] : _connections) client->Send(notice);
    Stop();
    return true;
  }
  if (what == "league") return _lobby.SteerLeagues({words.begin() + 1, words.end()});
  const int player = words.size() < 2 ? 0 : std::atoi(words[1].c_str());
  if (player == 0) return false;
  if (what == "bot") return _lobby.SeatWithBot(player);
  if (what == "board") {
    std::vector<int> tiles;
    // The tiles follow the player's number: "board 5 1 2 3" gives player 5 the tiles 1, 2 and 3.
    for (const std::string& word : std::span(words).subspan(2)) {
      tiles.push_back(std::atoi(word.c_str()));
    }
    auto board = Core::Match3::LevelBuilder::Build(tiles, Core::Match3::AllColorsAlike);
    if (board) _lobby.PutBoard(player, *std::move(board));
    return board.has_value();
  }
  Connection* client = _lobby.Find(player);
  // Only "cut" with nothing but a player closes at once. With more words it goes on to the
  // player's `Trouble` below.
  if (what == "cut" && words.size() == 2) {
    if (client) client->Close();
    return client;
  }
  if (what == "send") {
    if (client) client->SendBytes(FromHex(JoinFrom(words, 2, "")));
    return client;
  }
  // Troubles are kept by player and not by connection, so they can be set before signing in and
  // outlast a reconnect.
  return _troubles[player].Steer(words);
}

void DuelServer::Answer(Connection& client, const std::string& message) {
  int command = 0;
  try {
    command = ReadCommand(message);
  } catch (const MessageError&) {
    return client.Close(EndReason::Unreadable);
  }
  // Before signing in, a client may only ping or authenticate.
  const bool may_ask = client.Player() != 0 || command == PingRequest::Command ||
                       command == AuthenticateRequest::Command;
  if (!may_ask) return SendError(client, command, ErrorCodes::AuthenticationRequired);
  try {
    const bool is_known = ReadMessage(Requests(), command, message, [&](const auto& request) {
      if (!_traffic.IsEmpty()) _traffic.Call("> " + Describe(request));
      // A prepared error takes the place of the request, which is then not carried out at all.
      if (const auto error = client.TakeError(command)) return SendError(client, command, *error);
      const Outcome outcome = Do(client, request);
      if (outcome.IsSuccessful()) return;
      if (!_traffic.IsEmpty()) _traffic.Call("! " + outcome.ErrorInfo()->ToString());
      SendError(client, command, outcome.ErrorValue());
    });
    if (!is_known) Engine::Console::Warning("Unknown request " + std::to_string(command));
  } catch (const std::exception&) {
    Engine::Console::Exception(std::current_exception());
    // An exception costs the client this one request, and the connection stays open.
    SendError(client, command, ErrorCodes::Unknown);
  }
}

void DuelServer::TellOfChange(int player) {
  if (Connection* client = _lobby.Find(player)) {
    client->Send(DescribeChange(_world, player));
  }
}

// Serves the requests without an overload of their own, as C++ prefers a matching plain function
// to a template.
template <class Request>
Outcome DuelServer::Do(Connection& client, const Request& request) {
  return _lobby.Do(client, request);
}

Outcome DuelServer::Do(Connection&, const CheatRequest&) {
  return Outcome::Success();
}

Outcome DuelServer::Do(Connection& client, const PingRequest&) {
  client.Send(PingResponse());
  return Outcome::Success();
}

Outcome DuelServer::Do(Connection& client, const AuthenticateRequest& request) {
  const auto player =
      _world.tokens.OwnerOf(TokenKind::Game, request.Token.value_or(""), _world.Now());
  if (!player) return Refuse(ErrorCodes::UserNotFound);
  Trouble& trouble = _troubles[*player];
  // `Answer` has asked the connection already, but before the first sign-in that one doesn't know
  // the player's troubles yet.
  if (const auto error = trouble.TakeError(request.Command)) return Refuse(*error);
  // A connection that changes to another player first takes the former one out of the lobby.
  if (client.Player() != 0 && client.Player() != *player) _lobby.Leave(client.Player());
  Connection* older = _lobby.Find(*player);
  Table* match = _lobby.FindMatch(*player);
  // Only a match goes on with the new connection. The new client doesn't know of a search or a
  // table that the older one had.
  if (older && older != &client && !match) _lobby.Leave(*player);
  client.SignIn(*player, trouble);

  AuthenticateResponse account = DescribeAccount(_world, *player);
  if (match) account.GameState = match->Describe();
  // Sent before the client enters the lobby, so that it knows its account before news of leagues,
  // offers or the match arrives.
  client.Send(account);
  _lobby.Enter(*player, client);
  _lobby.InformOfLeagues(client);
  _lobby.RepeatOffer(client);
  if (match) match->Resume(*match->PositionOf(*player));
  // The older connection is closed but stays in the map. When it is removed, the lobby already
  // knows the newer one, so the player isn't taken out.
  if (older && older != &client) older->Close(EndReason::NewerConnection);
  return Outcome::Success();
}

DuelServer::Connections::iterator DuelServer::Remove(Connections::iterator connection) {
  // Keeps the client alive after its entry is erased, because the lobby is still asked about it
  // below.
  const std::unique_ptr<Connection> client = std::move(connection->second);
  const auto next = _connections.erase(connection);
  // The player may have signed in again on another connection.
  if (_lobby.Find(client->Player()) == client.get()) _lobby.Leave(client->Player());
  client->Close();
  return next;
}

}  // namespace Glintara::Servers
