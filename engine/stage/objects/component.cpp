/*
 * Takes a component through its callbacks. Create comes first, UpdateRunning follows changes of
 * its switch or its object's visibility, and End is last. Flags change before the callback, so
 * that nested calls don't repeat it.
 */
#include "engine/stage/objects/component.h"

#include <utility>

#include "engine/runtime/console.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/objects/stage.h"

namespace Engine {

void Component::SetEnabled(bool is_enabled) {
  _is_enabled = is_enabled;
  UpdateRunning();
}

void Component::HoldForRoutine() const {
  _owner->HoldForRoutine();
}

void Component::LetGoOfRoutine() const noexcept {
  _owner->LetGoOfRoutine();
}

std::stop_token Component::CancelOnDestroy() {
  // The stop source is made on first use; once the component is no longer alive, it starts out
  // stopped.
  if (!_destroyed.stop_possible()) {
    _destroyed = std::stop_source();
    if (!IsAlive()) _destroyed.request_stop();
  }
  return _destroyed.get_token();
}

void Component::Call(Callback callback) {
  RunGuarded([&] { (this->*callback)(); });
}

void Component::Create() {
  if (_is_created || _owner->_state != Object::State::Living) return;
  _is_created = true;
  Call(&Component::OnCreate);
}

void Component::UpdateRunning() {
  const bool should_run = _is_created && _is_enabled && _owner->IsShown();
  if (should_run == _is_running) return;
  _is_running = should_run;
  if (should_run) {
    Stage::Current().AddRunning(*this);
    Call(&Component::OnEnable);
  } else {
    // Kept until the block ends, so it outlives OnDisable.
    const Lifetime ending = std::move(_until_disabled);
    Call(&Component::OnDisable);
  }
}

void Component::End() {
  // Without OnCreate there is no OnDestroy.
  if (!std::exchange(_is_created, false)) return;
  Call(&Component::OnDestroy);
  _until_destroyed.Clear();
  _destroyed.request_stop();
}

}  // namespace Engine
