#pragma once

#include <algorithm>
#include <functional>
#include <limits>
#include <list>
#include <memory>
#include <utility>

#include "engine/runtime/lifetime.h"

namespace Engine {

/// Functions that are called together, in the order they were added. A listener may end itself or
/// others, add new ones (heard from the next call on) and even destroy the list while it is called.
/// For one thread at a time.
template <class... Args>
class Listeners {
 public:
  using Function = std::function<void(Args...)>;

  Listeners() = default;
  ~Listeners() {
    if (_list->calls > 0) _list->self = _list;
  }
  Listeners(const Listeners&) = delete;
  Listeners& operator=(const Listeners&) = delete;

  /// Once the handle has ended, the listener is never called again: what it uses may be gone.
  Handle Add(Function function) {
    const auto now = ++_list->now;
    _list->entries.push_back({now, Never, std::move(function)});
    return Handle(_list, now);
  }

  /// Removes a listener from the next call on; running calls still reach it.
  void Remove(Handle handle) {
    if (handle.IsOf(*_list)) _list->Remove(handle.Release(), ++_list->now);
  }
  /// The same for all.
  void Clear() {
    const auto now = ++_list->now;
    for (auto& entry : _list->entries) entry.removed = std::min(entry.removed, now);
    _list->Tidy();
  }

  /// False when a listener has destroyed the list.
  bool Call(Args... args) const {
    List& list = *_list;
    const CallScope scope(list);
    const auto now = ++list.now;
    for (auto& entry : list.entries) {
      if (entry.added > now) break;
      if (entry.removed > now) entry.function(args...);
    }
    return !list.self;
  }

  bool IsEmpty() const {
    return std::ranges::none_of(_list->entries,
                                [](const Entry& entry) { return entry.removed == Never; });
  }

 private:
  static constexpr auto Never = std::numeric_limits<std::uint64_t>::max();

  /// Times count additions, removals and calls; so each call knows whom it reaches.
  struct Entry {
    std::uint64_t added;
    std::uint64_t removed;
    Function function;
  };

  struct List final : HandleOwner {
    std::list<Entry> entries;
    std::uint64_t now = 0;
    int calls = 0;
    bool is_tidy = true;
    std::shared_ptr<List> self;  // when the last call has to take it along

    void EndHandle(std::uint64_t added) override { Remove(added, 0); }

    void Remove(std::uint64_t added, std::uint64_t removed) {
      const auto entry = std::ranges::find(entries, added, &Entry::added);
      if (entry == entries.end()) return;
      entry->removed = removed;
      Tidy();
    }

    /// Entries stay in place while they are called.
    void Tidy() {
      is_tidy = calls == 0;
      if (is_tidy) entries.remove_if([](const Entry& entry) { return entry.removed != Never; });
    }
  };

  struct CallScope {
    explicit CallScope(List& called) : list(called) { ++list.calls; }
    ~CallScope() {
      if (--list.calls > 0) return;
      if (!list.is_tidy) list.Tidy();
      const auto last = std::move(list.self);
    }
    List& list;
  };

  const std::shared_ptr<List> _list = std::make_shared<List>();
};

}  // namespace Engine
