#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/stage/geometry/geometry.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/placement.h"
#include "engine/stage/objects/ref.h"

namespace Engine {

class Stage;

/// Something on the stage: a name, a place, components that make it do things, and children that
/// move with it. A scene is an object at the top of the tree.
///
/// Every object is a rectangle in its parent's; things of the world, like stones, just have no
/// size. Lengths are in units of the parent, x to the right and y up.
class Object final : public RoutineHost {
 public:
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;

  const std::string& Name() const { return _name; }

  // The tree.

  Object* Parent() const { return _parent; }
  /// In the order they are drawn: the last one lies on top.
  std::span<Object* const> Children() const { return _children; }
  Object& AddChild(std::string name);
  /// The nearest object below it with this name, or null; "You/Score" is the score below you.
  Object* Child(std::string_view path) const;
  /// On top of the other children of its parent.
  void MoveToFront();

  /// Its own switch. It is shown when all of its parents are active too.
  bool IsActive() const { return _is_active; }
  void SetActive(bool is_active);
  bool IsShown() const { return _is_shown; }

  // All components of it and its children are disabled, then destroyed, the newest first. Every
  // `Ref` reads empty afterwards.

  void DestroyNow();
  /// At the end of the frame, after it has been drawn.
  void Destroy();
  bool IsAlive() const override { return !_life.IsOver(); }

  // Components.

  /// Creates it, and enables it if the object is shown. `constructor_values` are for components
  /// that only code makes.
  template <std::derived_from<Component> T, class... Args>
  T& Add(Args&&... constructor_values) {
    auto component = std::make_unique<T>(std::forward<Args>(constructor_values)...);
    T& added = *component;
    Add(std::move(component));
    return added;
  }
  void Add(std::unique_ptr<Component> component);

  /// The first one that is a `T`, or null.
  template <class T>
  T* Get() const;
  /// The same, looking in the parents too.
  template <class T>
  T* GetInParents() const;
  std::span<const std::unique_ptr<Component>> Components() const { return _components; }

  // The place.

  /// Its place in the world. Can't be set while a parent is scaled down to nothing.
  Vector2 Position() const { return ToWorld().origin; }
  void SetPosition(Vector2 position);
  /// Its place, counted from the pivot of the parent.
  Vector2 LocalPosition() const;
  void SetLocalPosition(Vector2 position);
  /// How far it is moved from where its placement puts it: the `offset` of a layout.
  Vector2 AnchoredPosition() const { return _placement.anchored_position; }
  void SetAnchoredPosition(Vector2 position);

  // Within the parent. Degrees go counter-clockwise.
  float Rotation() const { return _placement.rotation; }
  void SetRotation(float degrees);
  Vector2 Scale() const { return _placement.scale; }
  void SetScale(Vector2 scale);
  void SetScale(float scale) { SetScale({scale, scale}); }

  Vector2 Size() const;
  /// The object keeps to its side of the parent when its size changes.
  void SetSize(Vector2 size);
  /// Its rectangle in its own space.
  Rect Area() const;

  const Placement& GetPlacement() const { return _placement; }
  void SetPlacement(const Placement& placement);

  /// From its own space, where the pivot is the origin, to the world.
  const Affine& ToWorld() const;

  Life GetLife() const { return _life; }

  void HoldForRoutine() const override { ++_holders; }
  void LetGoOfRoutine() const noexcept override { LetGo(); }

 private:
  friend class Component;
  friend class Stage;
  friend class Template;

  /// Callbacks are for objects that live: not while a layout is being read, nor once the
  /// destruction has begun.
  enum class State : unsigned char { InTheMaking, Living, Ending };

  Object(Object* parent, std::string name);
  ~Object();

  /// Parents first.
  void CollectComponents(std::vector<Component*>& components) const;
  void SetState(State state);
  /// Brings what a layout has made to life.
  void Begin();

  /// Enables or disables components that have come into view or gone out of it.
  void UpdateShown();
  void CollectTurned(std::vector<Component*>& components);
  void Bury();
  void LetGo() const noexcept;

  template <class T>
  void Change(T& part, const T& value);
  void MarkMoved() const;
  void UpdatePlace() const;
  Vector2 RestingPosition() const;

  static std::uint64_t moves;  // of all objects since the program started

  Object* _parent;
  std::vector<Object*> _children;
  std::vector<std::unique_ptr<Component>> _components;

  Placement _placement;
  // Follow from the placements of this and its parents, once somebody asks.
  mutable bool _has_moved = true;
  mutable Vector2 _size;
  mutable Affine _to_world;

  bool _is_active = true;
  bool _is_shown = false;
  State _state = State::Living;
  mutable int _holders = 1;  // the tree, and routines
  Life _life = Life::Begin();
  std::string _name;
};

template <class T>
T* Object::Get() const {
  for (const auto& component : _components) {
    if (auto* found = dynamic_cast<T*>(component.get())) return found;
  }
  return nullptr;
}

template <class T>
T* Object::GetInParents() const {
  for (const Object* object = this; object; object = object->_parent) {
    if (T* found = object->Get<T>()) return found;
  }
  return nullptr;
}

}  // namespace Engine
