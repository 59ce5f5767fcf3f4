#pragma once

#include <string>

#include "engine/runtime/random.h"

namespace Qorvel::Core::Util {

/// A new random id, "0f8fad5b-d9cb-469f-a165-70867728950e".
std::string NewGuid(Engine::Random& random = Engine::Random::Current());

}  // namespace Qorvel::Core::Util
