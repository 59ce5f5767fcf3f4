#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace Qorvel::Core::CustomCoroutines {

/// Where a routine was when it ended: the names of the functions from the innermost routine to the
/// outermost.
struct CoroutineStack {
  std::vector<std::string> Frames;
  std::size_t OwnFrame = 0;

  std::string ToString() const;
};

}  // namespace Qorvel::Core::CustomCoroutines
