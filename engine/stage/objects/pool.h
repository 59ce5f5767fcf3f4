#pragma once

#include <algorithm>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/runtime/console.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/objects/template.h"

namespace Engine {

/// Objects that come and go too often to be made anew each time. `T` is `Object`, or the component
/// of theirs that matters. What waits in the pool goes with it.
template <class T = Object>
class Pool {
 public:
  Pool(Template made_from, Object& parent) : _template(std::move(made_from)), _parent(parent) {}
  Pool(Pool&&) noexcept = default;
  Pool& operator=(Pool&& other) noexcept {
    std::swap(_template, other._template);
    std::swap(_parent, other._parent);
    std::swap(_waiting, other._waiting);
    return *this;
  }
  ~Pool() {
    for (const Ref<T>& waiting : _waiting) {
      if (waiting) ObjectOf(*waiting).DestroyNow();
    }
  }

  /// Not active yet: put it where it belongs first.
  T& Take() {
    while (!_waiting.empty()) {
      const Ref<T> next = _waiting.back();
      _waiting.pop_back();
      if (next) return *next;
    }
    Object& made = _template.MakeHidden(*_parent);
    if constexpr (std::is_same_v<T, Object>) {
      return made;
    } else {
      if (T* component = made.Get<T>()) return *component;
      throw std::logic_error(made.Name() + " has not the component that its pool is for.");
    }
  }

  /// Hides it. A second return is an error, which is logged and does no harm.
  void Return(T& used) {
    Object& object = ObjectOf(used);
    if (std::ranges::find(_waiting, Ref<T>(used)) != _waiting.end()) {
      return Console::Error(object.Name() + " has been returned to its pool twice.");
    }
    object.SetActive(false);
    _waiting.push_back(used);
  }

 private:
  static Object& ObjectOf(T& pooled) {
    if constexpr (std::is_same_v<T, Object>) {
      return pooled;
    } else {
      return pooled.Owner();
    }
  }

  Template _template;
  Ref<Object> _parent;
  std::vector<Ref<T>> _waiting;
};

}  // namespace Engine
