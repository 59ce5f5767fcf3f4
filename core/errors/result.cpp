/*
 * Keeps one list of error listeners for the whole program, never destroyed, and turns results into
 * text.
 */
#include "core/errors/result.h"

namespace Qorvel::Core::Util {

Engine::SharedListeners<const ErrorInfo<>&>& AnyError() {
  static auto& listeners = *new Engine::SharedListeners<const ErrorInfo<>&>;  // for exiting threads
  return listeners;
}

std::string Result<>::ToString() const {
  return _info ? Format("Error: {0}", *_info) : "Success";
}

}  // namespace Qorvel::Core::Util
