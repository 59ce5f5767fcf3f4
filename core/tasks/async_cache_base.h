#pragma once

#include <list>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <utility>

#include "core/tasks/q_task_extensions.h"

namespace Qorvel::Core::Tasks {

/// Keeps the most recently used values of a slow source in memory. A subclass knows how to fetch a
/// value, and which of two values is newer. It must not be destroyed while it fetches. For any
/// thread.
template <class TKey, class TValue>
class AsyncCacheBase {
 public:
  using Keys = std::set<TKey>;
  using Values = std::map<TKey, TValue>;

  static constexpr int DefaultMax = 1024;

  explicit AsyncCacheBase(int max = DefaultMax) : _max(static_cast<std::size_t>(max)) {}
  virtual ~AsyncCacheBase() = default;

  int Count() const {
    const std::scoped_lock lock(_mutex);
    return static_cast<int>(_entries.size());
  }

  /// From memory, otherwise from the source. Empty when the source has no such value.
  Engine::Task<std::optional<TValue>> Get(const TKey& key) {
    using Found = std::optional<TValue>;
    if (auto cached = GetDirect(key)) return Engine::Task<Found>::Done(std::move(cached));
    return QTaskExtensions::CallbackOrForwardErrors(
        Fetch(key), [this, key](const Engine::Task<Found>& fetched) -> Found {
          if (!fetched.Result()) return {};
          return Store(key, *fetched.Result()).second;
        });
  }
  /// Leaves out values that don't exist.
  Engine::Task<Values> Get(const Keys& keys) {
    Values found = GetDirect(keys);
    Keys missing;
    for (const auto& key : keys) {
      if (!found.contains(key)) missing.insert(key);
    }
    if (missing.empty()) return Engine::Task<Values>::Done(std::move(found));
    return QTaskExtensions::CallbackOrForwardErrors(
        Fetch(std::move(missing)), [this, found](const Engine::Task<Values>& fetched) {
          Values all = found;
          for (const auto& [key, value] : fetched.Result()) all[key] = Store(key, value).second;
          return all;
        });
  }

  /// Only looks in memory.
  std::optional<TValue> GetDirect(const TKey& key) {
    const std::scoped_lock lock(_mutex);
    const TValue* value = Use(key);
    return value ? std::optional(*value) : std::nullopt;
  }
  Values GetDirect(const Keys& keys) {
    const std::scoped_lock lock(_mutex);
    Values found;
    for (const auto& key : keys) {
      if (const TValue* value = Use(key)) found.emplace(key, *value);
    }
    return found;
  }

  /// False when the cache holds a newer value, which stays.
  bool Update(const TKey& key, TValue value) { return Store(key, std::move(value)).first; }
  /// The keys whose values were stored.
  Keys Update(const Values& values) {
    Keys stored;
    for (const auto& [key, value] : values) {
      if (Update(key, value)) stored.insert(key);
    }
    return stored;
  }

  void Evict(const TKey& key) {
    const std::scoped_lock lock(_mutex);
    const auto entry = _entries.find(key);
    if (entry == _entries.end()) return;
    _recent.erase(entry->second.place);
    _entries.erase(entry);
  }
  void EvictAll() {
    const std::scoped_lock lock(_mutex);
    _entries.clear();
    _recent.clear();
  }

 protected:
  virtual Engine::Task<std::optional<TValue>> Fetch(TKey key) = 0;
  /// Leaves out keys that don't exist.
  virtual Engine::Task<Values> Fetch(Keys keys) = 0;
  /// Whether `other` should take the place of `original`.
  virtual bool IsNewer(const TValue& original, const TValue& other) const = 0;

 private:
  struct Entry {
    typename std::list<TKey>::iterator place;
    TValue value;
  };

  TValue* Use(const TKey& key) {
    const auto entry = _entries.find(key);
    if (entry == _entries.end()) return nullptr;
    _recent.splice(_recent.begin(), _recent, entry->second.place);
    return &entry->second.value;
  }

  /// Whether `value` was stored, and the value that the cache holds now.
  std::pair<bool, TValue> Store(const TKey& key, TValue value) {
    const std::scoped_lock lock(_mutex);
    if (TValue* cached = Use(key)) {
      if (!IsNewer(*cached, value)) return {false, *cached};
      *cached = std::move(value);
      return {true, *cached};
    }
    if (_entries.size() >= _max && !_entries.empty()) {
      _entries.erase(_recent.back());
      _recent.pop_back();
    }
    _recent.push_front(key);
    return {true,
            _entries.emplace(key, Entry{_recent.begin(), std::move(value)}).first->second.value};
  }

  const std::size_t _max;
  mutable std::mutex _mutex;
  std::map<TKey, Entry> _entries;
  std::list<TKey> _recent;  // the latest first
};

}  // namespace Qorvel::Core::Tasks
