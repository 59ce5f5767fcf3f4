#include "core/device/version.h"

#include <charconv>

#include "core/text/text.h"

namespace Qorvel::Core {

std::optional<Version> Version::Parse(std::string_view text) {
  Version version(None, None);
  const char* at = text.data();
  const char* const end = at + text.size();
  for (int& number : version._numbers) {
    if (at == end || *at == '-') return {};
    const auto parsed = std::from_chars(at, end, number);
    if (parsed.ec != std::errc()) return {};
    at = parsed.ptr;
    if (at == end) return version.Minor() == None ? std::nullopt : std::optional(version);
    if (*at++ != '.') return {};
  }
  return {};
}

std::string Version::ToString() const {
  std::string text = ToText(Major());
  for (std::size_t i = 1; i < _numbers.size() && _numbers[i] != None; ++i) {
    text += '.' + ToText(_numbers[i]);
  }
  return text;
}

}  // namespace Qorvel::Core
