#pragma once

#include <stop_token>

#include "engine/runtime/lifetime.h"
#include "engine/runtime/routine_host.h"
#include "engine/stage/objects/ref.h"

namespace Engine {

class Component;
class Fields;
class Object;

/// See `Component::Child`.
struct WantedChild {
  const Component& component;
  const char* path;

  template <class Member>
  operator Member() const;  // in fields.h
};

/// Makes an object do or show something. It lives exactly as long as its object, which owns it.
///
/// Derive, and override the callbacks that are needed; the others cost nothing. A callback may do
/// anything, even destroy its own object. What it throws is logged, and the others go on.
///
/// A member routine, one that returns a `Task` and waits, keeps the component in memory, and goes
/// no further once the component has gone. What has to happen all the same is a routine of its own,
/// which takes what it needs. A lambda isn't a member, whatever it captures: it belongs to the
/// component that is its first argument. A `TaskCompletionSource` among the members has to be
/// cancelled in `OnDestroy`, as a routine that waits for it would keep both.
class Component : public RoutineHost {
 public:
  Component() = default;
  Component(const Component&) = delete;
  Component& operator=(const Component&) = delete;
  virtual ~Component() = default;

  /// Known from `Bind` and `OnCreate` on, not yet in the constructor.
  Object& Owner() const { return *_owner; }
  bool IsAlive() const final { return !_life.IsOver(); }

  /// Its own switch. The component runs while this is on and its object is shown.
  bool IsEnabled() const { return _is_enabled; }
  void SetEnabled(bool is_enabled);
  bool IsRunning() const { return _is_running; }

  Life GetLife() const { return _life; }

  void HoldForRoutine() const final;
  void LetGoOfRoutine() const noexcept final;

 protected:
  /// What a member begins with: `Ref<Text> _title = Child("Title");`, or a `Template`. The layout
  /// has to have it below the component's object. Empty for a component that code has made.
  WantedChild Child(const char* path) const { return {*this, path}; }

  /// Asks the layout for all else, such as attributes. Runs before `OnCreate`, and not at all for a
  /// component that code has made.
  virtual void Bind(Fields&) {}

  /// Once, when it is made, whether it is shown or not. In a scene, every component has its fields.
  virtual void OnCreate() {}
  /// Every time it is shown. In a scene, every component has been created.
  virtual void OnEnable() {}
  /// Once, before its first frame. In a scene, every component that is shown has been enabled, and
  /// everything has its place and size.
  virtual void OnStart() {}
  virtual void OnUpdate() { _has_update = false; }
  /// When everything has been updated, and routines and tweens have moved on.
  virtual void OnLateUpdate() { _has_late_update = false; }
  /// Sets sizes and places, even in the frame before `OnStart`. Comes again in the same frame as
  /// long as anything moves.
  virtual void OnLayout() { _has_layout = false; }
  /// Every time it is hidden, and always before it is destroyed.
  virtual void OnDisable() {}
  /// Once. The object and its children are still there, though disabled.
  virtual void OnDestroy() {}

  // The whole program has gone to the background, come back, or is about to end. Only for those
  // that run.
  virtual void OnPause() {}
  virtual void OnResume() {}
  virtual void OnQuit() {}

  /// Ends after `OnDisable`: `UntilDisabled() += bus.Add(...)` in `OnEnable` needs no removal.
  Lifetime& UntilDisabled() { return _until_disabled; }
  /// Ends after `OnDestroy`.
  Lifetime& UntilDestroyed() { return _until_destroyed; }
  /// Ends what others do only for it: `ShowPopup` takes it for a question that matters nowhere
  /// else.
  std::stop_token CancelOnDestroy();

 private:
  friend class Object;
  friend class Stage;
  friend class Template;

  using Callback = void (Component::*)();

  void Call(Callback callback);
  void Create();
  /// Enables or disables it if it has to be.
  void UpdateRunning();
  void End();
  bool HasFrameCallback() const { return _has_update || _has_late_update || _has_layout; }

  Object* _owner = nullptr;
  Life _life;
  bool _is_enabled = true;
  bool _is_created = false;
  bool _is_running = false;
  bool _has_started = false;
  bool _is_called_each_frame = false;
  // True until the empty version of the callback has been called: then nobody overrides it.
  bool _has_update = true;
  bool _has_late_update = true;
  bool _has_layout = true;

  Lifetime _until_disabled;
  Lifetime _until_destroyed;
  std::stop_source _destroyed{std::nostopstate};
};

}  // namespace Engine
