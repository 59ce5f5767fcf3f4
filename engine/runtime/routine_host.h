#pragma once

namespace Engine {

/// Stays in memory while one of its member routines runs, however long that waits:
/// `Task<void> Screen::Open() { co_await ...; }` can still read its members afterwards.
class RoutineHost {
 public:
  virtual void HoldForRoutine() const = 0;
  virtual void LetGoOfRoutine() const noexcept = 0;

 protected:
  ~RoutineHost() = default;
};

}  // namespace Engine
