#pragma once

#include <string>

namespace Qorvel::Core::Util {

/// A new random id, "0f8fad5b-d9cb-469f-a165-70867728950e".
std::string NewGuid();

}  // namespace Qorvel::Core::Util
