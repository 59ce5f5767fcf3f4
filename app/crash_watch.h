#pragma once

#include <optional>

#include "engine/device/crash_record.h"
#include "engine/runtime/current.h"

namespace Glintara {

/// Sees to it that the next start knows when a fault ends this run, and makes what the last one has
/// left the current `CrashRecord`: the log, the crash reports and the analytics tell of it.
class CrashWatch {
 public:
  CrashWatch();

 private:
  const std::optional<Engine::CrashRecord> _last;
  std::optional<Engine::MakeCurrent<const Engine::CrashRecord>> _current;
};

}  // namespace Glintara
