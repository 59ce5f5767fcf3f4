#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {
class KeyValueStore;
}  // namespace Engine

namespace Qorvel::Core::Util {

/// Small values that packages and the game keep: accounts, tokens, flags. They are in a
/// `KeyValueStore`, which knows fewer types. What is missing, of another type or unreadable gives
/// the fallback. For the main thread.
class Preferences {
 public:
  /// In the current store. All keys get this ending there: others with the same names aren't found.
  explicit Preferences(std::string ending = {});
  explicit Preferences(Engine::KeyValueStore& store) : _store(store) {}

  std::int32_t GetInt(std::string_view key, std::int32_t fallback = 0) const;
  std::int64_t GetLong(std::string_view key, std::int64_t fallback = 0) const;
  float GetFloat(std::string_view key, float fallback = 0) const;
  double GetDouble(std::string_view key, double fallback = 0) const;
  bool GetBool(std::string_view key, bool fallback = false) const;
  std::string GetString(std::string_view key, std::string_view fallback = {}) const;

  // Nothing is stored under an empty key.
  void SetInt(std::string_view key, std::int32_t value);
  void SetLong(std::string_view key, std::int64_t value);
  void SetFloat(std::string_view key, float value);
  void SetDouble(std::string_view key, double value);
  void SetBool(std::string_view key, bool value);
  void SetString(std::string_view key, std::string value);

  bool HasKey(std::string_view key) const;
  void DeleteKey(std::string_view key);
  void DeleteAll();

  /// See `KeyValueStore::WasDamaged`.
  bool WereDamaged() const;
  bool IsChanged() const;
  void Save();
  void SaveNow();

 private:
  std::string Full(std::string_view key) const { return std::string(key) + _ending; }

  Engine::KeyValueStore& _store;
  const std::string _ending;
};

}  // namespace Qorvel::Core::Util
