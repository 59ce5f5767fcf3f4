#pragma once

#include <stop_token>

#include "core/routines/routine.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/task.h"

/// The bridge between tasks and routines that run in steps. For the main thread.
namespace Qorvel::Core::Tasks::EngineTaskUtil {

/// The most routines that may run as tasks at a time; one more fails.
constexpr int MaxEngineCoroutines = 256;

/// Runs `routine` and ends as it does. Once `cancel` asks to stop, the task is cancelled and the
/// routine takes no further step.
Engine::Task<> RunEngineCoroutine(CustomCoroutines::Routine routine, std::stop_token cancel = {});

/// Waits for `task`, whatever its outcome, but no longer than `timeout`; a timeout of nothing sets
/// no limit.
CustomCoroutines::Routine ToEngineCoroutine(Engine::Task<> task,
                                            Engine::Seconds timeout = Engine::Seconds{0});

}  // namespace Qorvel::Core::Tasks::EngineTaskUtil
