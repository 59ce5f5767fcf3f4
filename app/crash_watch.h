#pragma once

#include <optional>

#include "engine/device/crash_record.h"
#include "engine/runtime/current.h"

namespace Glintara {

/// From now on, a fault that ends this run leaves a record for the next start.
void WatchForCrashes();

/// Makes what a fault has left of the last run the current `CrashRecord`: the log, the crash
/// reports and the analytics tell of it, once.
class LastCrash {
 public:
  LastCrash();

 private:
  const std::optional<Engine::CrashRecord> _record;
  std::optional<Engine::MakeCurrent<const Engine::CrashRecord>> _current;
};

}  // namespace Glintara
