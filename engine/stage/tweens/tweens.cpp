/*
 * Keeps tweens in numbered places that are handed out and taken back, and moves them on in a step
 * of the frame loop. Add takes a place and enters the tween in the running list; Run goes through
 * that list, keeps what isn't over and returns the other places through Free. Callers hold keys,
 * and Find accepts a key just as long as the same tween has the place. MakeStep takes a tween off
 * the list, after which it is freed along with its sequence.
 */
#include "engine/stage/tweens/tweens.h"

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <utility>

namespace Engine {

std::uint32_t Tweens::last_number = 0;

Tweens::Tweens(FrameLoop& loop, std::size_t capacity)
    : _places(capacity), _step(loop.On(FramePhase::Tweens, [this] { Run(); })) {
  // Filled from the highest number down, since Add takes from the back: a capacity of 3 gives 2,
  // 1, 0, and place 0 goes first.
  _free_places.reserve(capacity);
  while (capacity > 0) _free_places.push_back(static_cast<std::uint32_t>(--capacity));
  _running.reserve(_places.size());
}

Tweens::~Tweens() {
  _is_closing = true;
  const auto left = std::exchange(_going_on, {});
  // A routine that is cancelled may still start other tweens, so this list may grow.
  for (std::size_t i = 0; i < _places.size(); ++i) _places[i].waiting.reset();
}

void Tweens::Kill(const void* target) {
  if (!current<Tweens> || !target) return;
  for (RunningTween& tween : Current()._places) {
    if (tween.target == target) tween.Kill();
  }
}

RunningTween& Tweens::Add(Seconds duration) {
  if (_free_places.empty()) {
    _free_places.push_back(static_cast<std::uint32_t>(_places.size()));
    // A deque that grows at its end leaves its elements where they are, so the pointers in the
    // running list stay valid.
    _places.emplace_back();
  }
  const std::uint32_t place = _free_places.back();
  _free_places.pop_back();

  RunningTween& tween = _places[place];
  // The number fills the upper half and the place the lower: number 5 in place 3 gives
  // 0x500000003. A place used again thus gets another key.
  tween.key = std::uint64_t{++last_number} << 32 | place;
  tween.duration = duration;
  tween.made_in_frame = Clock::Current().FrameCount();
  _running.push_back(&tween);
  return tween;
}

RunningTween* Tweens::Find(std::uint64_t key) {
  const auto place = static_cast<std::uint32_t>(key);
  if (!current<Tweens> || place >= Current()._places.size()) return nullptr;
  RunningTween& tween = Current()._places[place];
  return key != 0 && tween.key == key && !tween.IsOver() ? &tween : nullptr;
}

void Tweens::MakeStep(RunningTween& tween, RunningTween& sequence, Seconds begin) {
  // Run empties a slot before it moves the tween, so a tween that is just being moved isn't found
  // either. The slot is set to null, not erased, because Run may be counting through the list.
  const auto running = std::find(_running.rbegin(), _running.rend(), &tween);
  if (running == _running.rend() || &tween == &sequence) {
    throw std::logic_error("The tween is part of a sequence already.");
  }
  *running = nullptr;
  sequence.AddStep(tween, begin);
}

Task<> Tweens::EndOf(std::uint64_t key) {
  if (_is_closing) return Task<>::Cancelled();
  RunningTween* tween = Find(key);
  if (!tween) return Task<>::Done();
  if (!tween->waiting) tween->waiting.emplace();
  return tween->waiting->Task();
}

void Tweens::GoOnNextFrame(TaskCompletionSource<> waiting) {
  _going_on.push_back(std::move(waiting));
}

void Tweens::Run() {
  for (const auto& waiting : std::exchange(_going_on, {})) waiting.SetResult();

  // What is added on the way begins with the next frame.
  const Clock& clock = Clock::Current();
  const std::size_t count = _running.size();
  std::size_t kept = 0;
  for (std::size_t i = 0; i < count; ++i) {
    RunningTween* tween = std::exchange(_running[i], nullptr);  // no callback finds it there again
    if (!tween) continue;
    if (tween->IsOrphaned()) tween->Kill();
    if (!tween->IsOver()) {
      if (tween->made_in_frame != clock.FrameCount()) {
        tween->elapsed += clock.DeltaTime();
      }
      tween->MoveTo(tween->elapsed);
    }
    if (tween->IsOver()) {
      Free(*tween);
    } else {
      _running[kept++] = tween;
    }
  }
  // Closes the gap before the newcomers: with 5 counted, 3 kept and 2 added, slots 3 and 4 go and
  // the new tweens move there from 5 and 6.
  const auto begin = _running.begin();
  _running.erase(begin + static_cast<std::ptrdiff_t>(kept),
                 begin + static_cast<std::ptrdiff_t>(count));
}

void Tweens::Free(RunningTween& tween) {
  for (RunningTween* step = tween.FirstStep(); step;) {
    Free(*std::exchange(step, step->NextStep()));
  }
  // The key holds the place, so it is read before the tween is destroyed. The place becomes free
  // last, when a fresh tween stands in it.
  const auto place = static_cast<std::uint32_t>(std::exchange(tween.key, 0));
  std::destroy_at(&tween);
  std::construct_at(&tween);
  _free_places.push_back(place);
}

}  // namespace Engine
