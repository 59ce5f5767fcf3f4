#pragma once

#include <functional>
#include <utility>

#include "engine/runtime/shared_listeners.h"

namespace Qorvel::Core::Util {

/// Tells listeners when a property of an object has changed. `Property` names the properties: an
/// enumeration, or texts.
///
///     void SetCoins(int coins) { _changes.TryNotifyPropertyUpdated(_coins, coins, Field::Coins); }
template <class Property>
class PropertyUpdatedNotifier {
 public:
  Engine::Handle OnPropertyUpdated(std::function<void(const Property&)> listener) {
    return _listeners.Add(std::move(listener));
  }

  /// Sets the property, unless it has this value already. Then it returns false.
  template <class T>
  bool TryNotifyPropertyUpdated(T& current, std::type_identity_t<T> value,
                                const Property& property) {
    if (current == value) return false;
    current = std::move(value);
    NotifyPropertyUpdated(property);
    return true;
  }
  void NotifyPropertyUpdated(const Property& property) { _listeners.Call(property); }

 private:
  Engine::SharedListeners<const Property&> _listeners;
};

}  // namespace Qorvel::Core::Util
