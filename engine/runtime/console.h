#pragma once

#include <exception>
#include <functional>
#include <string>
#include <utility>

#include "engine/runtime/lifetime.h"

namespace Engine {

enum class MessageKind { Log, Warning, Error, Assertion, Exception };

struct ConsoleMessage {
  MessageKind kind = MessageKind::Log;
  std::string text;
  /// Where an error was noticed; empty for ordinary messages and warnings.
  std::string stack;
};

/// Where the program says what it does and what went wrong. Every message is written to stderr and
/// reported to the listeners, on the thread that says it. For any thread, at any time.
class Console {
 public:
  static void Log(std::string text);
  static void Warning(std::string text);
  static void Error(std::string text);
  static void Assertion(std::string text);
  static void Exception(const std::exception_ptr& exception);
  static void Report(const ConsoleMessage& message);

  static Handle Listen(std::function<void(const ConsoleMessage&)> listener);
};

/// Calls a function whose failure must not reach the caller: what it throws is reported on the
/// console.
template <class Function, class... Args>
void RunGuarded(const Function& function, Args&&... args) noexcept {
  try {
    function(std::forward<Args>(args)...);
  } catch (...) {
    Console::Exception(std::current_exception());
  }
}

/// What an exception says of itself.
std::string ExceptionText(const std::exception_ptr& exception);

}  // namespace Engine
