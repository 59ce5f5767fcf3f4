#pragma once

#include <cstddef>

namespace Testing {

/// How often this program has asked for memory, on all threads.
std::size_t Allocations();

}  // namespace Testing
