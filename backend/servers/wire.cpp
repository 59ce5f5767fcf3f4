/*
 * Joins a client to the duel server inside one process. Opening, sending, taking and hanging up
 * hold the world's mutex, and the listener runs under it too; as the listener may `Take`, the
 * mutex must let its own thread in again.
 */
#include "backend/servers/wire.h"

#include <utility>

namespace Glintara::Servers {

class Wire::ServerLine final : public Line {
 public:
  explicit ServerLine(std::shared_ptr<End> end) : _end(std::move(end)) {}

  void Write(std::string bytes) override {
    _end->received += bytes;
    TellNews();
  }
  void Close() override {
    _end->is_open = false;
    TellNews();
  }

 private:
  void TellNews() const {
    if (_end->listener) _end->listener();
  }

  const std::shared_ptr<End> _end;
};

Wire::Wire(World& world, DuelServer& server) : _world(world), _server(server) {
  const std::scoped_lock one_at_a_time(_world.mutex);
  _connection = _server.Open(std::make_unique<ServerLine>(_end));
}

Wire::~Wire() {
  const std::scoped_lock one_at_a_time(_world.mutex);
  // Goes first, since `Lose` may still close the line, and that would call into an owner that is
  // being destroyed.
  _end->listener = {};
  _server.Lose(_connection);
}

void Wire::Send(std::string_view bytes) {
  const std::scoped_lock one_at_a_time(_world.mutex);
  _server.Receive(_connection, bytes);
}

std::string Wire::Take() {
  const std::scoped_lock one_at_a_time(_world.mutex);
  return std::exchange(_end->received, {});
}

}  // namespace Glintara::Servers
