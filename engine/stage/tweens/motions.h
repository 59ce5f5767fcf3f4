#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>
#include <vector>

#include "engine/stage/geometry/geometry.h"
#include "engine/stage/geometry/path.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/tweens/motion.h"

namespace Engine {

// The motions behind the tweens. A property `P` has static functions `Get(target)` and
// `Set(target, value)`.

/// From where something stands to a new value.
template <class P, class Target, class Value>
class ChangeMotion final : public Motion {
 public:
  ChangeMotion(Target& target, Value to) : _target(target), _to(to) {}

  void Start() override { _from = P::Get(_target); }
  void Step(float progress) override { P::Set(_target, Lerp(_from, _to, progress)); }

 private:
  Target& _target;
  Value _from{};
  Value _to;
};

/// When a value isn't the one that was last shown, somebody else has set it: it becomes the new
/// place of rest. Each axis counts for itself, as one may be moved alone.
inline void TakeOver(float set, float shown, float& rest) {
  constexpr float Rounding = 0.001f;
  if (std::abs(set - shown) > Rounding) rest = set;
}
inline void TakeOver(Vector2 set, Vector2 shown, Vector2& rest) {
  TakeOver(set.x, shown.x, rest.x);
  TakeOver(set.y, shown.y, rest.y);
}

/// What all shakes and turns together have added to a property of one target. They share it, so
/// that they undo neither each other nor a value that is set meanwhile.
template <class P, class Value>
struct Displacement {
  Life target;
  int motions = 0;
  Value rest{};
  Value offset{};
  Value shown{};

  static Displacement& Of(Life target) {
    const auto found = std::ranges::find(all, target, &Displacement::target);
    return found != all.end() ? *found : all.emplace_back(Displacement{.target = target});
  }

  static inline std::vector<Displacement> all;
};

/// Adds an offset that depends on the progress.
template <class P, class Target, class Offset>
class OffsetMotion final : public Motion {
 public:
  OffsetMotion(Target& target, Offset offset) : _target(target), _offset(std::move(offset)) {}
  ~OffsetMotion() override {
    if (!_has_started) return;
    if (--Displaced::Of(_life).motions > 0) return;
    std::erase_if(Displaced::all, [this](const auto& other) { return other.target == _life; });
  }

  void Start() override {
    _has_started = true;
    ++Displaced::Of(_life).motions;
  }

  void Step(float progress) override {
    auto& displaced = Displaced::Of(_life);
    TakeOver(P::Get(_target), displaced.shown, displaced.rest);
    const Value now = _offset(progress);
    displaced.offset = displaced.offset + now - std::exchange(_added, now);
    displaced.shown = displaced.rest + displaced.offset;
    P::Set(_target, displaced.shown);
  }

 private:
  using Value = std::invoke_result_t<Offset, float>;
  using Displaced = Displacement<P, Value>;

  Target& _target;
  const Life _life = _target.GetLife();
  Offset _offset;
  Value _added{};
  bool _has_started = false;
};

/// Degrees, the shorter way round.
template <class P, class Target>
class TurnMotion final : public Motion {
 public:
  TurnMotion(Target& target, float to) : _target(target), _to(to) {}

  void Start() override { _way = std::remainder(_to - P::Get(_target), 360.0f); }
  void Step(float progress) override { P::Set(_target, _to - _way * (1 - progress)); }

 private:
  Target& _target;
  float _way = 0;
  float _to;
};

template <class P, class Target>
class PathMotion final : public Motion {
 public:
  PathMotion(Target& target, const std::vector<Vector2>& points) : _target(target), _path(points) {}

  void Start() override { _path.SetStart(P::Get(_target)); }
  void Step(float progress) override { P::Set(_target, _path.At(progress)); }

 private:
  Target& _target;
  Path _path;
};

template <class Value>
class SetterMotion final : public Motion {
 public:
  SetterMotion(Value from, Value to, std::function<void(Value)> set)
      : _from(from), _to(to), _set(std::move(set)) {}

  void Step(float progress) override { _set(Lerp(_from, _to, progress)); }

 private:
  Value _from;
  Value _to;
  std::function<void(Value)> _set;
};

}  // namespace Engine
