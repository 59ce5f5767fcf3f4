#include "core/json/parse_exception.h"

#include <algorithm>
#include <utility>

#include "core/text/text.h"
#include "core/text/unicode.h"

namespace Qorvel::Core::JsonUtil {

namespace {

/// What is left of the text behind that many 16-bit units.
std::string_view Behind(std::size_t units, std::string_view text) {
  while (units > 0 && !text.empty()) {
    const std::size_t width = Util::TakeCharacter(text) >= 0x10000 ? 2 : 1;
    units -= std::min(units, width);
  }
  return text;
}

}  // namespace

TextLocation::TextLocation(std::string_view text, std::size_t position, std::size_t context_size) {
  const std::string_view before = text.substr(0, position);
  const std::string_view after = text.substr(position);

  const std::size_t line_start = before.rfind('\n') + 1;
  Position = Util::Utf16Length(before);
  Column = Util::Utf16Length(before.substr(line_start));
  Line = static_cast<std::size_t>(std::ranges::count(before, '\n'));

  Context = Behind(Position - std::min(Position, context_size), before);
  Context += '^';
  Context += after.substr(0, after.size() - Behind(context_size, after).size());
  std::ranges::replace_if(
      Context, [](char letter) { return letter == '\n' || letter == '\t'; }, ' ');
}

std::string TextLocation::ToString() const {
  return Format("({0},{1}) {2}", Column, Line, Context);
}

ParseException::ParseException(const std::string& message, TextLocation location,
                               std::string last_token)
    : std::runtime_error(message),
      _location(std::move(location)),
      _last_token(std::move(last_token)) {}

}  // namespace Qorvel::Core::JsonUtil
