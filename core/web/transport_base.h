#pragma once

#include <cstddef>
#include <memory>
#include <string>

#include "core/results/result.h"
#include "engine/runtime/task.h"

namespace Qorvel::Core::Net {

/// What has been read, nothing when the other side has closed; or what went wrong.
using TransportReadResult = Util::Result<std::string, std::string>;

/// A pipe of bytes to a server. Its tasks end on threads of the network, always with a result.
class TransportBase {
 public:
  virtual ~TransportBase() = default;

  virtual Engine::Task<Util::Result<>> Connect(std::string host, int port) = 0;
  virtual Engine::Task<TransportReadResult> Read(std::size_t size) = 0;
  /// Sends everything, after what was written before.
  virtual Engine::Task<Util::Result<>> Write(std::string bytes) = 0;

  virtual bool Connected() const = 0;

  /// Closes the connection. A read that is going on ends with nothing, all else with an error.
  virtual void Dispose() = 0;
  virtual bool IsDisposed() const = 0;
};

class TransportFactoryBase {
 public:
  virtual ~TransportFactoryBase() = default;

  virtual std::unique_ptr<TransportBase> CreateTransport() = 0;
};

}  // namespace Qorvel::Core::Net
