#pragma once

#include <any>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

/// Parts of the program that only some builds have, found by their full name. A part registers
/// itself when the program starts. For any thread.
namespace Qorvel::Core::Util::ReflectionHelper {

/// Makes a part, and returns it as its base class `T`.
template <class T, class... Arguments>
using Factory = std::function<std::unique_ptr<T>(Arguments...)>;

/// `part` is a `Factory` for the type with this name, a static function, or the value of a static
/// property:
///
///     Register("Shop.BigScreen", Factory<Screen, int>([](int width) { ... }));
///     Register("Shop.BigScreen.Widen", std::function<void(int)>([](int by) { ... }));
///     Register("Shop.BigScreen.Title", std::string("Welcome"));
void Register(std::string name, std::any part);
/// Empty when there is none.
std::any Find(std::string_view name);

inline bool TryResolveType(std::string_view type) {
  return Find(type).has_value();
}

/// None when the type is missing, is made from other arguments or can't be made.
template <class T, class... Arguments>
std::unique_ptr<T> TryResolve(std::string_view type, Arguments... arguments) {
  const std::any part = Find(type);
  const auto* make = std::any_cast<Factory<T, Arguments...>>(&part);
  if (!make) return nullptr;
  try {
    return (*make)(std::move(arguments)...);
  } catch (const std::exception&) {
    return nullptr;
  }
}

/// Empty when it is missing or has other arguments:
/// `TryResolveStaticMethod<void(int)>("Shop.BigScreen", "Widen")`.
template <class Signature>
std::function<Signature> TryResolveStaticMethod(std::string_view type, std::string_view method) {
  const std::any part = Find(std::string(type) + '.' + std::string(method));
  const auto* function = std::any_cast<std::function<Signature>>(&part);
  return function ? *function : nullptr;
}

/// None when it is missing, and the default when it has another type.
template <class T>
std::optional<T> TryGetProperty(std::string_view type, std::string_view property) {
  const std::any part = Find(std::string(type) + '.' + std::string(property));
  if (!part.has_value()) return {};
  const auto* value = std::any_cast<T>(&part);
  return value ? *value : T();
}

}  // namespace Qorvel::Core::Util::ReflectionHelper
