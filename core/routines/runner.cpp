/*
 * Passes an error and its stack to the `unhandled` listeners, or writes both to the console when
 * there are none.
 */
#include "core/routines/runner.h"

#include "engine/runtime/console.h"

namespace Qorvel::Core::CustomCoroutines {

void Runner::ReportUnhandled(const std::exception_ptr& error, const CoroutineStack& stack) const {
  if (unhandled.IsEmpty()) {
    Engine::Console::Error(Engine::ExceptionText(error) + '\n' + stack.ToString());
  } else {
    unhandled.Call(error, stack);
  }
}

}  // namespace Qorvel::Core::CustomCoroutines
