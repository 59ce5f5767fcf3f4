#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace Engine {

/// The object behind a handle: a list of listeners, a set of timers, the tweens.
class HandleOwner {
 public:
  virtual void EndHandle(std::uint64_t id) = 0;

 protected:
  ~HandleOwner() = default;
};

/// Stands for a listener, a timer or a pending request, and ends it when the handle is destroyed.
/// It may live longer than its owner, and needs no memory of its own.
class [[nodiscard]] Handle {
 public:
  Handle() = default;
  Handle(std::weak_ptr<HandleOwner> owner, std::uint64_t id) : _owner(std::move(owner)), _id(id) {}
  Handle(Handle&& other) noexcept = default;
  Handle& operator=(Handle&& other) noexcept {
    if (this != &other) {
      End();
      _owner = std::move(other._owner);
      _id = other._id;
    }
    return *this;
  }
  ~Handle() { End(); }

  void End() {
    if (auto owner = std::exchange(_owner, {}).lock()) owner->EndHandle(_id);
  }

  /// Also false when the handle has ended.
  bool IsOf(const HandleOwner& owner) const { return _owner.lock().get() == &owner; }

  /// Gives up the handle without ending anything: the listener or timer now lasts as long as its
  /// owner. Returns the number by which the owner knows it.
  std::uint64_t Release() {
    _owner.reset();
    return _id;
  }

 private:
  std::weak_ptr<HandleOwner> _owner;
  std::uint64_t _id = 0;
};

/// Handles that end together: `_shown += bus.Add(...)` in `OnEnable`, `_shown.Clear()` in
/// `OnDisable`.
class Lifetime {
 public:
  Lifetime& operator+=(Handle handle) {
    _handles.push_back(std::move(handle));
    return *this;
  }

  /// Ends all, newest first.
  void Clear() {
    auto ending = std::exchange(_handles, {});
    while (!ending.empty()) ending.pop_back();
  }

  Lifetime() = default;
  Lifetime(Lifetime&&) noexcept = default;
  Lifetime& operator=(Lifetime&&) = delete;
  ~Lifetime() { Clear(); }

 private:
  std::vector<Handle> _handles;
};

}  // namespace Engine
