#pragma once

#include <stop_token>

#include "core/routines/routine.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/task.h"

/// Runs routines as tasks, and lets routines wait for tasks. They go on in the frames of the main
/// thread.
namespace Qorvel::Core::Tasks::EngineTaskUtil {

/// How many routines may run as tasks at a time. One more fails.
constexpr int MaxEngineCoroutines = 256;

/// Runs `routine` as a task with the same outcome. Once `cancel` is requested, the task is
/// cancelled and the routine doesn't go on.
Engine::Task<> RunEngineCoroutine(CustomCoroutines::Routine routine, std::stop_token cancel = {});

/// Waits until `task` has ended in any way, at most for `timeout` from now; 0 for no limit. It
/// counts as one of the routines that run, and fails when there are too many.
CustomCoroutines::Routine ToEngineCoroutine(Engine::Task<> task,
                                            Engine::Seconds timeout = Engine::Seconds{0});

/// The routines that wait for the next frame go on at once, for programs whose frames stand still.
/// What waits for anything else goes on waiting. On the main thread.
void PumpEngineCoroutines();

/// Ends all routines that run as tasks. The tasks are cancelled.
void Cleanup();

}  // namespace Qorvel::Core::Tasks::EngineTaskUtil
