#include "game/protocol/connection/server_connection.h"

#include <utility>

namespace Qtr::Network {

ServerConnection::ServerConnection(std::unique_ptr<Transport> transport, const GameServer& server)
    : _transport(std::move(transport)) {
  Receive(*_transport, server, _news);
}

Engine::Task<> ServerConnection::Receive(Transport& transport, GameServer server,
                                         std::shared_ptr<News> news) {
  constexpr std::size_t BufferSize = 65536;
  const auto connecting = co_await transport.Connect(server.Host, server.Port);
  news->is_connected = connecting.IsSuccessful();
  news->has_ended |= !news->is_connected;
  news->error = connecting.ErrorInfo();
  while (!news->has_ended) {
    // Every end is noticed here: when writing fails, so does reading.
    const auto reading = co_await transport.Read(BufferSize);
    const std::string bytes = reading.SuccessOrDefault();
    news->messages.Add(bytes);
    news->last_sign = Engine::Clock::Current().UnscaledTime();
    news->has_ended |= bytes.empty();
    news->error = reading.ErrorInfo();
  }
}

}  // namespace Qtr::Network
