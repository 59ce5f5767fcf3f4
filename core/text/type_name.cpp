/*
 * Makes the names of types readable, in full or without their scope.
 */
#include "core/text/type_name.h"

#include "engine/runtime/readable_name.h"

namespace Qorvel::Core {

std::string FullName(std::type_index type) {
  return Engine::ReadableName(type.name());
}

std::string ShortName(std::type_index type) {
  const auto name = FullName(type);
  // Searches before the first "<", so that A::B<C::D> becomes B<C::D>.
  const auto scope = name.rfind("::", name.find('<'));
  return scope == std::string::npos ? name : name.substr(scope + 2);
}

}  // namespace Qorvel::Core
