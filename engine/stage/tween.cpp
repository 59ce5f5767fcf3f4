/*
 * Makes tweens and steers them by their keys. Running looks the tween up anew in each call, so a
 * setter on a tween that is over does nothing. Value and After register a new tween and wrap its
 * key, and a Sequence is itself a tween that takes others in as steps, each with its own time to
 * begin.
 */
#include "engine/stage/tween.h"

#include <memory>
#include <utility>

#include "engine/stage/tweens.h"

namespace Engine {

namespace {

template <class T>
class ValueMotion final : public Motion {
 public:
  // Both ends are fixed when the tween is made, not when it starts to run, which matters for a
  // later step of a sequence.
  ValueMotion(T from, T to, std::function<void(T)> set)
      : _from(from), _to(to), _set(std::move(set)) {}

  void Step(float progress) override { _set(Lerp(_from, _to, progress)); }

 private:
  T _from;
  T _to;
  std::function<void(T)> _set;
};

// Kills the tween when its handle ends; if the tween is over by then, Find returns null and
// nothing happens.
class KillingOwner final : public HandleOwner {
 public:
  void EndHandle(std::uint64_t key) override {
    if (RunningTween* tween = Tweens::Find(key)) tween->Kill();
  }
};

}  // namespace

template <std::derived_from<Motion> M, class... Args>
Tween Tween::Make(const void* target, Seconds duration, Args&&... args) {
  RunningTween& tween = Tweens::Current().Add(duration);
  tween.target = target;
  tween.SetMotion<M>(std::forward<Args>(args)...);
  return Tween(tween.key);
}

Tween Tween::Value(float from, float to, Seconds duration, std::function<void(float)> set) {
  return Make<ValueMotion<float>>(nullptr, duration, from, to, std::move(set));
}

Tween Tween::Value(Vector2 from, Vector2 to, Seconds duration, std::function<void(Vector2)> set) {
  return Make<ValueMotion<Vector2>>(nullptr, duration, from, to, std::move(set));
}

Tween Tween::Value(Color from, Color to, Seconds duration, std::function<void(Color)> set) {
  return Make<ValueMotion<Color>>(nullptr, duration, from, to, std::move(set));
}

Tween Tween::After(Seconds delay, std::function<void()> action) {
  // There is no motion, just a duration as long as the delay. The action sits in on_complete, so
  // another OnComplete on the result replaces it.
  return Tween(Tweens::Current().Add(delay).key).OnComplete(std::move(action));
}

RunningTween* Tween::Running() const {
  return Tweens::Find(_key);
}

Tween Tween::SetEase(const Ease& ease) const {
  if (auto* tween = Running()) tween->ease = ease;
  return *this;
}

Tween Tween::SetDelay(Seconds delay) const {
  if (auto* tween = Running()) tween->delay = delay;
  return *this;
}

Tween Tween::SetLoops(int count, Loop loop) const {
  if (auto* tween = Running()) {
    tween->turns = count;
    tween->is_there_and_back = loop == Loop::ThereAndBack;
  }
  return *this;
}

Tween Tween::SetUnscaled() const {
  if (auto* tween = Running()) tween->is_unscaled = true;
  return *this;
}

Tween Tween::SetId(const void* id) const {
  if (auto* tween = Running()) tween->id = id;
  return *this;
}

Tween Tween::OnComplete(std::function<void()> action) const {
  if (auto* tween = Running()) tween->on_complete = std::move(action);
  return *this;
}

void Tween::Kill() const {
  if (auto* tween = Running()) tween->Kill();
}

void Tween::Pause() const {
  if (auto* tween = Running()) tween->is_paused = true;
}

void Tween::Resume() const {
  if (auto* tween = Running()) tween->is_paused = false;
}

Task<void> Tween::End() const {
  return Tweens::Current().EndOf(_key);
}

Tween::operator Handle() const {
  // One owner does for all handles, as the key tells the tweens apart.
  static const auto owner = std::make_shared<KillingOwner>();
  return Handle(owner, _key);
}

Sequence::Sequence() : Tween(Tweens::Current().Add(Seconds{0}).key) {}

Sequence Sequence::Append(Tween tween) const {
  // The step begins at the length so far: if that is 0.3 s, a Wait(0.2s) before this makes it 0.5
  // s.
  if (auto* sequence = Running()) Add(tween, sequence->duration);
  return *this;
}

Sequence Sequence::Join(Tween tween) const {
  // Starts with the newest step instead of after it, as the 0.07 s timer in Toggle starts with its
  // slide.
  if (auto* sequence = Running()) Add(tween, sequence->NewestBegin());
  return *this;
}

void Sequence::Add(Tween tween, Seconds begin) const {
  // A step that is over is left out. The sequence itself isn't checked again, since Append and
  // Join have just found it.
  if (auto* step = tween.Running()) Tweens::Current().MakeStep(*step, *Running(), begin);
}

Sequence Sequence::Wait(Seconds duration) const {
  if (auto* sequence = Running()) sequence->duration += duration;
  return *this;
}

Sequence Sequence::Call(std::function<void()> action) const {
  return Append(Tween::After(Seconds{0}, std::move(action)));
}

}  // namespace Engine
