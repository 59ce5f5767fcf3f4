/*
 * Prints one line per frame, innermost first, and puts two asterisks before the one at `OwnFrame`.
 */
#include "core/routines/coroutine_stack.h"

namespace Qorvel::Core::CustomCoroutines {

std::string CoroutineStack::ToString() const {
  std::string text = "Coroutine stack trace:\n";
  for (std::size_t i = 0; i < Frames.size(); ++i) {
    text += (i == OwnFrame ? " **\t" : "\t") + Frames[i] + '\n';
  }
  return text;
}

}  // namespace Qorvel::Core::CustomCoroutines
