#pragma once

#include <cstdint>
#include <string>

#include "engine/runtime/random.h"

namespace Qorvel::Core::Util {

/// A new random id, "0f8fad5b-d9cb-469f-a165-70867728950e".
std::string NewGuid(Engine::Random& random = Engine::Random::Current());

/// The last eight bytes of such an id as a number. Never the smallest one, which stands for none.
std::int64_t NewNumber();

}  // namespace Qorvel::Core::Util
