#pragma once

#include <concepts>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace Qorvel::Core::JsonUtil {

/// Builds a piece of JSON text:
///
///     JsonFragment body;
///     body.ObjectBegin();
///     body.Put("id", player.Id);
///     body.Put("club", player.Club);  // null when there is none
///     body.ObjectEnd();
///
/// It sets the commas itself. A fragment may hold members without an object around them, to be
/// written into another fragment later. Misuse, such as a value where a key has to come, throws a
/// `std::logic_error`.
class JsonFragment {
 public:
  JsonFragment() = default;
  /// Starts with existing JSON text; see `WriteSerialized`.
  explicit JsonFragment(std::string_view json) { WriteSerialized(json); }

  /// From here on, every member and every element gets its own line, indented with `tab`.
  void PrettyPrint(std::string tab = "\t") { _tab = std::move(tab); }

  void ObjectBegin() { Open('{'); }
  void ObjectEnd();
  void ArrayBegin() { Open('['); }
  void ArrayEnd();

  void WriteNull() { WriteRaw("null"); }
  void Write(std::string_view text);
  /// Writes at most 15 digits, 7 for a float. Infinity and "not a number" become null.
  void Write(double number);
  void Write(float number);
  template <std::integral T>
  void Write(T value) {
    if constexpr (std::same_as<T, bool>) {
      WriteRaw(value ? "true" : "false");
    } else {
      WriteRaw(std::to_string(value));
    }
  }
  void Write(const JsonFragment& fragment);
  template <class T>
  void Write(const std::optional<T>& value) {
    value ? Write(*value) : WriteNull();
  }
  /// Adds existing JSON text, formatted like the rest of this fragment: one value after a key,
  /// otherwise any number of members or elements. Objects and lists that the text leaves open stay
  /// open here. Throws a `std::invalid_argument` when the text is wrong or closes more than it
  /// opened.
  void WriteSerialized(std::string_view json);

  void ObjectKey(std::string_view key);
  void PutNull(std::string_view key) {
    ObjectKey(key);
    WriteNull();
  }
  template <class T>
  void Put(std::string_view key, const T& value) {
    ObjectKey(key);
    Write(value);
  }
  void PutSerialized(std::string_view key, std::string_view json) {
    ObjectKey(key);
    WriteSerialized(json);
  }

  const std::string& ToString() const { return _json; }

  friend bool operator==(const JsonFragment& left, const JsonFragment& right) {
    return left._json == right._json;
  }

 private:
  class Splice;

  void BeforeValue();
  void AfterValue();
  /// False when there is nothing to write.
  bool BeforeSplice(bool is_empty);
  void WriteRaw(std::string_view json);
  void Open(char bracket);
  void Close(char bracket);
  void StartLine();

  std::string _json;
  std::string _open;  // the brackets of the groups that are open, outermost first
  std::optional<std::string> _tab;
  bool _needs_comma = false;
  bool _has_key = false;
};

}  // namespace Qorvel::Core::JsonUtil

template <>
struct std::hash<Qorvel::Core::JsonUtil::JsonFragment> {
  std::size_t operator()(const Qorvel::Core::JsonUtil::JsonFragment& fragment) const {
    return std::hash<std::string>()(fragment.ToString());
  }
};
