/*
 * Writes messages to the error stream and passes them on to listeners. The calls of `Console`
 * build a message, with a stack trace from errors upwards, and hand it to `Report`, which writes
 * first and then calls the listeners.
 */
#include "engine/runtime/console.h"

#include <atomic>
#include <cstdio>

#include "engine/runtime/quiet_console.h"
#include "engine/runtime/shared_listeners.h"
#include "engine/runtime/stack_trace.h"

namespace Engine {

namespace {

/// Never destroyed: the last objects of the program may still have something to say.
SharedListeners<const ConsoleMessage&>& AllListeners() {
  // Built on first use, so even the constructor of another global object can report something.
  static auto& listeners = *new SharedListeners<const ConsoleMessage&>;
  return listeners;
}

std::atomic<bool> is_quiet = false;

const char* Label(MessageKind kind) {
  switch (kind) {
    case MessageKind::Log:
      return "";
    case MessageKind::Warning:
      return "Warning: ";
    case MessageKind::Error:
      return "Error: ";
    case MessageKind::Assertion:
      return "Assertion failed: ";
    case MessageKind::Exception:
      return "Exception: ";
  }
  // Reached only by a value outside the enumeration.
  return "";
}

void Write(const ConsoleMessage& message) {
  // Relies on the order of `MessageKind`: what comes before `Error` is left out. Listeners still
  // get it, since `Report` calls them regardless.
  if (is_quiet && message.kind < MessageKind::Error) return;
  const std::string line = Label(message.kind) + message.text + '\n';
  std::fwrite(line.data(), 1, line.size(), stderr);  // in one piece, whatever other threads say
}

}  // namespace

void Console::Log(std::string text) {
  Report({MessageKind::Log, std::move(text), {}});
}

void Console::Warning(std::string text) {
  Report({MessageKind::Warning, std::move(text), {}});
}

void Console::Error(std::string text) {
  Report({MessageKind::Error, std::move(text), StackTrace(1)});
}

void Console::Assertion(std::string text) {
  Report({MessageKind::Assertion, std::move(text), StackTrace(1)});
}

void Console::Exception(const std::exception_ptr& exception) {
  Report({MessageKind::Exception, ExceptionText(exception), StackTrace(1)});
}

void Console::Report(const ConsoleMessage& message) {
  // Written first, so the text is out even if a listener crashes the program.
  Write(message);
  AllListeners().Call(message);
}

void KeepConsoleQuiet() {
  is_quiet = true;
}

Handle Console::Listen(std::function<void(const ConsoleMessage&)> listener) {
  // The wrapper keeps a listener's exception from reaching the code that reported the message.
  return AllListeners().Add([listener = std::move(listener)](const ConsoleMessage& message) {
    try {
      listener(message);
    } catch (...) {  // only written: it would hear of its own failure, and fail again
      Write({MessageKind::Exception, ExceptionText(std::current_exception()), {}});
    }
  });
}

std::string ExceptionText(const std::exception_ptr& exception) {
  try {
    // Throwing it again is the way to look inside. `exception` must not be null. Something thrown
    // that isn't a `std::exception`, such as an `int`, ends in the last branch.
    std::rethrow_exception(exception);
  } catch (const std::exception& known) {
    return known.what();
  } catch (...) {
    return "unknown exception";
  }
}

}  // namespace Engine
