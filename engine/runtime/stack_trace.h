#pragma once

#include <string>

namespace Engine {

/// The calls that led here, one a line, innermost first, without the `skipped` innermost ones.
std::string StackTrace(int skipped = 0);

}  // namespace Engine
