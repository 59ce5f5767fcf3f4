/*
 * Hands whatever an action throws to the console, even the error of calling an empty one.
 */
#include "core/concurrency/action.h"

#include "engine/runtime/console.h"

namespace Qorvel::Core::Util {

void RunGuarded(const Action& action) noexcept {
  try {
    action();
  } catch (...) {
    Engine::Console::Exception(std::current_exception());
  }
}

}  // namespace Qorvel::Core::Util
