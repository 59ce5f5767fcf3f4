#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace Qorvel::Core::CustomCoroutines {

/// Where a routine stood when it ended: the names of its deepest descendant up to its outermost
/// ancestor.
struct CoroutineStack {
  std::vector<std::string> Frames;
  std::size_t OwnFrame = 0;

  std::string ToString() const;
};

}  // namespace Qorvel::Core::CustomCoroutines
