#pragma once

#include <bit>
#include <concepts>
#include <cstdint>

namespace Glintara::Core::Match3 {

/// Tiles of one board, which has at most 64 of them. A walk over the set goes from the lowest index
/// up.
class TileSet {
 public:
  static constexpr int MaxTileCount = 64;

  constexpr TileSet() = default;

  static constexpr TileSet Of(std::same_as<int> auto... tiles) {
    return TileSet(((std::uint64_t{1} << tiles) | ...));
  }
  static constexpr TileSet FirstTiles(int count) {
    return count == 0 ? TileSet() : TileSet(~std::uint64_t{0} >> (MaxTileCount - count));
  }

  constexpr bool IsEmpty() const { return _bits == 0; }
  constexpr int Count() const { return std::popcount(_bits); }
  constexpr bool Contains(int tile) const { return (_bits >> tile & 1) != 0; }
  constexpr bool Overlaps(TileSet other) const { return (_bits & other._bits) != 0; }
  constexpr int Lowest() const { return std::countr_zero(_bits); }
  constexpr int Highest() const { return MaxTileCount - 1 - std::countl_zero(_bits); }

  constexpr void Add(int tile) { *this |= Of(tile); }
  constexpr void Remove(int tile) { *this -= Of(tile); }

  /// The tiles from which a tile of this set is `distance` indexes away. After the last index comes
  /// the first one again, so callers leave out tiles that have no neighbour there.
  constexpr TileSet SeenFrom(int distance) const { return TileSet(std::rotr(_bits, distance)); }

  constexpr TileSet& operator|=(TileSet other) { return *this = *this | other; }
  constexpr TileSet& operator&=(TileSet other) { return *this = *this & other; }
  constexpr TileSet& operator-=(TileSet other) { return *this = *this - other; }
  friend constexpr TileSet operator|(TileSet a, TileSet b) { return TileSet(a._bits | b._bits); }
  friend constexpr TileSet operator&(TileSet a, TileSet b) { return TileSet(a._bits & b._bits); }
  friend constexpr TileSet operator-(TileSet a, TileSet b) { return TileSet(a._bits & ~b._bits); }
  friend constexpr bool operator==(TileSet, TileSet) = default;

  class Iterator {
   public:
    constexpr explicit Iterator(std::uint64_t rest) : _rest(rest) {}
    constexpr int operator*() const { return std::countr_zero(_rest); }
    constexpr Iterator& operator++() {
      _rest &= _rest - 1;
      return *this;
    }
    friend constexpr bool operator==(Iterator, Iterator) = default;

   private:
    std::uint64_t _rest;
  };
  constexpr Iterator begin() const { return Iterator(_bits); }
  constexpr Iterator end() const { return Iterator(0); }

 private:
  constexpr explicit TileSet(std::uint64_t bits) : _bits(bits) {}

  std::uint64_t _bits = 0;
};

}  // namespace Glintara::Core::Match3
