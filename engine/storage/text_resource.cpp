/*
 * Finds a file by its name without the extension: it lists the folder that the name leads to and
 * returns the first match that can be read.
 */
#include "engine/storage/text_resource.h"

#include "engine/runtime/console.h"
#include "engine/storage/files.h"
#include "engine/storage/folders.h"

namespace Engine {

std::optional<std::string> TextResource(std::string_view name) {
  const std::filesystem::path wanted = AssetsFolder() / "resources" / name;
  std::error_code error;
  // When the folder is missing, the iterator is at its end at once, so the result is empty and
  // nothing is logged.
  for (const auto& entry : std::filesystem::directory_iterator(wanted.parent_path(), error)) {
    if (entry.path().stem() != wanted.filename()) continue;
    std::string text = ReadFile(entry.path(), error);
    if (!error) return text;
    Console::Error("Can't read " + entry.path().string() + ": " + error.message());
  }
  return std::nullopt;
}

}  // namespace Engine
