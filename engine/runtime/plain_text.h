#pragma once

#include <charconv>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// For names and keys, whatever the user's language is. Only ASCII letters change their case.

std::string InLowerCase(std::string_view text);
std::string InUpperCase(std::string_view text);

/// Without the white space around it.
std::string_view Trimmed(std::string_view text);

/// Returns the part of `text` before the first of the `separators`, and removes it and that
/// separator from `text`. Without a separator, it takes the whole text.
std::string_view TakeUntil(std::string_view& text, std::string_view separators);

/// The number that the text is; none when it is, or has, anything else.
template <class Number>
std::optional<Number> ToNumber(std::string_view text) {
  Number number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return number;
}

}  // namespace Engine
