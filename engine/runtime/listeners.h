#pragma once

#include <algorithm>
#include <functional>
#include <limits>
#include <list>
#include <memory>
#include <utility>

#include "engine/runtime/console.h"
#include "engine/runtime/lifetime.h"

namespace Engine {

/// Functions that are called together, in the order in which they were added. What one of them does
/// is never the trouble of the others, nor of whoever calls them: a listener may throw, remove
/// itself or others, add new ones, which are first called the next time, and even destroy the list.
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

  /// When the handle has ended, the listener is never called again, so the objects that it uses may
  /// be destroyed.
  Handle Add(Function function) {
    const auto now = ++_list->now;
    _list->entries.push_back({now, Never, std::move(function)});
    return Handle(_list, now);
  }

  /// Removes a listener. Calls that are already running still reach it.
  void Remove(Handle handle) {
    if (handle.IsOf(*_list)) _list->Remove(handle.Release(), ++_list->now);
  }
  /// Removes all listeners in the same way.
  void Clear() {
    const auto now = ++_list->now;
    for (auto& entry : _list->entries) entry.removed = std::min(entry.removed, now);
    _list->Tidy();
  }

  /// What a listener throws is reported on the console. False when one has destroyed the list, and
  /// perhaps the caller with it.
  bool Call(Args... args) const {
    return CallEach([&](const Function& listener) { RunGuarded(listener, args...); });
  }
  /// The same, but what a listener throws ends the call and reaches the caller.
  bool CallUnguarded(Args... args) const {
    return CallEach([&](const Function& listener) { listener(args...); });
  }

  bool IsEmpty() const {
    return std::ranges::none_of(_list->entries,
                                [](const Entry& entry) { return entry.removed == Never; });
  }

 private:
  bool CallEach(const auto& call) const {
    List& list = *_list;
    const CallScope scope(list);
    const auto now = ++list.now;
    for (auto& entry : list.entries) {
      if (entry.added > now) break;
      if (entry.removed > now) call(entry.function);
    }
    return !list.self;
  }

  static constexpr auto Never = std::numeric_limits<std::uint64_t>::max();

  /// `added` and `removed` are numbers from one counter of additions, removals and calls. They tell
  /// each call which listeners it has to reach.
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
    std::shared_ptr<List>
        self;  // set when the list was destroyed during a call, which then deletes this

    void EndHandle(std::uint64_t added) override { Remove(added, 0); }

    void Remove(std::uint64_t added, std::uint64_t removed) {
      const auto entry = std::ranges::find(entries, added, &Entry::added);
      if (entry == entries.end()) return;
      entry->removed = removed;
      Tidy();
    }

    /// Removes entries for good, but not while listeners are called.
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
