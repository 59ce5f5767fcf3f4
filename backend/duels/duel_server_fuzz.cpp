// The game server, on any bytes: from a stranger, and as a message of somebody who is in a match.

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <string>
#include <string_view>

#include "backend/duels/duel_server.h"

using namespace Glintara::Servers;
using namespace Glintara::Network::Socket;
using Qtr::Network::MsgPackParser;

namespace {

class ListeningLine final : public Line {
 public:
  explicit ListeningLine(std::string& heard) : _heard(heard) {}
  void Write(std::string bytes) override { _heard += bytes; }
  void Close() override {}

 private:
  std::string& _heard;
};

class Server {
 public:
  Server() : _player(_world.players.AddGuest(0).Id) {}

  /// What the server answers to a client that hasn't signed in.
  std::string Hear(std::string_view bytes) {
    std::string heard;
    const int stranger = _server.Open(std::make_unique<ListeningLine>(heard));
    _server.Receive(stranger, bytes);
    _server.Lose(stranger);
    return heard;
  }

  /// Whether the server still answers a player's pings after this message.
  bool HearPlayer(std::string_view message) {
    std::string heard;
    const int player = _server.Open(std::make_unique<ListeningLine>(heard));
    Say(player, Request::AuthenticateRequest{.Token = _token});
    Say(player, Request::MatchMakeRequest());  // goes on with the last match, if there is one
    _server.Update();
    Say(player, Request::TurnStartRequest());
    _server.Receive(player, MsgPackParser::Frame(message));
    _server.Lose(player);
    return Hear(MsgPackParser::Frame(WriteMessage(Request::PingRequest()))).size() == 8;
  }

 private:
  template <Message Request>
  void Say(int connection, const Request& request) {
    _server.Receive(connection, MsgPackParser::Frame(WriteMessage(request)));
  }

  Engine::SteppedClock _clock;
  Engine::Random _random{1};
  World _world{_clock, _random, {}};
  DuelServer _server{_world, Engine::Seconds(0)};
  const int _player;
  const std::string _token = _world.tokens.Give(TokenKind::Game, _player, 0);
};

bool IsLetIn(const std::string& heard) {
  MsgPackParser answers;
  answers.Add(heard);
  while (const auto answer = answers.GetMessage()) {
    if (ReadCommand(*answer) == Response::AuthenticateResponse::Command &&
        ReadMessage<Response::AuthenticateResponse>(*answer).IsSuccessful()) {
      return true;
    }
  }
  return false;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static Server server;
  const std::string_view bytes(reinterpret_cast<const char*>(data), size);
  if (IsLetIn(server.Hear(bytes)) || !server.HearPlayer(bytes)) std::abort();
  return 0;
}
