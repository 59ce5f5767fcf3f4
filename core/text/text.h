#pragma once

#include <chrono>
#include <concepts>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

#include "core/text/enum_name.h"

namespace Qorvel::Core {

void AppendNumber(std::string& text, long long value);
void AppendNumber(std::string& text, unsigned long long value);
void AppendNumber(std::string& text, float value);
void AppendNumber(std::string& text, double value);
void AppendTime(std::string& text, std::chrono::sys_time<std::chrono::microseconds> value);

/// The text of any value, the same in every language: 0.5, 1E+20, True, 12/31/2026 23:59:59, the
/// name of an enumeration's member, or what `ToString()` returns. What is absent has an empty text.
template <class T>
void AppendText(std::string& text, const T& value) {
  if constexpr (std::same_as<T, bool>) {
    text += value ? "True" : "False";
  } else if constexpr (std::same_as<T, char>) {
    text += value;
  } else if constexpr (std::is_enum_v<T>) {
    if (const auto name = EnumName(value); !name.empty()) {
      text += name;
    } else {
      AppendText(text, static_cast<std::underlying_type_t<T>>(value));
    }
  } else if constexpr (std::floating_point<T>) {
    AppendNumber(text, value);
  } else if constexpr (std::signed_integral<T>) {
    AppendNumber(text, static_cast<long long>(value));
  } else if constexpr (std::unsigned_integral<T>) {
    AppendNumber(text, static_cast<unsigned long long>(value));
  } else if constexpr (requires { AppendTime(text, value); }) {
    AppendTime(text, value);
  } else if constexpr (std::convertible_to<const T&, const char*>) {
    if (const char* characters = value) text += characters;
  } else if constexpr (std::convertible_to<const T&, std::string_view>) {
    text += std::string_view(value);
  } else if constexpr (requires { value.ToString(); }) {
    AppendText(text, value.ToString());
  } else if constexpr (requires { value ? *value : *value; }) {
    if (value) AppendText(text, *value);
  } else {
    static_assert(sizeof(T) == 0, "give this type a ToString()");
  }
}

template <class T>
std::string ToText(const T& value) {
  std::string text;
  AppendText(text, value);
  return text;
}

/// Thrown for a placeholder without an argument, or a brace without its partner.
class FormatError : public std::logic_error {
 public:
  using std::logic_error::logic_error;
};

/// An argument of `Format`. It refers to the value, so it must not outlive the call.
class TextArgument {
 public:
  template <class T>
  explicit TextArgument(const T& value)
      : _value(&value), _append([](std::string& text, const void* argument) {
          AppendText(text, *static_cast<const T*>(argument));
        }) {}

  void AppendTo(std::string& text) const { _append(text, _value); }

 private:
  const void* _value;
  void (*_append)(std::string&, const void*);
};

std::string FormatArguments(std::string_view format, std::span<const TextArgument> arguments);

/// `Format("{0} of {1}", 3, "five")` is "3 of five"; "{{" and "}}" stand for braces. "{0:00}" gives
/// a number at least two digits, and "{0:0.00}" two behind the point.
template <class... Arguments>
std::string Format(std::string_view format, const Arguments&... arguments) {
  if constexpr (sizeof...(Arguments) == 0) {
    return FormatArguments(format, {});
  } else {
    const TextArgument all[] = {TextArgument(arguments)...};
    return FormatArguments(format, all);
  }
}

}  // namespace Qorvel::Core
