#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <limits>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"
#include "engine/stage/geometry/color.h"
#include "engine/stage/geometry/ease.h"
#include "engine/stage/geometry/geometry.h"
#include "engine/stage/geometry/vibration.h"
#include "engine/stage/objects/ref.h"

namespace Engine {

class CanvasGroup;
class Component;
class Graphic;
class Image;
class Motion;
class Object;
class RunningTween;

enum class Loop { FromStart, ThereAndBack };

/// Moves something from where it stands to where it should be, over some time:
///
///     Tween::Scale(stone, 1.2f, 0.3s).SetEase(Ease::OutBack).SetDelay(0.1s);
///     co_await Tween::Move(stone, cell, 0.2s);
///
/// It runs by itself, beginning when the frame comes to its tweens. This is a light reference to
/// it, which may be copied and forgotten; once the tween is over, calls do nothing.
class Tween {
 public:
  static constexpr int Endless = std::numeric_limits<int>::max();

  // Of objects: in the world,
  static Tween Move(Object& object, Vector2 to, Seconds duration);
  static Tween MoveX(Object& object, float to, Seconds duration);
  static Tween MoveY(Object& object, float to, Seconds duration);
  // from the pivot of the parent,
  static Tween MoveLocal(Object& object, Vector2 to, Seconds duration);
  // or from the anchors.
  static Tween MoveAnchored(Object& object, Vector2 to, Seconds duration);
  static Tween MoveAnchoredX(Object& object, float to, Seconds duration);
  static Tween MoveAnchoredY(Object& object, float to, Seconds duration);
  /// In the world, smoothly through all points and at an even pace before the ease.
  static Tween MoveAlong(Object& object, const std::vector<Vector2>& points, Seconds duration);

  static Tween Scale(Object& object, Vector2 to, Seconds duration);
  static Tween Scale(Object& object, float to, Seconds duration);
  static Tween Resize(Object& object, Vector2 to, Seconds duration);
  /// The shorter way round.
  static Tween Rotate(Object& object, float to_degrees, Seconds duration);
  static Tween RotateBy(Object& object, float degrees, Seconds duration);

  // A punch is one hit, a shake many at random. In the end, the object rests where it did before.
  // Positions count in units of the parent.
  static Tween PunchPosition(Object& object, Vector2 by, Seconds duration, PunchStyle style = {});
  static Tween PunchScale(Object& object, Vector2 by, Seconds duration, PunchStyle style = {});
  static Tween PunchRotation(Object& object, float by, Seconds duration, PunchStyle style = {});
  static Tween ShakePosition(Object& object, float by, Seconds duration, ShakeStyle style = {});
  static Tween ShakeRotation(Object& object, float by, Seconds duration, ShakeStyle style = {});

  // Change colours, and how much is seen.
  static Tween Tint(Graphic& graphic, Color to, Seconds duration);
  static Tween Fade(Graphic& graphic, float to_alpha, Seconds duration);
  static Tween Fade(CanvasGroup& group, float to_alpha, Seconds duration);
  static Tween Fill(Image& image, float to_amount, Seconds duration);

  /// Gives `set` every value on the way.
  static Tween Value(float from, float to, Seconds duration, std::function<void(float)> set);
  static Tween Value(Vector2 from, Vector2 to, Seconds duration, std::function<void(Vector2)> set);
  static Tween After(Seconds delay, std::function<void()> action);

  Tween() = default;

  // Settings, for before it begins.

  /// For a sequence, this is the ease of all its tweens that name none.
  Tween SetEase(const Ease& ease) const;
  Tween SetDelay(Seconds delay) const;
  Tween SetLoops(int count, Loop loop = Loop::FromStart) const;
  /// Kills the tween when `owner` is destroyed. It always ends with the object that it moves.
  Tween LinkTo(const Object& owner) const;
  Tween LinkTo(const Component& owner) const;
  Tween OnComplete(std::function<void()> action) const;

  bool IsActive() const { return Running(); }
  /// Ends the tween where it stands. `OnComplete` isn't called, but those who wait for the tween go
  /// on with the next frame.
  void Kill() const;

  /// `co_await tween` goes on when it is over, killed or not.
  auto operator co_await() const { return End().operator co_await(); }

  /// The handle kills the tween when it is destroyed.
  operator Handle() const;

 protected:
  explicit Tween(std::uint64_t key) : _key(key) {}
  RunningTween* Running() const;

 private:
  friend class Sequence;

  Task<> End() const;
  template <std::derived_from<Motion> M, class... Args>
  static Tween Make(Seconds duration, Args&&... args);
  /// Makes a tween that ends with its target, and that `Tweens::Kill` finds by the target.
  template <std::derived_from<Motion> M, class Target, class... Args>
  static Tween MakeFor(Target& target, Seconds duration, Args&&... args);
  template <class P, class Target, class Value>
  static Tween Change(Target& target, Value to, Seconds duration);
  template <class P, class Target, class Function>
  static Tween Offset(Target& target, Function offset, Seconds duration);

  std::uint64_t _key = 0;
};

/// Tweens and calls that follow each other:
///
///     Sequence()
///         .Append(Tween::Move(hammer, tile, 1s))
///         .Call([this] { Blast(); })
///         .Wait(0.1s);
class Sequence : public Tween {
 public:
  Sequence();

  /// Begins when everything before it has ended.
  Sequence Append(Tween tween) const;
  /// Begins together with the one added last.
  Sequence Join(Tween tween) const;
  /// Begins at this time of the sequence, whatever else runs then.
  Sequence At(Seconds time, Tween tween) const;
  Sequence At(Seconds time, std::function<void()> action) const;
  Sequence Wait(Seconds duration) const;
  Sequence Call(std::function<void()> action) const;

 private:
  void Add(Tween tween, Seconds begin) const;
};

}  // namespace Engine
