/*
 * Turns what becomes of a stream's tasks into results, so that callers get trouble as a value with
 * a message instead of an exception. Each operation starts the stream's task and passes it to
 * `Callback` with a `convert` function that tells done, cancelled and failed apart. Closing the
 * stream in `Dispose` cancels what is under way, which is why cancelled means disposed here.
 * Reading is the exception: there it looks like the end of the stream.
 */
#include "core/web/tcp_transport.h"

#include <system_error>
#include <utility>

#include "core/tasks/q_task_extensions.h"

namespace Qorvel::Core::Net {

using Engine::Task;
using Tasks::QTaskExtensions::Callback;
using Util::Result;

namespace {

constexpr auto Disposed = "TcpTransport is disposed";

Util::Failure<std::string> Failed(std::string message, std::exception_ptr exception = nullptr) {
  return Util::Fail(std::move(message), {}, {}, std::move(exception));
}

std::exception_ptr NotConnected() {
  return std::make_exception_ptr(std::system_error(std::make_error_code(std::errc::not_connected)));
}

/// False when the attempt hasn't even begun, because the port is invalid or another attempt was
/// made before.
bool HasTried(const std::exception_ptr& exception) {
  // The content of an `exception_ptr` can be looked at only by throwing it again.
  try {
    std::rethrow_exception(exception);
  } catch (const std::system_error& error) {
    return error.code() != std::errc::invalid_argument &&
           error.code() != std::errc::already_connected;
  } catch (...) {
    return true;
  }
}

}  // namespace

Task<Result<>> TcpTransport::Connect(std::string host, int port) {
  // Captures copies, since the attempt may end after this method has returned.
  const auto convert = [host, port](const Task<>& connecting) -> Result<> {
    if (connecting.IsDone()) return Result<>::Success();
    if (connecting.IsCancelled()) return Failed(Disposed);
    const auto* const text = HasTried(connecting.Error())
                                 ? "Error connecting to {0}:{1}"
                                 : "Exception occurred attempting to connect to {0}:{1}";
    return Failed(Format(text, host, port), connecting.Error());
  };
  return Callback(_stream.Connect(host, port), convert);
}

Task<TransportReadResult> TcpTransport::Read(std::size_t size) {
  using Done = Task<TransportReadResult>;
  // Asked before `Connected`, or a disposed transport would complain of a missing connection
  // instead.
  if (IsDisposed()) return Done::Done(Failed(Disposed));
  if (!Connected())
    return Done::Done(Failed("Exception occured attempting to read.", NotConnected()));
  const auto convert = [size](const Task<std::string>& reading) -> TransportReadResult {
    if (reading.IsDone()) return reading.Result();
    // A read under way during disposal succeeds with an empty text, so its caller stops as it
    // would at the end of the stream.
    if (reading.IsCancelled()) return std::string();
    return Failed(Format("Error reading {0} bytes from the input stream.", size), reading.Error());
  };
  return Callback(_stream.Read(size), convert);
}

Task<Result<>> TcpTransport::Write(std::string bytes) {
  // A disposed transport is let through to the closed stream, whose cancelled task becomes the
  // message about disposal below.
  if (!IsDisposed() && !Connected()) {
    return Task<Result<>>::Done(Failed("Exception occured attempting to write.", NotConnected()));
  }
  const auto convert = [](const Task<>& writing) -> Result<> {
    if (writing.IsDone()) return Result<>::Success();
    if (writing.IsCancelled()) return Failed(Disposed);
    return Failed("Error writing bytes to the input stream.", writing.Error());
  };
  return Callback(_stream.Write(std::move(bytes)), convert);
}

void TcpTransport::Dispose() {
  // Set before closing, so that whoever is woken by the cancelled tasks already finds the
  // transport disposed.
  _is_disposed = true;
  _stream.Close();
}

std::unique_ptr<TransportBase> TcpTransportFactory::CreateTransport() {
  return std::make_unique<TcpTransport>(_network);
}

}  // namespace Qorvel::Core::Net
