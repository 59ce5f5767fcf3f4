/*
 * Looks services up by type and ends them newest first. For a service, Dispose runs its disposal
 * actions in reverse, then its dispose function, and lets go of the instance before turning to the
 * next older one.
 */
#include "core/container/qdk.h"

#include <algorithm>
#include <ranges>

#include "core/text/type_name.h"
#include "engine/runtime/console.h"

namespace Qorvel::Core {

namespace {

// Compares owners, not addresses: a pointer to a base may differ in address and still share
// ownership.
bool AreSame(const std::shared_ptr<void>& left, const std::shared_ptr<void>& right) {
  return !left.owner_before(right) && !right.owner_before(left);
}

}  // namespace

std::shared_ptr<void> Qdk::Find(std::type_index type) const {
  const auto service = std::ranges::find(_services, type, &Service::type);
  if (service == _services.end()) throw NotRegistered(type);
  return service->instance;
}

std::runtime_error Qdk::NotRegistered(std::type_index type) {
  return std::runtime_error("Attempting to get " + ShortName(type) +
                            " which has not been registered with set or set factory");
}

void Qdk::Dispose() {
  if (std::exchange(_is_disposed, true)) return;  // called again by a service that is ending
  while (!_services.empty()) {
    const auto actions = std::exchange(_disposal_actions[_services.back().type], {});
    for (const auto& action : actions | std::views::reverse) Engine::RunGuarded(action);

    // Taken off the list first, so that its own type is no longer found while dispose runs.
    const auto [type, instance, dispose] = std::move(_services.back());
    _services.pop_back();
    // A service that is known by several types is destroyed with the oldest of them.
    const bool is_known_by_others = std::ranges::any_of(
        _services, [&](const Service& other) { return AreSame(other.instance, instance); });
    if (instance && !is_known_by_others) Engine::RunGuarded([&] { dispose(instance.get()); });
  }
  _disposal_actions.clear();
}

}  // namespace Qorvel::Core
