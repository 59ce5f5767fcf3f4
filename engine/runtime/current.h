#pragma once

#include <atomic>

namespace Engine {

/// The object of this type that the whole program uses, or null.
template <class T>
inline std::atomic<T*> current = nullptr;

/// Makes an object the current one of its type. When this is destroyed, the previous one is current
/// again.
template <class T>
class MakeCurrent {
 public:
  explicit MakeCurrent(T& object) : _previous(current<T>.exchange(&object)) {}
  ~MakeCurrent() { current<T> = _previous; }
  MakeCurrent(const MakeCurrent&) = delete;
  MakeCurrent& operator=(const MakeCurrent&) = delete;

 private:
  T* _previous;
};

}  // namespace Engine
