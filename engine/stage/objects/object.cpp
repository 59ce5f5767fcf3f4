/*
 * Keeps the tree of objects, decides what is shown, and takes components from creation to
 * destruction. Begin, SetActive and DestroyNow change an object's state or switch and then call
 * UpdateShown, which tells the components concerned. Components are collected before their
 * callbacks run, since a callback may change the tree. Bury hands destroyed objects to the stage
 * instead of deleting them on the spot. Places are worked out on demand: setters mark an object
 * and all below it as moved, and UpdatePlace computes size and transform when somebody asks.
 */
#include "engine/stage/objects/object.h"

#include <algorithm>
#include <stdexcept>

#include "engine/stage/objects/stage.h"

namespace Engine {

std::uint64_t Object::moves = 0;

Object::Object(Object* parent, std::string name) : _parent(parent), _name(std::move(name)) {}

Object::~Object() = default;

// The tree.

Object& Object::AddChild(std::string name) {
  if (!IsAlive()) throw std::logic_error(_name + " has been destroyed.");
  auto* child = new Object(this, std::move(name));
  // The child joins in its parent's state, so components added to it are created at once when the
  // parent is living.
  child->_state = _state;
  child->_is_shown = _is_shown;
  _children.push_back(child);
  return *child;
}

Object* Object::Child(std::string_view path) const {
  const std::string_view name = path.substr(0, path.find('/'));
  // Grows while it is walked, which makes the search go level by level. For "Panel/Title" the
  // nearest Panel is found first and Title is then searched below it; no other Panel is tried if
  // that fails.
  std::vector<const Object*> nearest{this};
  for (std::size_t i = 0; i < nearest.size(); ++i) {
    for (Object* child : nearest[i]->_children) {
      if (child->_name == name) {
        return name == path ? child : child->Child(path.substr(name.size() + 1));
      }
      nearest.push_back(child);
    }
  }
  return nullptr;
}

void Object::MoveToFront() {
  if (!_parent) return;
  auto& siblings = _parent->_children;
  const auto place = std::ranges::find(siblings, this);
  std::rotate(place, place + 1, siblings.end());
}

// What is shown.

void Object::SetActive(bool is_active) {
  _is_active = is_active;
  UpdateShown();
}

void Object::UpdateShown() {
  std::vector<Component*> turned;
  CollectTurned(turned);
  // Parents are collected before their children, so hiding has to turn the list round to disable
  // the children first.
  if (!_is_shown) std::ranges::reverse(turned);
  for (Component* component : turned) component->UpdateRunning();
}

void Object::CollectTurned(std::vector<Component*>& components) {
  const bool is_shown = _is_active && _state == State::Living && (!_parent || _parent->_is_shown);
  // What is below depends on this object's value, so without a change here there is none further
  // down.
  if (is_shown == _is_shown) return;
  _is_shown = is_shown;
  for (const auto& component : _components) components.push_back(component.get());
  for (Object* child : _children) child->CollectTurned(components);
}

// From the first to the last callback.

void Object::Add(std::unique_ptr<Component> component) {
  Component& added = *component;
  added._owner = this;
  added._life = _life;
  _components.push_back(std::move(component));
  added.Create();
  added.UpdateRunning();
}

void Object::CollectComponents(std::vector<Component*>& components) const {
  for (const auto& component : _components) components.push_back(component.get());
  for (const Object* child : _children) child->CollectComponents(components);
}

void Object::SetState(State state) {
  _state = state;
  for (Object* child : _children) child->SetState(state);
}

void Object::Begin() {
  if (_parent->_state != State::Living) return;  // it comes to life with its parent
  std::vector<Component*> made;
  CollectComponents(made);
  SetState(State::Living);
  for (Component* component : made) component->Create();
  UpdateShown();
}

void Object::Destroy() {
  if (IsAlive()) Stage::Current().DestroyLater(*this);
}

void Object::DestroyNow() {
  if (_state == State::Ending) return;
  SetState(State::Ending);
  // With the state at Ending nothing here counts as shown, so this disables what runs.
  UpdateShown();

  std::vector<Component*> ending;
  CollectComponents(ending);
  std::ranges::reverse(ending);
  // A callback may destroy the object while its components are still being disabled: this disables
  // the rest.
  for (Component* component : ending) component->UpdateRunning();
  for (Component* component : ending) component->End();

  if (!IsAlive()) return;  // a callback has destroyed the parent, and this with it
  if (_parent) std::erase(_parent->_children, this);
  Bury();
}

void Object::Bury() {
  for (Object* child : _children) child->Bury();
  _children.clear();
  _parent = nullptr;
  _life.End();
  Stage::Current().FreeLater(*this);
}

void Object::LetGo() const noexcept {
  if (--_holders == 0) delete this;
}

// The place.

// Every setter computes anew from what is given, so that setting the same again changes nothing.

Vector2 Object::RestingPosition() const {
  const Placement& place = _placement;
  // With a pivot of 0.5, a side of 0 and a width of 100, this is 50; a parent 200 wide with pivot
  // 0.5 adds -100, so the object rests at -50.
  const Vector2 from_side = (place.pivot - place.side) * Size();
  if (!_parent) return from_side;
  return from_side + (place.side - _parent->_placement.pivot) * _parent->Size();
}

Vector2 Object::LocalPosition() const {
  return RestingPosition() + _placement.anchored_position;
}

void Object::SetLocalPosition(Vector2 position) {
  SetAnchoredPosition(position - RestingPosition());
}

void Object::SetPosition(Vector2 position) {
  if (_parent && _parent->ToWorld().IsFlat()) return;
  SetLocalPosition(_parent ? _parent->ToWorld().Inverse() * position : position);
}

template <class T>
void Object::Change(T& part, const T& value) {
  if (part == value) return;
  part = value;
  ++moves;
  MarkMoved();
}

void Object::SetAnchoredPosition(Vector2 position) {
  Change(_placement.anchored_position, position);
}

void Object::SetRotation(float degrees) {
  Change(_placement.rotation, degrees);
}

void Object::SetScale(Vector2 scale) {
  Change(_placement.scale, scale);
}

void Object::SetSize(Vector2 size) {
  // A width of 120 with a part of 0.5 of a parent 200 wide leaves 20 units.
  if (_parent) size -= _placement.part * _parent->Size();
  Change(_placement.units, size);
}

void Object::SetPlacement(const Placement& placement) {
  Change(_placement, placement);
}

Vector2 Object::Size() const {
  UpdatePlace();
  return _size;
}

Rect Object::Area() const {
  return {-(_placement.pivot * Size()), Size()};
}

const Affine& Object::ToWorld() const {
  UpdatePlace();
  return _to_world;
}

/// When an object has moved, everything below it has moved, too.
void Object::MarkMoved() const {
  // A marked object has marked all below it already; UpdatePlace keeps this true, as it brings the
  // parents up to date along with the child.
  if (_has_moved) return;
  _has_moved = true;
  for (const Object* child : _children) child->MarkMoved();
}

void Object::UpdatePlace() const {
  if (!_has_moved) return;
  // Cleared first, because LocalPosition asks for Size, which comes back here and would otherwise
  // recurse without end. For the same reason _size has to be final before that call.
  _has_moved = false;
  _size = _placement.units;
  if (_parent) _size += _placement.part * _parent->Size();
  _to_world = Affine::Make(LocalPosition(), _placement.rotation, _placement.scale);
  if (_parent) _to_world = _parent->ToWorld() * _to_world;
}

}  // namespace Engine
