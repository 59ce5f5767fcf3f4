/*
 * Loads each SVG drawing once and hands out shared pointers to it; the map holds one itself, so a
 * picture stays loaded until FreeUnused finds no other holder.
 */
#include "engine/stage/pixels/pictures.h"

#include "engine/runtime/console.h"
#include "engine/storage/files.h"
#include "engine/storage/folders.h"

namespace Engine {

std::shared_ptr<Picture> Pictures::Get(std::string_view name) {
  auto known = _pictures.find(name);
  // A failed load is kept too, so a missing file isn't read again at each request.
  if (known == _pictures.end()) known = _pictures.emplace(name, Load(std::string(name))).first;
  return known->second;
}

std::shared_ptr<Picture> Pictures::Load(const std::string& name) const {
  const auto file = AssetsFolder() / "pictures" / (name + ".svg");
  std::error_code error;
  const std::string svg = ReadFile(file, error);
  if (!error) return std::make_shared<Picture>(_atlas, name, svg);
  Console::Error("There is no picture " + file.string() + ": " + error.message());
  return std::make_shared<Picture>(_atlas);
}

void Pictures::FreeUnused() {
  // A count of 1 is the map's own pointer.
  std::erase_if(_pictures, [](const auto& known) { return known.second.use_count() == 1; });
}

}  // namespace Engine
