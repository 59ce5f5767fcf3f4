#pragma once

#include <cmath>
#include <functional>
#include <utility>
#include <vector>

#include "engine/stage/geometry.h"
#include "engine/stage/motion.h"
#include "engine/stage/path.h"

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

/// Adds an offset that depends on the progress. Others may change the same property meanwhile.
template <class P, class Target, class Offset>
class OffsetMotion final : public Motion {
 public:
  OffsetMotion(Target& target, Offset offset) : _target(target), _offset(std::move(offset)) {}

  void Step(float progress) override {
    const auto now = _offset(progress);
    P::Set(_target, P::Get(_target) + now - std::exchange(_added, now));
  }

 private:
  Target& _target;
  Offset _offset;
  std::invoke_result_t<Offset, float> _added{};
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
