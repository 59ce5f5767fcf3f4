#pragma once

#include <cstddef>

namespace Testing {

/// How often this thread has asked for memory. What others do meanwhile depends on how busy the
/// machine is.
std::size_t Allocations();

}  // namespace Testing
