#include "engine/stage/objects/layout_tag.h"

#include <map>

namespace Engine {

namespace {

/// The list is made when the first component registers its name, before `main`.
std::map<std::string_view, MakeComponent>& Tags() {
  static std::map<std::string_view, MakeComponent> tags;
  return tags;
}

}  // namespace

void AddLayoutTag(std::string_view name, MakeComponent make) {
  Tags()[name] = make;
}

MakeComponent FindLayoutTag(std::string_view name) {
  const auto tag = Tags().find(name);
  return tag == Tags().end() ? nullptr : tag->second;
}

}  // namespace Engine
