#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <type_traits>
#include <vector>

namespace Engine {

/// The life of an object: others can ask whether it has ended even when its memory is gone. For the
/// main thread.
class Life {
 public:
  /// A life that has ended.
  constexpr Life() = default;

  static Life Begin();
  /// Ends this life for all copies. To be called once.
  void End();

  bool IsOver() const { return _place == Nowhere || numbers[_place] != _number; }

  friend bool operator==(Life, Life) = default;

 private:
  static constexpr std::uint32_t Nowhere = ~0u;

  static std::vector<std::uint32_t> numbers;  // of the life that each place has now, or will have
  static std::vector<std::uint32_t> free_places;

  std::uint32_t _place = Nowhere;
  std::uint32_t _number = 0;
};

/// Points to an object or a component, and reads as empty once that is destroyed. Two words that
/// can be copied freely.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : _target(target), _life(target ? target->GetLife() : Life()) {}
  Ref(T& target) : Ref(&target) {}
  template <class Other>
    requires std::convertible_to<Other*, T*>
  Ref(const Ref<Other>& other) : Ref(other.Get()) {}

  T* Get() const { return _target && !_life.IsOver() ? _target : nullptr; }
  explicit operator bool() const { return Get() != nullptr; }

  /// Throws std::logic_error when there is nothing.
  T& operator*() const {
    if (T* target = Get()) return *target;
    throw std::logic_error(_target ? "It has been destroyed." : "The reference is empty.");
  }
  T* operator->() const { return &**this; }

  friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }

 private:
  T* _target = nullptr;
  Life _life;
};

}  // namespace Engine
