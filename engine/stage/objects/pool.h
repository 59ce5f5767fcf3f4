#pragma once

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/runtime/console.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/objects/template.h"

namespace Engine {

/// Objects that come and go too often to be made anew each time. `T` is `Object`, or the component
/// of theirs that matters. Objects that wait in the pool are destroyed with it.
///
/// An object comes back to the place, turn and scale that its layout gives it. What else a use may
/// have changed, its components put right in `OnEnable`.
template <class T = Object>
class Pool {
 public:
  static constexpr std::size_t NoLimit = std::numeric_limits<std::size_t>::max();

  /// `ready` are made at once, and no more than `limit` are kept waiting.
  Pool(Template made_from, Object& parent, std::size_t ready = 0, std::size_t limit = NoLimit)
      : _template(std::move(made_from)), _parent(parent), _limit(limit) {
    while (_waiting.size() < ready) _waiting.push_back(Make());
  }
  Pool(Pool&&) noexcept = default;
  Pool& operator=(Pool&& other) noexcept {
    std::swap(_template, other._template);
    std::swap(_parent, other._parent);
    std::swap(_placement, other._placement);
    std::swap(_limit, other._limit);
    std::swap(_waiting, other._waiting);
    return *this;
  }
  ~Pool() {
    for (const Ref<T>& waiting : _waiting) {
      if (waiting) ObjectOf(*waiting).DestroyNow();
    }
  }

  /// The object isn't active yet: put it where it belongs first.
  T& Take() {
    while (!_waiting.empty()) {
      const Ref<T> next = _waiting.back();
      _waiting.pop_back();
      if (next) return *next;
    }
    return Make();
  }

  /// Hides it. A second return is an error, which is logged and does no harm.
  void Return(T& used) {
    Object& object = ObjectOf(used);
    if (std::ranges::find(_waiting, Ref<T>(used)) != _waiting.end()) {
      return Console::Error(object.Name() + " has been returned to its pool twice.");
    }
    object.SetActive(false);
    object.SetPlacement(_placement);
    if (_waiting.size() >= _limit) return object.Destroy();
    _waiting.push_back(used);
  }

 private:
  T& Make() {
    Object& made = _template.MakeHidden(*_parent);
    _placement = made.GetPlacement();
    if constexpr (std::is_same_v<T, Object>) {
      return made;
    } else {
      if (T* component = made.Get<T>()) return *component;
      throw std::logic_error(made.Name() + " has not the component that its pool is for.");
    }
  }

  static Object& ObjectOf(T& pooled) {
    if constexpr (std::is_same_v<T, Object>) {
      return pooled;
    } else {
      return pooled.Owner();
    }
  }

  Template _template;
  Ref<Object> _parent;
  Placement _placement;
  std::size_t _limit;
  std::vector<Ref<T>> _waiting;
};

}  // namespace Engine
