#pragma once

#include <string>

namespace Engine {

/// "Glintara::Board::Swap(int, int)" for what the linker or `typeid` calls a function or a type.
std::string ReadableName(const char* symbol);

}  // namespace Engine
