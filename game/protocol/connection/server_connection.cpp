/*
 * Runs one connection with coroutines over a transport: one connects and then reads until the end,
 * and each sent message gets another that writes it. They share a `News` record with the object
 * through a shared pointer, so a coroutine that resumes after the object is gone still has a valid
 * record and sees `has_ended`, which the destructor sets. Received bytes go into the parser inside
 * `News`, and the caller takes them out again as whole messages.
 */
#include "game/protocol/connection/server_connection.h"

#include <utility>

#include "engine/runtime/console.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Network {

using Qorvel::Core::Format;
using Systems::Logging::QtrLogger;

namespace {

/// The text of an error, without the calls that it has come through: a server out of reach is no
/// fault of the program.
std::string Reason(const Qorvel::Core::Util::ErrorInfo<>& error) {
  if (!error.Exception()) return error.Message();
  return error.Message() + ": " + Engine::ExceptionText(error.Exception());
}

// With an error the read itself failed; a null one means that the read brought no bytes and no
// error.
void TellEnd(const Qorvel::Core::Util::SharedError<>& error) {
  constexpr auto Begin = "[TcpSocketHandler]::ReceiveCallback ";
  if (error) {
    QtrLogger::Error(Format("{0}Failed to receive data {1}", Begin, Reason(*error)));
  } else {
    QtrLogger::Error(Format("{0}bytes received < 1. Disconnecting", Begin));
  }
}

}  // namespace

ServerConnection::ServerConnection(std::unique_ptr<Transport> transport, const GameServer& server)
    : _transport(std::move(transport)) {
  QtrLogger::Info(Format("[TcpSocketHandler]::Connect {0}:{1}", server.Host, server.Port));
  Receive(*_transport, server, _news);
}

// The framed bytes go into the coroutine by value, so `message` needs to live only as long as this
// call.
void ServerConnection::Send(std::string_view message) {
  Write(*_transport, MsgPackParser::Frame(message), _news);
}

Engine::Task<> ServerConnection::Write(Transport& transport, std::string bytes,
                                       std::shared_ptr<const News> news) {
  const auto writing = co_await transport.Write(std::move(bytes));
  // A failed write is only logged, and only while the connection still counts as open. Ending it
  // is left to `Receive`.
  if (writing.IsSuccessful() || news->has_ended) co_return;
  QtrLogger::Error("[TcpSocketHandler]::OnSendResult Write Failed. Disconnecting: " +
                   Reason(*writing.ErrorInfo()));
}

std::optional<std::string> ServerConnection::TakeMessage() {
  auto message = _news->messages.GetMessage();
  // A broken length ends the connection here, not in `Receive`. The exchange lets the error be
  // logged once: the first call finds false and sets true, later calls find true. A message taken
  // just before is still returned.
  if (_news->messages.IsBroken() && !std::exchange(_news->has_ended, true)) {
    QtrLogger::Error("[MsgPackParser]::ParseMessage Error: A message has a wrong length");
  }
  return message;
}

std::optional<Engine::Seconds> ServerConnection::LastPart() const {
  if (!_news->messages.HasPart()) return {};
  return _news->last_bytes;
}

// `server` is a copy, because the caller's reference may be gone once the coroutine has waited.
Engine::Task<> ServerConnection::Receive(Transport& transport, GameServer server,
                                         std::shared_ptr<News> news) {
  constexpr std::size_t BufferSize = 65536;
  const auto connecting = co_await transport.Connect(server.Host, server.Port);
  if (news->has_ended) co_return;  // the connection was closed meanwhile
  news->is_connected = connecting.IsSuccessful();
  // A failed attempt is an end too, so the loop below isn't entered.
  news->has_ended = !news->is_connected;
  news->error = connecting.ErrorInfo();
  if (news->error) {
    QtrLogger::Info("[TcpSocketHandler]::Connect Failed to connect " + Reason(*news->error));
  }
  while (!news->has_ended) {
    // Reading notices every end of the connection: when writing fails, so does reading.
    const auto reading = co_await transport.Read(BufferSize);
    // The destructor or a broken message may have ended the connection during the wait. These
    // bytes are then dropped, and `news` stays as it was.
    if (news->has_ended) co_return;
    const std::string bytes = reading.SuccessOrDefault();
    news->messages.Add(bytes);
    news->last_bytes = Engine::Clock::Current().Time();
    news->has_ended = bytes.empty();
    news->error = reading.ErrorInfo();
    if (bytes.empty()) TellEnd(news->error);
  }
}

}  // namespace Qtr::Network
