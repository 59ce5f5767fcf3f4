#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

namespace Qorvel::Core::JsonUtil {

/// A JSON string inside the text that is being read. Nothing is copied, and escapes are decoded
/// only when somebody asks for the text. Valid as long as the text that is read.
///
/// A bad escape throws `std::invalid_argument` when the text is asked for, not before.
class JsonString {
 public:
  explicit JsonString(std::string_view base) : JsonString(base, 0, base.size()) {}
  JsonString(std::string_view base, std::size_t offset, std::size_t length)
      : _base(base), _offset(offset), _length(length) {}

  bool IsEmpty() const { return _length == 0; }
  /// The length after decoding, in 16-bit units.
  std::size_t Length() const;
  std::string ToString() const;
  operator std::string() const { return ToString(); }

  /// Compares without decoding: a letter and its escape are different.
  friend bool operator==(const JsonString& left, const JsonString& right) {
    return left.Written() == right.Written();
  }
  /// Compares the decoded text.
  friend bool operator==(const JsonString& string, std::string_view text) {
    return string.HasEscapes() ? string.ToString() == text : string.Written() == text;
  }

  /// As it stands in the text, with its escapes.
  std::string_view Written() const { return _base.substr(_offset, _length); }

 private:
  bool HasEscapes() const { return Written().find('\\') != std::string_view::npos; }

  std::string_view _base;
  std::size_t _offset;
  std::size_t _length;
};

}  // namespace Qorvel::Core::JsonUtil

template <>
struct std::hash<Qorvel::Core::JsonUtil::JsonString> {
  std::size_t operator()(const Qorvel::Core::JsonUtil::JsonString& string) const {
    return std::hash<std::string_view>()(string.Written());
  }
};
