/*
 * Builds log text by recursion. Text picks a branch at compile time from what the type can do,
 * calls itself for the values inside, and ends at ToText for a plain value.
 */
#pragma once

#include <concepts>
#include <exception>
#include <ranges>
#include <string>
#include <string_view>

#include "core/text/text.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Core::QLogger {

/// Texts of collections, for logs: "[ { 1 } { 2 } ]", or "[ { a=1 }, { b=2 } ]" with keys. Nested
/// collections look the same, and what is absent is written as "(null)".
class PrintUtil {
 public:
  template <class T>
  static std::string CollectionToString(const T& collection) {
    return Text(collection);
  }

 private:
  template <class T>
  static std::string Text(const T& value) {
    // Has to come before the range branch: a string is a range too, and would be taken apart into
    // characters.
    if constexpr (std::convertible_to<const T&, std::string_view>) {
      return std::string(value);
    } else if constexpr (requires { typename T::mapped_type; }) {
      const auto text_of = [](const auto& entry) {
        return "{ " + ToText(entry.first) + "=" + Text(entry.second) + " }";
      };
      return "[ " + Engine::Joined(value, ", ", text_of) + " ]";
    } else if constexpr (std::ranges::range<T>) {
      // Every element brings its own space behind it, so an empty range gives "[ ]".
      std::string text = "[ ";
      for (const auto& element : value) text += "{ " + Text(element) + " } ";
      return text + "]";
    } else if constexpr (requires { value ? *value : *value; }) {
      return value ? Text(*value) : "(null)";
    } else {
      // A value's own ToString() may throw. The marker takes its place, and the rest of the
      // collection is still written.
      try {
        return ToText(value);
      } catch (const std::exception&) {
        return "(exceptionThrown)";
      }
    }
  }
};

}  // namespace Qorvel::Core::QLogger
