#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace Engine {

/// What hands out handles: a list of listeners, a set of timers, the tweens.
class HandleOwner {
 public:
  virtual void EndHandle(std::uint64_t id) = 0;

 protected:
  ~HandleOwner() = default;
};

/// Ends what it stands for (a listener, a timer, a pending request) when it goes. It may outlive
/// the owner, and costs no allocation.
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

  /// False when it has ended, too.
  bool IsOf(const HandleOwner& owner) const { return _owner.lock().get() == &owner; }

  /// Lets go without ending: what it stood for now lasts as long as its owner, which knows it by
  /// this number.
  std::uint64_t Release() {
    _owner.reset();
    return _id;
  }

 private:
  std::weak_ptr<HandleOwner> _owner;
  std::uint64_t _id = 0;
};

/// Everything that has to end together: `_shown += bus.Add(...)` in OnEnable, `_shown.Clear()` in
/// OnDisable.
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
