/*
 * Names the type of a missing current object on the console, then ends the program.
 */
#include "engine/runtime/current.h"

#include <cstdlib>

#include "engine/runtime/console.h"
#include "engine/runtime/readable_name.h"

namespace Engine::Detail {

void EndWithoutCurrent(const std::type_info& type) {
  const std::string name = ReadableName(type.name());
  // Without a colon, `npos + 1` wraps to 0 and the whole name stays.
  Console::Error("There is no " + name.substr(name.rfind(':') + 1) + " yet");
  std::abort();
}

}  // namespace Engine::Detail
