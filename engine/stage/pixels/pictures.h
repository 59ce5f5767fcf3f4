#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/stage/pixels/picture.h"

namespace Engine {

/// The drawings of `assets/pictures`, by name.
class Pictures {
 public:
  explicit Pictures(Atlas& atlas) : _atlas(atlas) {}

  /// The same picture for the same name, as long as somebody holds it. One that doesn't exist is
  /// named on the console, and shows nothing.
  std::shared_ptr<Picture> Get(std::string_view name);

  /// Forgets the pictures that nobody holds.
  void FreeUnused();

 private:
  std::shared_ptr<Picture> Load(const std::string& name) const;

  Atlas& _atlas;
  std::map<std::string, std::shared_ptr<Picture>, std::less<>> _pictures;
};

}  // namespace Engine
