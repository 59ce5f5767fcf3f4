#pragma once

#include <atomic>

namespace Engine {

/// Makes an object the program's current one of its kind until this goes; then the previous one is
/// current again. `T` keeps the pointer: `static std::atomic<T*> current`.
template <class T>
class MakeCurrent {
 public:
  explicit MakeCurrent(T& object) : _previous(T::current.exchange(&object)) {}
  ~MakeCurrent() { T::current = _previous; }
  MakeCurrent(const MakeCurrent&) = delete;
  MakeCurrent& operator=(const MakeCurrent&) = delete;

 private:
  T* _previous;
};

}  // namespace Engine
