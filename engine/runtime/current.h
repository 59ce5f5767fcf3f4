#pragma once

#include <atomic>
#include <mutex>
#include <typeinfo>

namespace Engine {

namespace Detail {
/// Ends the program, and says what was missing.
[[noreturn]] void EndWithoutCurrent(const std::type_info& type);
}  // namespace Detail

template <class T>
class CurrentPointer : public std::atomic<T*> {
 public:
  using std::atomic<T*>::operator=;

  T& operator*() const {
    T* object = this->load();
    if (!object) Detail::EndWithoutCurrent(typeid(T));
    return *object;
  }
};

/// The object of this type that the whole program uses, or null.
template <class T>
inline constinit CurrentPointer<T> current;

/// Makes an object the current one of its type, for as long as this lives and nothing newer does.
template <class T>
class MakeCurrent {
 public:
  explicit MakeCurrent(T& object) : _object(object) {
    const std::scoped_lock lock(_mutex);
    _older = _newest;
    _newest = this;
    current<T> = &object;
  }
  ~MakeCurrent() {
    const std::scoped_lock lock(_mutex);
    MakeCurrent** link = &_newest;
    while (*link != this) link = &(*link)->_older;
    *link = _older;
    current<T> = _newest ? &_newest->_object : nullptr;
  }
  MakeCurrent(const MakeCurrent&) = delete;
  MakeCurrent& operator=(const MakeCurrent&) = delete;

 private:
  static inline std::mutex _mutex;
  static inline MakeCurrent* _newest = nullptr;

  T& _object;
  MakeCurrent* _older;
};

}  // namespace Engine
