#pragma once

#include <functional>
#include <string>
#include <utility>

#include "engine/runtime/current.h"

namespace Qtr::Web {

/// The player's web browser.
class Browser {
 public:
  using Show = std::function<void(const std::string& address)>;

  static const Browser& Current() { return *Engine::current<const Browser>; }

  /// The device's own, unless `show` is another.
  explicit Browser(Show show = ShowOnDevice) : _show(std::move(show)) {}

  /// Opens http and https addresses. Others could start any program: they are only logged.
  void Open(const std::string& address) const;

 private:
  static void ShowOnDevice(const std::string& address);

  const Show _show;
  Engine::MakeCurrent<const Browser> _current{*this};
};

}  // namespace Qtr::Web
