/*
 * Carries bytes over a single TCP connection per transport, while the transports of one factory
 * share its network thread. The thread is held by reference, and the factory owns it.
 */
#pragma once

#include <atomic>

#include "core/web/transport_base.h"
#include "engine/network/tcp_stream.h"

namespace Qorvel::Core::Net {

class TcpTransport final : public TransportBase {
 public:
  explicit TcpTransport(Engine::NetworkThread& network) : _stream(network) {}

  Engine::Task<Util::Result<>> Connect(std::string host, int port) override;
  Engine::Task<TransportReadResult> Read(std::size_t size) override;
  Engine::Task<Util::Result<>> Write(std::string bytes) override;
  bool Connected() const override { return _stream.IsConnected(); }
  void Dispose() override;
  bool IsDisposed() const override { return _is_disposed; }

 private:
  Engine::TcpStream _stream;
  // Atomic, so that one thread may ask while another disposes.
  std::atomic<bool> _is_disposed = false;
};

/// Makes TCP transports, and has to outlive them.
class TcpTransportFactory final : public TransportFactoryBase {
 public:
  std::unique_ptr<TransportBase> CreateTransport() override;

 private:
  Engine::NetworkThread _network;
};

}  // namespace Qorvel::Core::Net
