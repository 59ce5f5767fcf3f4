#pragma once

#include <functional>

namespace Qorvel::Core::Util {

using Action = std::function<void()>;

}  // namespace Qorvel::Core::Util
