/*
 * Turns waits for time, frames and phases into conditions that the current frame loop checks.
 * Delays and frame counts fix their end when called, not when awaited, and go through `Until`.
 */
#include "engine/runtime/waits.h"

#include "engine/runtime/frame_loop.h"

namespace Engine {

namespace {

// The phase itself is the whole wait, so the condition has nothing to add.
bool IsDueNow() {
  return true;
}

}  // namespace

Task<> Delay(Seconds duration, std::stop_token cancel) {
  const Seconds due = Clock::Current().Time() + duration;
  return Until([due] { return Clock::Current().Time() >= due; }, std::move(cancel));
}

Task<> Frames(int count, std::stop_token cancel) {
  const auto due = Clock::Current().FrameCount() + count;
  return Until([due] { return Clock::Current().FrameCount() >= due; }, std::move(cancel));
}

Task<> EndOfFrame() {
  return FrameLoop::Current().When(FramePhase::EndOfFrame, IsDueNow);
}

MainThread::MainThread() : _thread(FrameLoop::Current().Thread()) {}

Task<> Until(std::function<bool()> condition, std::stop_token cancel) {
  return FrameLoop::Current().When(FramePhase::Routines, std::move(condition), std::move(cancel));
}

}  // namespace Engine
