#pragma once

#include <functional>

namespace Qorvel::Core::Util {

using Action = std::function<void()>;

/// Runs an action whose failure must not reach the thread or the loop that runs it: it is reported
/// on the console instead.
void RunGuarded(const Action& action) noexcept;

}  // namespace Qorvel::Core::Util
