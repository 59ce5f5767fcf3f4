#pragma once

#include <cstdint>

#include "engine/runtime/current.h"

namespace Engine {

/// The program's one source of chance. The same seed gives the same draws on every machine. For the
/// main thread.
class Random {
 public:
  /// The source of the running program (or test).
  static Random& Current();

  /// Another one at every start of the program.
  static std::uint64_t SystemSeed();

  explicit Random(std::uint64_t seed) : _state(seed) {}
  virtual ~Random() = default;

  /// Any of `from` up to, but not including, `to`; `from` when there is nothing between.
  int Range(int from, int to);
  /// From 0 up to, but not including, 1.
  double Unit();

 protected:
  /// Uniform over all 64-bit values. Tests override it to decide every draw.
  virtual std::uint64_t Next();

 private:
  std::uint64_t _state;
};

}  // namespace Engine
