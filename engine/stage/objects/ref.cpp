/*
 * Gives each life a place in a shared table and the number found there; ending it raises that
 * number, which outdates all copies and frees the place for another life.
 */
#include "engine/stage/objects/ref.h"

namespace Engine {

std::vector<std::uint32_t> Life::numbers;
std::vector<std::uint32_t> Life::free_places;

Life Life::Begin() {
  Life life;
  if (free_places.empty()) {
    life._place = static_cast<std::uint32_t>(numbers.size());
    numbers.push_back(0);
  } else {
    life._place = free_places.back();
    free_places.pop_back();
  }
  life._number = numbers[life._place];
  return life;
}

void Life::End() {
  ++numbers[_place];
  free_places.push_back(_place);
}

}  // namespace Engine
