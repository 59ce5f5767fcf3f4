#pragma once

#include "core/signals/signal.h"

namespace Pennoro::Core::Signals {

/// The one signal of each type, from its first use to the end of the program.
class SignalBus {
 public:
  template <class TSignal>
  static TSignal& Get() {
    static auto& signal =
        *new TSignal;  // never destroyed: it may be emitted while the program ends
    return signal;
  }
};

}  // namespace Pennoro::Core::Signals
