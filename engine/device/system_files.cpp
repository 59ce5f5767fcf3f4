/*
 * Reads small system files and folders into trimmed strings, numbers and sorted paths. A file or
 * folder that can't be opened gives an empty result, so callers may probe for it.
 */
#include "engine/device/system_files.h"

#include <algorithm>
#include <charconv>
#include <fstream>

#include "engine/runtime/plain_text.h"

namespace Engine::SystemFiles {

std::string ReadLine(const Path& file) {
  std::ifstream stream(file);
  std::string line;
  std::getline(stream, line);
  return std::string(Trimmed(line));
}

std::optional<double> NumberIn(std::string_view text) {
  double number = 0;
  // It stops where the number does, so "16384 kB" gives 16384, but it skips no leading blanks:
  // pass trimmed text.
  const auto parsed = std::from_chars(text.data(), text.data() + text.size(), number);
  return parsed.ec == std::errc() ? std::optional(number) : std::nullopt;
}

std::string FindLine(const Path& table, std::string_view name) {
  std::ifstream file(table);
  for (std::string line; std::getline(file, line);) {
    std::string_view value = line;
    if (Trimmed(TakeUntil(value, ":")) == name) return std::string(Trimmed(value));
  }
  return {};
}

std::vector<Path> Parts(const Path& folder, std::string_view beginning) {
  std::vector<Path> parts;
  std::error_code error;
  for (const auto& part : std::filesystem::directory_iterator(folder, error)) {
    if (part.path().filename().string().starts_with(beginning)) parts.push_back(part.path());
  }
  // A folder lists its entries in no fixed order. The order is that of text: "BAT10" comes before
  // "BAT2".
  std::ranges::sort(parts);
  return parts;
}

}  // namespace Engine::SystemFiles
