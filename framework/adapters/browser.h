#pragma once

#include <functional>
#include <string>
#include <utility>

#include "engine/runtime/current.h"
#include "engine/runtime/task.h"

namespace Qtr::Web {

/// The player's web browser.
class Browser {
 public:
  /// Ends with false when nothing has opened.
  using Show = std::function<Engine::Task<bool>(std::string address)>;

  static const Browser& Current() { return *Engine::current<const Browser>; }

  /// The device's own, unless `show` is another.
  explicit Browser(Show show = ShowOnDevice) : _show(std::move(show)) {}

  /// Opens http and https addresses. Others could start any program: they are only logged. Ends
  /// with false when there is no browser that shows the page.
  Engine::Task<bool> Open(std::string address) const;

  /// To the clipboard, for players who open the page elsewhere.
  static void Copy(const std::string& address);

 private:
  static Engine::Task<bool> ShowOnDevice(std::string address);

  const Show _show;
  Engine::MakeCurrent<const Browser> _current{*this};
};

}  // namespace Qtr::Web
