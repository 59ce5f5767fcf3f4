#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <mutex>
#include <utility>

namespace Qorvel::Core::Util {

/// A map that loads a value when it is asked for the first time, and keeps it while there is room.
/// For any thread. Only one value is loaded at a time; loading may ask for other keys.
template <class Key, class Value>
class AutoCache {
 public:
  AutoCache(std::function<Value(const Key&)> load, std::size_t capacity)
      : _load(std::move(load)), _capacity(capacity) {}

  std::size_t Capacity() const { return _capacity; }

  Value GetOrCache(const Key& key) {
    const std::scoped_lock lock(_mutex);
    if (const auto found = _entries.find(key); found != _entries.end()) return found->second;
    Value value = _load(key);
    if (_entries.size() < _capacity) _entries.emplace(key, value);
    return value;
  }

  void Flush() {
    const std::scoped_lock lock(_mutex);
    _entries.clear();
  }

  /// What is kept now.
  std::map<Key, Value> Entries() const {
    const std::scoped_lock lock(_mutex);
    return _entries;
  }

 private:
  const std::function<Value(const Key&)> _load;
  const std::size_t _capacity;
  mutable std::recursive_mutex _mutex;
  std::map<Key, Value> _entries;
};

}  // namespace Qorvel::Core::Util
