#pragma once

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>

#include "core/signals/signal_bus.h"

namespace Pennoro::Core::Commands {

/// The commands that one signal starts, in the order they were bound.
template <class... Args>
class Binding {
 public:
  /// `TCommand` is made from the signal's arguments and has an `Execute()`. A command that goes on
  /// after `Execute` has to keep itself alive.
  template <class TCommand>
  Binding& To() {
    if (std::ranges::find(_commands, &Execute<TCommand>) == _commands.end()) {
      _commands.push_back(&Execute<TCommand>);
    }
    return *this;
  }

  /// Commands that are bound while this runs are executed from the next signal on.
  void ExecuteAll(const Args&... args) const {
    const auto count = _commands.size();
    for (std::size_t i = 0; i < count; ++i) _commands[i](args...);
  }

 private:
  template <class TCommand>
  static void Execute(const Args&... args) {
    std::make_shared<TCommand>(args...)->Execute();
  }

  std::vector<void (*)(const Args&...)> _commands;
};

/// Starts a new command whenever its signal is emitted, as long as the map lives.
///
///     commands.Map<LoginSignal>().To<LoginTaskChain>();
class SignalCommandMap {
 public:
  template <class TSignal>
  auto& Map() {
    return BindingOf(Signals::SignalBus::Get<TSignal>());
  }

 private:
  template <class... Args>
  Binding<Args...>& BindingOf(Signals::Signal<Args...>& signal) {
    auto& known = _bindings[&signal];
    if (!known) {
      auto binding = std::make_shared<Binding<Args...>>();
      _reactions +=
          signal.AddBaseListener([binding](const Args&... args) { binding->ExecuteAll(args...); });
      known = std::move(binding);
    }
    return *static_cast<Binding<Args...>*>(known.get());
  }

  std::unordered_map<const void*, std::shared_ptr<void>> _bindings;
  Engine::Lifetime _reactions;
};

}  // namespace Pennoro::Core::Commands
