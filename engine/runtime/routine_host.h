#pragma once

namespace Engine {

/// Stays in memory while one of its member routines runs, or one that takes it as its first
/// argument, however long that waits.
class RoutineHost {
 public:
  virtual void HoldForRoutine() const = 0;
  virtual void LetGoOfRoutine() const noexcept = 0;

 protected:
  ~RoutineHost() = default;
};

}  // namespace Engine
