#pragma once

namespace Engine {

/// An object that stays in memory while a routine uses it: a member routine, or one that has it as
/// its first argument.
class RoutineHost {
 public:
  virtual void HoldForRoutine() const = 0;
  virtual void LetGoOfRoutine() const noexcept = 0;
  /// From then on, its routines end with their next wait.
  virtual bool IsAlive() const = 0;

 protected:
  ~RoutineHost() = default;
};

}  // namespace Engine
