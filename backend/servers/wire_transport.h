#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <system_error>
#include <utility>

#include "backend/servers/backend.h"
#include "core/web/transport_base.h"

namespace Glintara::Servers {

/// The real client's way to the game server in stepped time: no socket, and any address.
class WireTransport final : public Qorvel::Core::Net::TransportBase {
 public:
  using Result = Qorvel::Core::Util::Result<>;
  using ReadResult = Qorvel::Core::Net::TransportReadResult;

  explicit WireTransport(Backend& backend) : _backend(backend) {}
  ~WireTransport() override { Dispose(); }

  Engine::Task<Result> Connect(std::string, int) override {
    _wire = _backend.Connect();
    _wire->OnNews([this] { EndRead(); });
    if (_wire->IsOpen()) return Engine::Task<Result>::Done(Result::Success());
    const std::system_error refused(std::make_error_code(std::errc::connection_refused));
    return Engine::Task<Result>::Done(
        Qorvel::Core::Util::Fail("Refused", {}, {}, std::make_exception_ptr(refused)));
  }

  Engine::Task<ReadResult> Read(std::size_t) override {
    const std::scoped_lock one_at_a_time(_backend.Shared().mutex);
    const auto reading = _reading.emplace().Task();
    EndRead();
    return reading;
  }

  Engine::Task<Result> Write(std::string bytes) override {
    if (_wire) _wire->Send(bytes);
    return Engine::Task<Result>::Done(Result::Success());
  }

  bool Connected() const override { return _wire && _wire->IsOpen(); }
  void Dispose() final {
    const std::scoped_lock one_at_a_time(_backend.Shared().mutex);
    _wire.reset();
    EndRead();
  }
  bool IsDisposed() const override { return !_wire; }

 private:
  /// Ends the read once bytes have come, or the connection has ended. That may happen on a thread
  /// of the servers, when other clients reach them through sockets.
  void EndRead() {
    if (!_reading) return;
    std::string bytes = _wire ? _wire->Take() : std::string();
    if (bytes.empty() && Connected()) return;
    std::exchange(_reading, {})->SetResult(std::move(bytes));
  }

  Backend& _backend;
  std::unique_ptr<Wire> _wire;
  std::optional<Engine::TaskCompletionSource<ReadResult>> _reading;
};

class WireTransports final : public Qorvel::Core::Net::TransportFactoryBase {
 public:
  explicit WireTransports(Backend& backend) : _backend(backend) {}

  std::unique_ptr<Qorvel::Core::Net::TransportBase> CreateTransport() override {
    return std::make_unique<WireTransport>(_backend);
  }

 private:
  Backend& _backend;
};

}  // namespace Glintara::Servers
