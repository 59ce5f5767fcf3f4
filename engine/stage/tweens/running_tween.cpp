/*
 * Turns the time that a tween has run into calls on its motion, its steps and whoever waits for
 * it. `MoveTo` goes forward: it lets the motion read its start once, finds the turn and the part
 * of it, moves the motion, then the steps, and completes at the last moment. `Pose` and
 * `PoseSteps` only show an earlier moment again and complete nothing. A sequence is the same type
 * with a list of steps, so both ways recurse through nested sequences.
 */
#include "engine/stage/tweens/running_tween.h"

#include <algorithm>
#include <exception>

#include "engine/runtime/console.h"
#include "engine/stage/tweens/tweens.h"

namespace Engine {

namespace {

/// Times that differ by less than this are equal: sums of durations and of frames have rounding
/// errors.
constexpr Seconds Rounding{1e-6};

}  // namespace

void RunningTween::AddStep(RunningTween& step, Seconds begin) {
  step._sequence = this;
  step._begin = _newest_begin = begin;
  step._previous = _last_step;
  // Searches from the end and passes only later beginnings, so steps that begin together keep the
  // order in which they were added.
  while (step._previous && step._previous->_begin > begin)
    step._previous = step._previous->_previous;
  step._next = std::exchange(step._previous ? step._previous->_next : _first_step, &step);
  (step._next ? step._next->_previous : _last_step) = &step;
  // The step's length is read here, once: a delay or a number of loops that it gets later doesn't
  // lengthen the sequence.
  duration = std::max(duration, begin + step.Length());
}

bool RunningTween::IsOrphaned() const {
  return (target_life && target_life->IsOver()) || (linked_life && linked_life->IsOver());
}

void RunningTween::MoveTo(Seconds time) try {
  if (IsOrphaned()) return Kill();
  if (time + Rounding < delay) return;
  if (!std::exchange(_has_started, true) && _motion) _motion->Start();

  const Moment moment = At(time);
  if (_motion) _motion->Step(EaseInUse()(static_cast<float>(moment.part)));
  if (_first_step) PlaySteps(moment);
  // A callback among the steps may have killed this tween, which must not complete then.
  if (moment.is_last && !_is_killed) Complete();
} catch (...) {
  Console::Exception(std::current_exception());
  Kill();
}

void RunningTween::Kill() {
  if (std::exchange(_is_killed, true)) return;
  if (waiting) Tweens::Current().GoOnNextFrame(*std::exchange(waiting, std::nullopt));
  for (RunningTween* step = _first_step; step; step = step->_next) step->Kill();
}

RunningTween::Moment RunningTween::At(Seconds time) const {
  const Seconds inside = std::max(time - delay, Seconds{0});
  // A duration of zero is always at its last moment, so the divisions below never see it. With two
  // turns of 1s there and back, 1.25s gives turn 1 and a part of 0.75.
  const bool is_last = inside + Rounding >= duration * turns;
  const int turn = is_last ? turns - 1 : static_cast<int>(inside / duration);
  const double part = is_last ? 1 : inside / duration - turn;
  return {turn, LeadsBack(turn) ? 1 - part : part, is_last};
}

const Ease& RunningTween::EaseInUse() const {
  if (ease) return *ease;
  return _sequence ? _sequence->EaseInUse() : Ease::OutQuad;
}

void RunningTween::PlaySteps(const Moment& moment) {
  if (duration <= Rounding) _turn = moment.turn;  // what takes no time happens once
  // A long frame can pass several turns. Each forward one is played to its end, so that none of
  // its calls is lost, and the steps are set back before the next forward one.
  while (_turn < moment.turn) {
    if (!LeadsBack(_turn)) MoveStepsTo(duration);
    ++_turn;
    if (!LeadsBack(_turn)) {
      PoseSteps(Seconds{0});
      RenewSteps();
    }
  }
  const Seconds time = duration * moment.part;
  LeadsBack(_turn) ? PoseSteps(time) : MoveStepsTo(time);
}

void RunningTween::MoveStepsTo(Seconds time) {
  for (RunningTween* step = _first_step; step; step = step->_next) {
    if (step->_begin > time + Rounding) break;
    if (!step->IsOver()) step->MoveTo(time - step->_begin);
  }
}

void RunningTween::Pose(Seconds time) {
  if (!_has_started || _is_killed || IsOrphaned()) return;
  const Moment moment = At(time);
  if (_motion) _motion->Step(EaseInUse()(static_cast<float>(moment.part)));
  PoseSteps(duration * moment.part);
}

void RunningTween::PoseSteps(Seconds time) {
  // Steps that begin later are reset first, as they started from what the earlier ones had done.
  for (RunningTween* step = _last_step; step; step = step->_previous) {
    if (step->_begin >= time) step->Pose(Seconds{0});
  }
  for (RunningTween* step = _first_step; step; step = step->_next) {
    if (step->_begin < time) step->Pose(time - step->_begin);
  }
}

void RunningTween::RenewSteps() {
  for (RunningTween* step = _first_step; step; step = step->_next) {
    // `_has_started` stays set, so in later turns a motion still runs from the values that it read
    // in the first.
    step->_has_ended = false;
    step->_turn = 0;
    step->RenewSteps();
  }
}

void RunningTween::Complete() {
  // Set before the callback, which may already ask whether the tween is over.
  _has_ended = true;
  if (on_complete) on_complete();
  if (auto source = std::exchange(waiting, std::nullopt)) source->SetResult();
}

}  // namespace Engine
