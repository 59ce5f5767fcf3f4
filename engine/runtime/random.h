#pragma once

#include <cstdint>

#include "engine/runtime/current.h"

namespace Engine {

/// The program's one source of random numbers. The same seed gives the same numbers on every
/// machine. For the main thread.
class Random {
 public:
  /// The source of the running program (or test).
  static Random& Current();
  /// The source for what is only seen or heard. However many sparks fly, a duel goes the same way.
  static Random& ForLooks();

  /// A different seed at every start of the program.
  static std::uint64_t SystemSeed();

  explicit Random(std::uint64_t seed) : _state(seed) {}
  virtual ~Random() = default;

  /// From `from` up to, but not including, `to`. Returns `from` when that leaves nothing.
  int Range(int from, int to);
  /// From 0 up to, but not including, 1.
  double Unit();

 protected:
  /// Any 64-bit number, all equally likely. Tests override it to choose the numbers.
  virtual std::uint64_t Next();

 private:
  std::uint64_t _state;
};

}  // namespace Engine
