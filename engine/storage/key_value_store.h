#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <system_error>
#include <variant>

#include "engine/runtime/current.h"

namespace Engine {

/// Small values that last between launches, in one file that only its owner can read. A key holds
/// one value, a number or a text; asked for as another type, it reads as absent.
///
/// Changes are seen at once. They are saved when the program goes to the background and when it
/// ends; call `Save` for what must not even get lost in a crash. For the main thread.
class KeyValueStore {
 public:
  /// The one that the program keeps its values in. Only one store may use a file.
  static KeyValueStore& Current() { return *current<KeyValueStore>; }

  /// Without a file, the values are gone when the store goes.
  explicit KeyValueStore(std::filesystem::path file = {});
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

  /// The file was damaged when it was read. It is kept aside, and what could be read of it is here.
  bool WasDamaged() const { return _was_damaged; }

  /// Whether there are changes that the file doesn't hold yet.
  bool HasChanged() const { return _changes != _file->saved_changes; }
  /// Writes the changes on a worker, so that no frame has to wait for the disk. If it fails, the
  /// log says why, the file stays as it was, and the next call tries again.
  void Save();
  /// The same, but the file is written when it returns.
  void SaveNow();

 private:
  using Value = std::variant<std::int32_t, float, std::string>;

  template <class T>
  const T* Find(std::string_view key) const;
  void Set(std::string_view key, Value value);
  void Load();
  std::string Text() const;

  /// Workers may still be writing it when the store has gone.
  struct File {
    void Replace(std::string_view text, std::uint64_t changes);

    const std::filesystem::path path;
    /// Why it can't be read. Then it isn't written either, so that nothing in it is lost.
    std::error_code unreadable;
    std::mutex mutex;
    std::atomic<std::uint64_t> saved_changes = 0;
  };

  const std::shared_ptr<File> _file;
  std::map<std::string, Value, std::less<>> _values;
  std::uint64_t _changes = 0;
  bool _was_damaged = false;
};

}  // namespace Engine
