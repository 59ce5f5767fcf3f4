#pragma once

#include <cstddef>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Qorvel::Core::JsonUtil {

/// A place in a text, for people. Counts 16-bit units, from 0.
struct TextLocation {
  /// `position` is in bytes; the context reaches `context_size` units to either side.
  TextLocation(std::string_view text, std::size_t position, std::size_t context_size);

  std::string ToString() const;

  std::size_t Position = 0;
  std::size_t Column = 0;
  std::size_t Line = 0;
  std::string Context;  // one line, with a "^" at the place
};

/// JSON text that is wrong.
class ParseException : public std::runtime_error {
 public:
  ParseException(const std::string& message, TextLocation location, std::string last_token);

  const TextLocation& Location() const { return _location; }
  const std::string& LastToken() const { return _last_token; }

 private:
  TextLocation _location;
  std::string _last_token;
};

}  // namespace Qorvel::Core::JsonUtil
