#pragma once

namespace Engine {

/// What a routine belongs to: its class, or its first argument. It stays in memory as long as the
/// routine, which ends with its next wait once the host has gone.
class RoutineHost {
 public:
  virtual void HoldForRoutine() const = 0;
  virtual void LetGoOfRoutine() const noexcept = 0;
  virtual bool IsAlive() const = 0;

 protected:
  ~RoutineHost() = default;
};

}  // namespace Engine
