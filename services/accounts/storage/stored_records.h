/*
 * Keeps a list of records as a JSON array in one encrypted preference. Put and Remove read the
 * whole array, find an element, change it and write everything back, while Read turns the elements
 * into records. Changes work on the raw elements rather than on parsed records, which is why
 * entries that don't parse survive a write. Nothing is cached, so two writers that overlap need a
 * lock around them.
 */
#pragma once

#include <algorithm>
#include <concepts>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/json/json.h"
#include "core/json/parse_exception.h"
#include "core/json/record_json.h"
#include "services/accounts/storage/secret_preferences.h"

namespace Qorvel::Authentication {

/// A list of records in encrypted preferences. Unreadable records are skipped, but stay in the
/// list. For the main thread.
template <class T>
class StoredRecords {
 public:
  StoredRecords(std::shared_ptr<SecretPreferences> preferences, std::string key)
      : _preferences(std::move(preferences)), _key(std::move(key)) {}

  std::vector<T> Read() const {
    std::vector<T> records;
    for (const auto& element : ReadElements()) {
      if (auto record = ToRecord(element)) records.push_back(*std::move(record));
    }
    return records;
  }

  /// Replaces the first record for which `is_old` is true, or else appends.
  void Put(const T& record, std::predicate<const T&> auto is_old) {
    auto elements = ReadElements();
    const auto old = Find(elements, is_old);
    auto element = Core::JsonUtil::Json::Deserialize(ToJson(record));
    if (old == elements.end()) {
      elements.push_back(std::move(element));
    } else {
      *old = std::move(element);
    }
    Write(std::move(elements));
  }

  // Removes the first match only. Without a match nothing is written.
  void Remove(std::predicate<const T&> auto is_old) {
    auto elements = ReadElements();
    const auto old = Find(elements, is_old);
    if (old == elements.end()) return;
    elements.erase(old);
    Write(std::move(elements));
  }
  // Drops the whole preference, and with it the unreadable elements that Put and Remove keep.
  void Clear() { _preferences->Delete(_key); }

  /// There were records, but the list can't be read any more.
  bool AreLost() const { return _preferences->HasLost(_key); }

 private:
  static std::optional<T> ToRecord(const Core::JsonUtil::JsonValue& element) {
    try {
      auto record = FromJson<T>(Core::JsonUtil::Json::Serialize(element));
      // T must have IsComplete. An incomplete record counts as unreadable: Read skips it, and Put
      // appends a new one instead of replacing it.
      if (record && record->IsComplete()) return record;
    } catch (const Core::JsonUtil::ParseException&) {
    }
    return {};
  }

  // Returns a position in the caller's array, valid until that array grows or shrinks. An
  // unreadable element never reaches `is_old`.
  static auto Find(Core::JsonUtil::JsonArray& elements, auto& is_old) {
    return std::ranges::find_if(elements, [&](const auto& element) {
      const auto record = ToRecord(element);
      return record && is_old(*record);
    });
  }

  Core::JsonUtil::JsonArray ReadElements() const {
    const auto text = _preferences->Get(_key);
    if (!text) return {};
    auto list = Core::JsonUtil::Json::Deserialize(*text);
    if (auto* elements = list.template As<Core::JsonUtil::JsonArray>()) return std::move(*elements);
    // JSON that is not an array is moved aside before the empty list is returned, or else the next
    // Write would overwrite it.
    _preferences->KeepAside(_key);
    return {};
  }

  void Write(Core::JsonUtil::JsonArray elements) {
    _preferences->Set(_key, Core::JsonUtil::Json::Serialize(std::move(elements)));
  }

  const std::shared_ptr<SecretPreferences> _preferences;
  const std::string _key;
};

}  // namespace Qorvel::Authentication
