/*
 * Finds an object by its path of names, if a finger at its middle would meet its own touch area.
 * The search goes depth first through the stage, and all its levels share one countdown.
 */
#include "engine/stage/touch/tap.h"

#include "engine/stage/objects/stage.h"
#include "engine/stage/touch/touch_area.h"

namespace Engine {

namespace {

bool IsTouchable(const Object& object) {
  const TouchArea* area = TouchArea::At(PixelOf(object.Position()));
  return area && &area->Owner() == &object;
}

/// Counts `number` down to 0.
const Object* Find(const Object& parent, std::string_view path, int& number) {
  const std::string_view name = path.substr(0, path.find('/'));
  const bool is_last = name == path;
  for (const Object* child : parent.Children()) {
    const bool is_named = child->Name() == name;
    if (is_named && is_last && IsTouchable(*child) && --number == 0) return child;
    // Below a match only the rest of the path is sought, and objects with other names are passed
    // through: "Several/Buy" finds a "Buy" at any depth within "Several".
    const auto rest = is_named && !is_last ? path.substr(name.size() + 1) : path;
    if (const Object* found = Find(*child, rest, number)) return found;
  }
  return nullptr;
}

}  // namespace

const Object* Touchable(std::string_view path, int number) {
  return Find(Stage::Current().Root(), path, number);
}

}  // namespace Engine
