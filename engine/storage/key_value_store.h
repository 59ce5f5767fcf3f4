#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <system_error>
#include <variant>

namespace Engine {

/// Small values that last between launches, in one file that only its owner can read. A key holds
/// one value, a number or a text; asked for as another type, it reads as absent.
///
/// Changes are seen at once, and last from `Save` on or when the store goes. For the main thread.
class KeyValueStore {
 public:
  /// Values that end with the store.
  KeyValueStore() = default;
  explicit KeyValueStore(std::filesystem::path file);
  ~KeyValueStore();
  KeyValueStore(const KeyValueStore&) = delete;
  KeyValueStore& operator=(const KeyValueStore&) = delete;

  std::int32_t GetInt(std::string_view key, std::int32_t absent = 0) const;
  float GetFloat(std::string_view key, float absent = 0) const;
  std::string GetText(std::string_view key, std::string_view absent = {}) const;

  void SetInt(std::string_view key, std::int32_t value) { Set(key, value); }
  void SetFloat(std::string_view key, float value) { Set(key, value); }
  void SetText(std::string_view key, std::string value) { Set(key, std::move(value)); }

  bool HasKey(std::string_view key) const { return _values.contains(key); }
  void DeleteKey(std::string_view key);
  void DeleteAll();

  /// Whether something is still to be saved.
  bool HasChanged() const { return _has_changed; }
  /// Writes what has changed. A failure is logged, too, and the file stays as it was.
  std::error_code Save();

 private:
  using Value = std::variant<std::int32_t, float, std::string>;

  template <class T>
  const T* Find(std::string_view key) const;
  void Set(std::string_view key, Value value);
  void Load();

  const std::filesystem::path _file;
  std::map<std::string, Value, std::less<>> _values;
  /// Why the file can't be read: then it is not written either, so that nothing in it is lost.
  std::error_code _unreadable;
  bool _has_changed = false;
};

}  // namespace Engine
