/*
 * Counts the calls that are inside a function and links each thread's open scopes into a stack, so
 * that retiring can wait for other threads without waiting for its own.
 */
#include "engine/runtime/running_calls.h"

namespace Engine {

namespace {

thread_local const RunningCalls::Scope* innermost = nullptr;

}  // namespace

RunningCalls::Scope::Scope(RunningCalls& calls) : _calls(calls), _outer(innermost) {
  innermost = this;
  // Counted before the flag is read, while `End` sets the flag before it reads the count, so at
  // least one of the two notices the other.
  ++_calls._running;
}

RunningCalls::Scope::~Scope() {
  innermost = _outer;
  if (--_calls._running == 0) _calls._running.notify_all();
}

void RunningCalls::End() {
  _has_ended = true;
  if (IsInsideCall()) return;
  while (const int running = _running) _running.wait(running);
}

bool RunningCalls::IsInsideCall() const {
  for (auto* scope = innermost; scope; scope = scope->_outer) {
    if (&scope->_calls == this) return true;
  }
  return false;
}

}  // namespace Engine
