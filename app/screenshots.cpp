/*
 * Sorts out before a frame which pictures are due, and takes them at its end from a single
 * capture.
 */
#include "app/screenshots.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "engine/runtime/console.h"

namespace Glintara {

using namespace Engine;

Screenshots::Screenshots(FrameLoop& loop, const Screen& screen,
                         std::vector<Options::Screenshot> wanted)
    : _screen(screen),
      _wanted(std::move(wanted)),
      _taking(loop.On(FramePhase::EndOfFrame, [this] { Take(); })) {}

bool Screenshots::BeginFrame(bool is_last) {
  const Seconds now = Clock::Current().RealTime();
  // Shots that have to wait move to the front, and `due` is the rest. At 1.0 s, one for 1.5 s
  // waits and one for 1.0 s is due; one without a time waits for the last frame.
  const auto due = std::ranges::partition(
      _wanted, [&](const auto& shot) { return shot.at ? *shot.at > now : !is_last; });
  _due.assign(std::move_iterator(due.begin()), std::move_iterator(due.end()));
  _wanted.erase(due.begin(), due.end());
  return !_due.empty();
}

void Screenshots::Take() {
  if (_due.empty()) return;
  const Bitmap picture = _screen.Capture();
  // One failed file makes this false for good.
  for (const auto& shot : _due) _are_kept &= picture.SavePng(shot.file);
}

bool Screenshots::Finish() const {
  for (const auto& shot : _wanted) Console::Error("The run ended before " + shot.file);
  return _are_kept && _wanted.empty();
}

}  // namespace Glintara
