/*
 * Makes tweens and sequences and changes their settings through keys. Each factory picks a
 * property and a motion, which `Make` builds inside a running tween that `Tweens` provides; what
 * the caller gets is only the key. Every later call looks the key up again and does nothing when
 * no tween is found. A sequence is a tween without a motion, whose duration grows as steps and
 * waits are added, so the order of these calls decides when each step begins.
 */
#include "engine/stage/tweens/tween.h"

#include <memory>
#include <utility>

#include "engine/runtime/random.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/graphic.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/motions.h"
#include "engine/stage/tweens/tweens.h"

namespace Engine {

namespace {

struct Position {
  static Vector2 Get(const Object& object) { return object.Position(); }
  static void Set(Object& object, Vector2 value) { object.SetPosition(value); }
};

struct LocalPosition {
  static Vector2 Get(const Object& object) { return object.LocalPosition(); }
  static void Set(Object& object, Vector2 value) { object.SetLocalPosition(value); }
};

struct AnchoredPosition {
  static Vector2 Get(const Object& object) { return object.AnchoredPosition(); }
  static void Set(Object& object, Vector2 value) { object.SetAnchoredPosition(value); }
};

struct Scaling {
  static Vector2 Get(const Object& object) { return object.Scale(); }
  static void Set(Object& object, Vector2 value) { object.SetScale(value); }
};

struct Size {
  static Vector2 Get(const Object& object) { return object.Size(); }
  static void Set(Object& object, Vector2 value) { object.SetSize(value); }
};

struct Rotation {
  static float Get(const Object& object) { return object.Rotation(); }
  static void Set(Object& object, float value) { object.SetRotation(value); }
};

struct Tone {
  static Color Get(const Graphic& graphic) { return graphic.GetColor(); }
  static void Set(Graphic& graphic, Color value) { graphic.SetColor(value); }
};

struct Alpha {
  static float Get(const auto& target) { return target.Alpha(); }
  static void Set(auto& target, float value) { target.SetAlpha(value); }
};

struct FillAmount {
  static float Get(const Image& image) { return image.FillAmount(); }
  static void Set(Image& image, float value) { image.SetFillAmount(value); }
};

/// One axis, while others may move the other one.
template <class P, float Vector2::* Axis>
struct Along {
  static float Get(const Object& object) { return P::Get(object).*Axis; }
  static void Set(Object& object, float value) {
    // Reads both axes anew in every step, so that what another tween has just done to the other
    // axis is written back unchanged.
    Vector2 both = P::Get(object);
    both.*Axis = value;
    P::Set(object, both);
  }
};

// The x axis of a turned and scaled matrix is a vector of this length: for a length of 2 at 0
// degrees, it is (2, 0).
Vector2 AnyDirection(float length) {
  const auto degrees = static_cast<float>(Random::ForLooks().Unit()) * 360;
  return Affine::Make({}, degrees, {length, length}).x_axis;
}

/// What a vibration does to an angle, which has one direction only.
auto Sideways(const Vibration& vibration) {
  return [vibration](float part) { return vibration(part).x; };
}

/// Kills the tween of every handle that ends.
class KillingOwner final : public HandleOwner {
 public:
  // The handle may outlive its tween, whose place then serves another one. The key tells them
  // apart, where a pointer would not.
  void EndHandle(std::uint64_t key) override {
    if (RunningTween* tween = Tweens::Find(key)) tween->Kill();
  }
};

}  // namespace

template <std::derived_from<Motion> M, class... Args>
Tween Tween::Make(Seconds duration, Args&&... args) {
  RunningTween& tween = Tweens::Current().Add(duration);
  // The motion lives in the tween's own memory, so its type must fit there; `SetMotion` checks
  // this when compiling.
  tween.SetMotion<M>(std::forward<Args>(args)...);
  return Tween(tween.key);
}

template <std::derived_from<Motion> M, class Target, class... Args>
Tween Tween::MakeFor(Target& target, Seconds duration, Args&&... args) {
  const Tween tween = Make<M>(duration, target, std::forward<Args>(args)...);
  tween.Running()->target = &target;
  // The motion keeps a plain reference to the target. `MoveTo` and `Pose` look at this life before
  // each step, so the motion isn't run on a target that is gone.
  tween.Running()->target_life = target.GetLife();
  return tween;
}

template <class P, class Target, class Value>
Tween Tween::Change(Target& target, Value to, Seconds duration) {
  // `Value` comes from the argument and has to be what the property holds: a float for one axis, a
  // `Vector2` for both.
  return MakeFor<ChangeMotion<P, Target, Value>>(target, duration, to);
}

template <class P, class Target, class Function>
Tween Tween::Offset(Target& target, Function offset, Seconds duration) {
  return MakeFor<OffsetMotion<P, Target, Function>>(target, duration, offset);
}

Tween Tween::Move(Object& object, Vector2 to, Seconds duration) {
  return Change<Position>(object, to, duration);
}

Tween Tween::MoveX(Object& object, float to, Seconds duration) {
  // Writes x alone, so it can run together with `MoveY`, each with its own ease.
  return Change<Along<Position, &Vector2::x>>(object, to, duration);
}

Tween Tween::MoveY(Object& object, float to, Seconds duration) {
  return Change<Along<Position, &Vector2::y>>(object, to, duration);
}

Tween Tween::MoveLocal(Object& object, Vector2 to, Seconds duration) {
  return Change<LocalPosition>(object, to, duration);
}

Tween Tween::MoveAnchored(Object& object, Vector2 to, Seconds duration) {
  return Change<AnchoredPosition>(object, to, duration);
}

Tween Tween::MoveAnchoredX(Object& object, float to, Seconds duration) {
  return Change<Along<AnchoredPosition, &Vector2::x>>(object, to, duration);
}

Tween Tween::MoveAnchoredY(Object& object, float to, Seconds duration) {
  return Change<Along<AnchoredPosition, &Vector2::y>>(object, to, duration);
}

Tween Tween::MoveAlong(Object& object, const std::vector<Vector2>& points, Seconds duration) {
  return MakeFor<PathMotion<Position, Object>>(object, duration, points);
}

Tween Tween::Scale(Object& object, Vector2 to, Seconds duration) {
  return Change<Scaling>(object, to, duration);
}

Tween Tween::Scale(Object& object, float to, Seconds duration) {
  return Scale(object, {to, to}, duration);
}

Tween Tween::Resize(Object& object, Vector2 to, Seconds duration) {
  return Change<Size>(object, to, duration);
}

Tween Tween::Rotate(Object& object, float to_degrees, Seconds duration) {
  // From 350 to 10 degrees the way is 20, not -340. A quarter through, the angle is 10 - 20 * 0.75
  // = -5, and it ends at exactly 10.
  return MakeFor<TurnMotion<Rotation, Object>>(object, duration, to_degrees);
}

Tween Tween::RotateBy(Object& object, float degrees, Seconds duration) {
  // An offset and no target angle, so whole rounds count and shakes of the same object add to it.
  // At the end all of `degrees` has been added, and it stays in the rotation.
  return Offset<Rotation>(object, [degrees](float part) { return degrees * part; }, duration);
}

Tween Tween::PunchPosition(Object& object, Vector2 by, Seconds duration, PunchStyle style) {
  return Offset<AnchoredPosition>(object, Vibration(by, duration, style), duration);
}

Tween Tween::PunchScale(Object& object, Vector2 by, Seconds duration, PunchStyle style) {
  return Offset<Scaling>(object, Vibration(by, duration, style), duration);
}

Tween Tween::PunchRotation(Object& object, float by, Seconds duration, PunchStyle style) {
  // The strength goes into x, as `Sideways` reads nothing else.
  return Offset<Rotation>(object, Sideways({{by, 0}, duration, style}), duration);
}

Tween Tween::ShakePosition(Object& object, float by, Seconds duration, ShakeStyle style) {
  // The direction is drawn once for each call and holds for the whole shake.
  return Offset<AnchoredPosition>(object, Vibration(AnyDirection(by), duration, style), duration);
}

Tween Tween::ShakeRotation(Object& object, float by, Seconds duration, ShakeStyle style) {
  return Offset<Rotation>(object, Sideways({{by, 0}, duration, style}), duration);
}

Tween Tween::Tint(Graphic& graphic, Color to, Seconds duration) {
  // Alpha moves with the other channels: on the way from 1 to 0.5 it is 0.75 in the middle.
  return Change<Tone>(graphic, to, duration);
}

Tween Tween::Fade(Graphic& graphic, float to_alpha, Seconds duration) {
  return Change<Alpha>(graphic, to_alpha, duration);
}

Tween Tween::Fade(CanvasGroup& group, float to_alpha, Seconds duration) {
  return Change<Alpha>(group, to_alpha, duration);
}

Tween Tween::Fill(Image& image, float to_amount, Seconds duration) {
  return Change<FillAmount>(image, to_amount, duration);
}

Tween Tween::Value(float from, float to, Seconds duration, std::function<void(float)> set) {
  // There is no target here whose end would stop the tween. When `set` uses an object that may go
  // earlier, `LinkTo` has to tie them.
  return Make<SetterMotion<float>>(duration, from, to, std::move(set));
}

Tween Tween::Value(Vector2 from, Vector2 to, Seconds duration, std::function<void(Vector2)> set) {
  return Make<SetterMotion<Vector2>>(duration, from, to, std::move(set));
}

Tween Tween::After(Seconds delay, std::function<void()> action) {
  // The wait is the duration of a tween that moves nothing, and the action is its completion. A
  // delay comes on top: 500ms with a delay of 250ms acts after 750ms. Another `OnComplete` would
  // replace the action.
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
  // Replaces an earlier delay. For a step it must be set before the step is added, because the
  // sequence takes its length then.
  if (auto* tween = Running()) tween->delay = delay;
  return *this;
}

Tween Tween::SetLoops(int count, Loop loop) const {
  if (auto* tween = Running()) {
    // Counts all turns, not the repeats: 1 plays once. There and back, an even count ends where it
    // began.
    tween->turns = count;
    tween->is_there_and_back = loop == Loop::ThereAndBack;
  }
  return *this;
}

Tween Tween::LinkTo(const Object& owner) const {
  // There is one link, so a later call replaces it. The life of the target is kept apart and still
  // counts.
  if (auto* tween = Running()) tween->linked_life = owner.GetLife();
  return *this;
}

Tween Tween::LinkTo(const Component& owner) const {
  if (auto* tween = Running()) tween->linked_life = owner.GetLife();
  return *this;
}

Tween Tween::OnComplete(std::function<void()> action) const {
  if (auto* tween = Running()) tween->on_complete = std::move(action);
  return *this;
}

void Tween::Kill() const {
  if (auto* tween = Running()) tween->Kill();
}

Task<> Tween::End() const {
  // Needs no running tween: to wait for one that is over is done at once.
  return Tweens::Current().EndOf(_key);
}

Tween::operator Handle() const {
  // All handles share this owner, which has no state: the key says which tween is meant.
  static const auto owner = std::make_shared<KillingOwner>();
  return Handle(owner, _key);
}

Sequence::Sequence() : Tween(Tweens::Current().Add(Seconds{0}).key) {}

Sequence Sequence::Append(Tween tween) const {
  // The duration reaches to the latest end so far, not to that of the step added last. After a
  // step of 1s and a joined one of 750ms, the next begins at 1s.
  if (auto* sequence = Running()) Add(tween, sequence->duration);
  return *this;
}

Sequence Sequence::Join(Tween tween) const {
  // `Wait` doesn't change the newest beginning, so a tween joined after a wait still begins with
  // the step before it.
  if (auto* sequence = Running()) Add(tween, sequence->NewestBegin());
  return *this;
}

Sequence Sequence::At(Seconds time, Tween tween) const {
  if (Running()) Add(tween, time);
  return *this;
}

Sequence Sequence::At(Seconds time, std::function<void()> action) const {
  return At(time, Tween::After(Seconds{0}, std::move(action)));
}

void Sequence::Add(Tween tween, Seconds begin) const {
  // Callers make sure that the sequence itself is running. A tween that is already over is left
  // out.
  if (auto* step = tween.Running()) Tweens::Current().MakeStep(*step, *Running(), begin);
}

Sequence Sequence::Wait(Seconds duration) const {
  // Only the end moves. A wait that comes last therefore holds back the completion and the next
  // turn.
  if (auto* sequence = Running()) sequence->duration += duration;
  return *this;
}

Sequence Sequence::Call(std::function<void()> action) const {
  // Takes no time, so what is appended next begins at the same moment and follows in the order of
  // adding.
  return Append(Tween::After(Seconds{0}, std::move(action)));
}

}  // namespace Engine
