/*
 * Keeps parts by name in one table for the whole process, under a mutex. A name that is registered
 * again gets the new part; an unknown name gives an empty any.
 */
#include "core/container/reflection_helper.h"

#include <map>
#include <mutex>

namespace Qorvel::Core::Util::ReflectionHelper {

namespace {

struct Registry {
  std::mutex mutex;
  // std::less<> lets find take a string_view without making a string.
  std::map<std::string, std::any, std::less<>> parts;
};

Registry& TheRegistry() {
  // Made at the first call, so parts can be registered during static initialization.
  static Registry registry;
  return registry;
}

}  // namespace

void Register(std::string name, std::any part) {
  Registry& registry = TheRegistry();
  const std::scoped_lock lock(registry.mutex);
  registry.parts.insert_or_assign(std::move(name), std::move(part));
}

std::any Find(std::string_view name) {
  Registry& registry = TheRegistry();
  const std::scoped_lock lock(registry.mutex);
  const auto found = registry.parts.find(name);
  return found == registry.parts.end() ? std::any() : found->second;
}

}  // namespace Qorvel::Core::Util::ReflectionHelper
