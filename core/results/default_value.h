#pragma once

#include <concepts>
#include <stdexcept>

namespace Qorvel::Core::Util {

/// What reading a value gives where there is none.
template <class T>
T DefaultValue() {
  if constexpr (std::default_initializable<T>) {
    return T{};
  } else {
    throw std::logic_error("There is no value, and its type has no default.");
  }
}

/// The same one for everybody, to hand out references to.
template <class T>
const T& SharedDefaultValue() {
  static const T value = DefaultValue<T>();
  return value;
}

}  // namespace Qorvel::Core::Util
