#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/stage/pixels/picture.h"

namespace Engine {

/// The drawings of `assets/pictures`, by name.
class Pictures {
 public:
  explicit Pictures(Atlas& atlas) : _atlas(atlas) {}

  /// The same picture for the same name, as long as this lives. One that doesn't exist is named on
  /// the console, and shows nothing.
  Picture& Get(std::string_view name);

 private:
  Atlas& _atlas;
  std::map<std::string, Picture, std::less<>> _pictures;
};

}  // namespace Engine
