#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "engine/runtime/console.h"
#include "engine/runtime/lifetime.h"
#include "engine/runtime/running_calls.h"

namespace Engine {

/// Listeners that any thread may call, add and remove, even while they are called. What one of them
/// throws is reported on the console. Ending a handle waits until no other thread is inside the
/// listener, so don't hold a lock there that the listener needs.
template <class... Args>
class SharedListeners {
 public:
  using Function = std::function<void(Args...)>;

  Handle Add(Function function) {
    const std::scoped_lock lock(_list->mutex);
    auto entries = std::make_shared<Entries>(*_list->entries);
    entries->push_back(std::make_shared<Entry>(++_list->last_id, std::move(function)));
    _list->entries = std::move(entries);
    return Handle(_list, _list->last_id);
  }

  void Call(Args... args) const {
    const auto entries = _list->Now();
    for (const auto& entry : *entries) {
      if (const RunningCalls::Scope call{entry->calls}) RunGuarded(entry->function, args...);
    }
  }

 private:
  struct Entry {
    Entry(std::uint64_t id_, Function function_) : id(id_), function(std::move(function_)) {}
    const std::uint64_t id;
    const Function function;
    RunningCalls calls;
  };
  using Entries = std::vector<std::shared_ptr<Entry>>;

  /// `entries` is replaced, never changed, so that calls can go through it without the lock.
  struct List final : HandleOwner {
    std::mutex mutex;
    std::shared_ptr<const Entries> entries = std::make_shared<Entries>();
    std::uint64_t last_id = 0;

    std::shared_ptr<const Entries> Now() {
      const std::scoped_lock lock(mutex);
      return entries;
    }

    void EndHandle(std::uint64_t id) override {
      if (const auto entry = Take(id)) entry->calls.End();
    }

    std::shared_ptr<Entry> Take(std::uint64_t id) {
      const std::scoped_lock lock(mutex);
      auto kept = std::make_shared<Entries>(*entries);
      const auto found = std::ranges::find(*kept, id, &Entry::id);
      if (found == kept->end()) return nullptr;
      auto taken = std::move(*found);
      kept->erase(found);
      entries = std::move(kept);
      return taken;
    }
  };

  std::shared_ptr<List> _list = std::make_shared<List>();
};

}  // namespace Engine
