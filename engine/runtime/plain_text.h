#pragma once

#include <charconv>
#include <functional>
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

/// The text of each part, with a separator between them: "a, b, c".
template <class Parts, class TextOf = std::identity>
std::string Joined(const Parts& parts, std::string_view separator, TextOf text_of = {}) {
  std::string text;
  std::string_view between;
  for (const auto& part : parts) {
    text += between;
    text += std::invoke(text_of, part);
    between = separator;
  }
  return text;
}

/// The number that the text is; none when it is, or has, anything else.
template <class Number>
std::optional<Number> ToNumber(std::string_view text) {
  Number number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return number;
}

}  // namespace Engine
