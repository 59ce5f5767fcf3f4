#include "core/data/json_string.h"

#include <stdexcept>

#include "core/data/json_escapes.h"
#include "core/data/unicode.h"

namespace Qorvel::Core::JsonUtil {

namespace {

[[noreturn]] void ThrowBadEscape(Escape escape, std::string_view base, std::size_t position) {
  const std::string index = std::to_string(Util::Utf16Length(base.substr(0, position)));
  std::string message = "Invalid hex character at position " + index;
  if (escape == Escape::UnknownLetter) {
    std::string letter;
    std::string_view rest = base.substr(position);
    if (!rest.empty()) Util::AppendCharacter(letter, Util::TakeCharacter(rest));
    message = "Invalid escape sequence '" + letter + "' at pos " + index;
  }
  throw std::invalid_argument(message + ".  String: " + std::string(base));
}

}  // namespace

std::size_t JsonString::Length() const {
  return Util::Utf16Length(ToString());
}

std::string JsonString::ToString() const {
  const std::string_view written = Written();
  std::string text;
  text.reserve(written.size());
  for (std::size_t position = 0;;) {
    const std::size_t backslash = written.find('\\', position);
    text += written.substr(position, backslash - position);
    if (backslash == std::string_view::npos) return text;
    position = backslash + 1;
    const Escape escape = AppendEscaped(text, written, position);
    if (escape != Escape::Decoded) ThrowBadEscape(escape, _base, _offset + position);
  }
}

}  // namespace Qorvel::Core::JsonUtil
