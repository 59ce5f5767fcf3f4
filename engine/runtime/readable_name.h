#pragma once

#include <string>

namespace Engine {

/// Turns the name that the linker or `typeid` has for a function or type into
/// "Glintara::Board::Swap(int, int)".
std::string ReadableName(const char* symbol);

}  // namespace Engine
