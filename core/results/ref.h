#pragma once

#include <utility>

namespace Qorvel::Core::Util {

/// Holds a value that is set later, and knows whether it has been set.
template <class T>
class Ref {
 public:
  const T& Value() const { return _value; }
  void SetValue(T value) {
    _value = std::move(value);
    _is_set = true;
  }
  bool IsSet() const { return _is_set; }

 private:
  T _value{};
  bool _is_set = false;
};

}  // namespace Qorvel::Core::Util
