#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/runtime/lifetime.h"

namespace Engine {

/// Functions that are called together, in the order they were added. A listener may remove itself
/// or others, add new ones (heard from the next call on) and even destroy the list while it is
/// called. For one thread at a time.
template <class... Args>
class Listeners {
 public:
  using Function = std::function<void(Args...)>;

  Handle Add(Function function) {
    auto id = ++_list->last_id;
    auto& target = _list->calls > 0 ? _list->added : _list->entries;
    target.push_back({id, std::move(function)});
    return Handle(_list, id);
  }

  void Call(Args... args) const {
    const auto list = _list;
    const CallScope scope(*list);
    for (auto& entry : list->entries) {
      if (entry.id != 0) entry.function(args...);
    }
  }

  bool IsEmpty() const { return _list->entries.empty() && _list->added.empty(); }

 private:
  struct Entry {
    std::uint64_t id;  // 0 once removed
    Function function;
  };

  struct List final : HandleOwner {
    std::vector<Entry> entries;
    std::vector<Entry> added;
    std::uint64_t last_id = 0;
    int calls = 0;

    void EndHandle(std::uint64_t id) override {
      const auto has_id = [id](const Entry& entry) { return entry.id == id; };
      if (calls == 0) {
        std::erase_if(entries, has_id);
        return;
      }
      auto entry = std::find_if(entries.begin(), entries.end(), has_id);
      if (entry != entries.end()) entry->id = 0;
      std::erase_if(added, has_id);
    }
  };

  /// Entries stay in place while they are called; the list is put in order after the last call.
  struct CallScope {
    explicit CallScope(List& called) : list(called) { ++list.calls; }
    ~CallScope() {
      if (--list.calls > 0) return;
      std::erase_if(list.entries, [](const Entry& entry) { return entry.id == 0; });
      std::move(list.added.begin(), list.added.end(), std::back_inserter(list.entries));
      list.added.clear();
    }
    List& list;
  };

  std::shared_ptr<List> _list = std::make_shared<List>();
};

}  // namespace Engine
