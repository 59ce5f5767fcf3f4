/*
 * Parses text into a map of names and values, and decides which configuration holds: one made
 * current goes first, otherwise the usual file is read at the first call and kept. A file that
 * can't be read counts as empty text.
 */
#include "engine/storage/configuration.h"

#include <cstdlib>
#include <filesystem>

#include "engine/runtime/console.h"
#include "engine/runtime/plain_text.h"
#include "engine/storage/files.h"
#include "engine/storage/folders.h"

namespace Engine {

namespace {

std::string ReadUsualFile() {
  const char* chosen = std::getenv("GLINTARA_CONFIG");
  const std::filesystem::path file = chosen ? chosen : ConfigurationFolder() / "glintara.conf";
  std::error_code error;
  std::string text = ReadFile(file, error);
  // Without a usual file the program runs on quietly, but a file that was chosen and doesn't exist
  // is reported.
  const bool may_be_missing = !chosen && error == std::errc::no_such_file_or_directory;
  if (error && !may_be_missing) {
    Console::Error("Can't read " + file.string() + ": " + error.message());
  }
  return text;
}

}  // namespace

const Configuration& Configuration::Current() {
  if (const Configuration* chosen = current<Configuration>) return *chosen;
  static const Configuration usual(ReadUsualFile());
  return usual;
}

Configuration::Configuration(std::string_view text) {
  while (!text.empty()) {
    const std::string_view line = Trimmed(TakeUntil(text, "\n"));
    if (line.empty() || line.starts_with('#')) continue;
    // The first sign divides the line, so a value may contain more of them: "a.b = c = d" gives
    // "a.b" and "c = d".
    const auto sign = line.find('=');
    if (sign == std::string_view::npos) {
      Console::Warning("The configuration says neither name nor value: a line without \"=\"");
      continue;
    }
    const std::string_view value = Trimmed(line.substr(sign + 1));
    // A later line replaces an earlier one of the same name, unless its value is empty.
    if (!value.empty()) _values.insert_or_assign(std::string(Trimmed(line.substr(0, sign))), value);
  }
}

std::optional<std::string> Configuration::Get(std::string_view name) const {
  const auto found = _values.find(name);
  return found == _values.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace Engine
