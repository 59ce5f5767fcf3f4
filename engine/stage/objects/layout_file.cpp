/*
 * Loads layouts by address and keeps each one for the rest of the run, as the map in Find is never
 * emptied. The text is stored beside the parsed document because Fail counts its line breaks to
 * turn an offset into a line. Find therefore sets path and text before anything can fail.
 */
#include "engine/stage/objects/layout_file.h"

#include <algorithm>
#include <map>
#include <system_error>

#include "engine/storage/files.h"
#include "engine/storage/folders.h"

namespace Engine {

std::shared_ptr<const LayoutFile> LayoutFile::Find(std::string_view address) {
  // Screens are made of the same few again and again.
  static std::map<std::string, std::shared_ptr<const LayoutFile>> known;
  const std::string path = AssetsFolder() / "layouts" / (std::string(address) + ".xml");
  if (const auto found = known.find(path); found != known.end()) return found->second;

  std::error_code error;
  std::string text = ReadFile(path, error);
  // Not remembered, so the next call looks again.
  if (error == std::errc::no_such_file_or_directory) return nullptr;

  const auto file = std::make_shared<LayoutFile>();
  file->_path = path;
  file->_text = std::move(text);
  if (error) file->Fail(0, error.message());
  const auto result = file->_document.load_buffer(file->_text.data(), file->_text.size());
  if (!result) file->Fail(result.offset, result.description());
  return known.emplace(path, file).first->second;
}

void LayoutFile::Fail(pugi::xml_node where, const std::string& reason) const {
  Fail(where.offset_debug(), reason);
}

void LayoutFile::Fail(std::ptrdiff_t offset, const std::string& reason) const {
  const auto line = 1 + std::count(_text.begin(), _text.begin() + offset, '\n');
  throw LayoutError(_path + ":" + std::to_string(line) + ": " + reason);
}

}  // namespace Engine
