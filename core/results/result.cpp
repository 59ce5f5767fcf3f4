/*
 * Describes the outcome without marking the result as checked.
 */
#include "core/results/result.h"

namespace Qorvel::Core::Util {

std::string Result<>::ToString() const {
  return _info ? Format("Error: {0}", *_info) : "Success";
}

}  // namespace Qorvel::Core::Util
