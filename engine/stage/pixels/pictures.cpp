#include "engine/stage/pixels/pictures.h"

#include "engine/runtime/console.h"
#include "engine/storage/files.h"
#include "engine/storage/folders.h"

namespace Engine {

Picture& Pictures::Get(std::string_view name) {
  if (const auto known = _pictures.find(name); known != _pictures.end()) return known->second;

  std::string key(name);
  const auto file = AssetsFolder() / "pictures" / (key + ".svg");
  std::error_code error;
  const std::string svg = ReadFile(file, error);
  if (error) {
    Console::Error("There is no picture " + file.string() + ": " + error.message());
    return _pictures.try_emplace(key, _atlas).first->second;
  }
  return _pictures.try_emplace(key, _atlas, key, svg).first->second;
}

}  // namespace Engine
