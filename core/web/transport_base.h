#pragma once

#include <cstddef>
#include <memory>
#include <string>

#include "core/results/result.h"
#include "engine/runtime/task.h"

namespace Qorvel::Core::Net {

/// The bytes that were read, empty when the other side has closed the connection; or the error.
using TransportReadResult = Util::Result<std::string, std::string>;

/// A connection to a server that carries bytes. Its tasks end on threads of the network. They never
/// throw: errors are in their results.
class TransportBase {
 public:
  virtual ~TransportBase() = default;

  virtual Engine::Task<Util::Result<>> Connect(std::string host, int port) = 0;
  virtual Engine::Task<TransportReadResult> Read(std::size_t size) = 0;
  /// Sends everything, after what was written before.
  virtual Engine::Task<Util::Result<>> Write(std::string bytes) = 0;

  virtual bool Connected() const = 0;

  /// Closes the connection. A running read ends with no bytes, everything else with an error.
  virtual void Dispose() = 0;
  virtual bool IsDisposed() const = 0;
};

class TransportFactoryBase {
 public:
  virtual ~TransportFactoryBase() = default;

  virtual std::unique_ptr<TransportBase> CreateTransport() = 0;
};

}  // namespace Qorvel::Core::Net
