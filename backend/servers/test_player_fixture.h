/*
 * Gives tests a bare client that talks to a Backend over its own Wire. Send frames a message and
 * puts it on the wire; on the way back, Next feeds the received bytes to a parser and takes out
 * one message at a time. Hear and HearAll both draw on Next, so what one has read is gone for the
 * other.
 */
#pragma once

#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <vector>

#include "backend/servers/backend.h"
#include "game/protocol/connection/msg_pack_parser.h"
#include "game/protocol/messages/message_text.h"
#include "game/protocol/messages/messages.h"

namespace Glintara::Servers {

/// A client that says what the test wants, and notes what it hears.
class TestPlayer {
 public:
  explicit TestPlayer(Backend& backend) : _wire(backend.Connect()) {}
  // Sends the login but doesn't read a reply, which is left for the next Hear or HearAll.
  TestPlayer(Backend& backend, int player) : TestPlayer(backend) {
    Send(Network::Socket::Request::AuthenticateRequest{.Token = backend.GameToken(player)});
  }

  template <Network::Socket::Message Request>
  void Send(const Request& request) {
    _wire->Send(Qtr::Network::MsgPackParser::Frame(Network::Socket::WriteMessage(request)));
  }

  /// The next message, which has to be of this kind.
  template <Network::Socket::Message Response>
  Response Hear() {
    const auto message = Next();
    if (!message) {
      ADD_FAILURE() << "Nothing has come";
      return {};
    }
    // A message of another kind fails the test but doesn't end it; it is still read as a Response.
    EXPECT_EQ(Network::Socket::ReadCommand(*message), Response::Command);
    return Network::Socket::ReadMessage<Response>(*message);
  }

  /// The names of all messages since the last time, with the error if there is one.
  std::vector<std::string> HearAll() {
    std::vector<std::string> names;
    while (const auto message = Next()) {
      Network::Socket::ReadMessage(Network::Socket::Responses(),
                                   Network::Socket::ReadCommand(*message), *message,
                                   [&](const auto& response) {
                                     std::string name = Qorvel::Core::ShortName(typeid(response));
                                     // "JoinTableResponse" becomes "JoinTable", and with error 3
                                     // "JoinTable 3". The type's name must end in "Response", as
                                     // the last eight letters are cut unseen.
                                     name.resize(name.size() - std::string_view("Response").size());
                                     if (response.Error != 0)
                                       name += " " + std::to_string(response.Error);
                                     names.push_back(name);
                                   });
    }
    return names;
  }

  bool IsConnected() const { return _wire->IsOpen(); }
  Wire& Bytes() { return *_wire; }

 private:
  std::optional<std::string> Next() {
    _received.Add(_wire->Take());
    return _received.GetMessage();
  }

  std::unique_ptr<Wire> _wire;
  // Kept between calls, because bytes taken from the wire may hold more than the one message that
  // Next returns.
  Qtr::Network::MsgPackParser _received;
};

}  // namespace Glintara::Servers
