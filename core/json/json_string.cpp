/*
 * Decodes a JSON string each time its text or length is asked for, copying the plain stretches
 * between backslashes and leaving each escape to AppendEscaped, whose failures become exceptions
 * that quote the whole base text.
 */
#include "core/json/json_string.h"

#include <stdexcept>

#include "core/text/json_escapes.h"
#include "core/text/text.h"
#include "core/text/unicode.h"

namespace Qorvel::Core::JsonUtil {

namespace {

[[noreturn]] void ThrowBadEscape(Escape escape, std::string_view base, std::size_t position) {
  const std::size_t index = Util::Utf16Length(base.substr(0, position));
  const std::string problem = escape == Escape::BadHexDigit
                                  ? Format("Invalid hex character at position {0}", index)
                                  : Format("Invalid escape sequence '{0}' at pos {1}",
                                           Util::FirstCharacter(base.substr(position)), index);
  throw std::invalid_argument(Format("{0}.  String: {1}", problem, base));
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
    // Without another backslash the count is still larger than what remains, so substr stops at
    // the end and the rest is copied.
    text += written.substr(position, backslash - position);
    if (backslash == std::string_view::npos) return text;
    position = backslash + 1;
    const Escape escape = AppendEscaped(text, written, position);
    // The position counts from the start of this string, so the offset is added to find the place
    // in the base text.
    if (escape != Escape::Decoded) ThrowBadEscape(escape, _base, _offset + position);
  }
}

}  // namespace Qorvel::Core::JsonUtil
