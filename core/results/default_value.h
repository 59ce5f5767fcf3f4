#pragma once

#include <concepts>
#include <stdexcept>

namespace Qorvel::Core::Util {

/// What is returned for a value that doesn't exist.
template <class T>
T DefaultValue() {
  if constexpr (std::default_initializable<T>) {
    return T{};
  } else {
    throw std::logic_error("There is no value, and its type has no default.");
  }
}

/// One shared default value, for functions that return a reference.
template <class T>
const T& SharedDefaultValue() {
  static const T value = DefaultValue<T>();
  return value;
}

}  // namespace Qorvel::Core::Util
