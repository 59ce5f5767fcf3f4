#include "core/errors/result.h"

namespace Qorvel::Core::Util {

std::string Result<>::ToString() const {
  return _info ? Format("Error: {0}", *_info) : "Success";
}

Engine::SharedListeners<const Result<>&>& Result<>::AnyError() {
  static auto& listeners = *new Engine::SharedListeners<const Result&>;  // outlives every result
  return listeners;
}

}  // namespace Qorvel::Core::Util
