/*
 * Turns a mangled type name into readable form, or returns it unchanged when that fails.
 */
#include "engine/runtime/readable_name.h"

#include <cstdlib>
#include <cxxabi.h>
#include <memory>

namespace Engine {

namespace {

struct Free {
  // `__cxa_demangle` allocates with `malloc`, so the default `delete` would not match.
  void operator()(char* text) const { std::free(text); }
};

}  // namespace

std::string ReadableName(const char* symbol) {
  const std::unique_ptr<char, Free> name(abi::__cxa_demangle(symbol, nullptr, nullptr, nullptr));
  return name ? name.get() : symbol;
}

}  // namespace Engine
