/*
 * Keeps 16-bit counts that are halved before one could overflow, and finds ranks by running sums.
 */
#include "analytics/histogram.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace Qorvel::Metrics::Analytics {

bool Histogram::Add(std::size_t bucket) {
  const bool is_full = _counts[bucket] == std::numeric_limits<std::uint16_t>::max();
  if (is_full) {
    for (auto& count : _counts) count /= 2;
    // Halving rounds down, so the total is counted anew: 3 and 5 become 1 and 2, which makes 3,
    // not 4.
    _total = std::accumulate(_counts.begin(), _counts.end(), 0);
  }
  ++_counts[bucket];
  ++_total;
  return is_full;
}

void Histogram::Clear() {
  std::ranges::fill(_counts, std::uint16_t{0});
  _total = 0;
}

// `rank` must be below `Total()`, or the walk leaves the buckets. With counts 2, 0, 3 the rank 2
// gives bucket 2, past the empty one.
std::size_t Histogram::BucketOf(int rank) const {
  std::size_t bucket = 0;
  for (int before = _counts[0]; before <= rank; before += _counts[bucket]) ++bucket;
  return bucket;
}

}  // namespace Qorvel::Metrics::Analytics
