#pragma once

#include <functional>

#include "engine/runtime/clock.h"
#include "engine/runtime/console.h"

namespace Glintara::Servers {

/// For what has to be booked by itself. While that fails, as on a full disk, it is tried again each
/// second, and everything else goes on.
class Retry {
 public:
  /// False when it isn't booked yet.
  bool Book(Engine::Seconds now, const std::function<void()>& booking) {
    if (now < _next) return false;
    _next = now + Engine::Seconds(1);
    Engine::RunGuarded([&] {
      booking();
      _next = now;
    });
    return _next == now;
  }

 private:
  Engine::Seconds _next{0};
};

}  // namespace Glintara::Servers
