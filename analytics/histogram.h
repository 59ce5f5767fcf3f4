#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Qorvel::Metrics::Analytics {

/// Counts how many things fall into each of its buckets. When one is full, all counts are halved:
/// what matters is how they compare.
class Histogram {
 public:
  explicit Histogram(std::size_t buckets) : _counts(buckets) {}

  /// Returns whether all counts had to be halved first.
  bool Add(std::size_t bucket);
  void Clear();

  std::size_t Size() const { return _counts.size(); }
  int Count(std::size_t bucket) const { return _counts[bucket]; }
  /// Of all buckets.
  int Total() const { return _total; }
  /// The bucket of the thing that has `rank` others before it.
  std::size_t BucketOf(int rank) const;

 private:
  std::vector<std::uint16_t> _counts;
  int _total = 0;
};

}  // namespace Qorvel::Metrics::Analytics
