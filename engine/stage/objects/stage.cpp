#include "engine/stage/objects/stage.h"

#include <algorithm>
#include <utility>

#include "engine/runtime/console.h"
#include "engine/stage/objects/template.h"

namespace Engine {

Stage::Stage(FrameLoop& loop) {
  _root->SetActive(true);
  _steps += loop.On(FramePhase::FirstFrame, [this] { StartNew(); });
  _steps += loop.On(FramePhase::Update, [this] { Update(); });
  _steps += loop.On(FramePhase::LateUpdate, [this] { LateUpdate(); });
  _steps += loop.On(FramePhase::Layout, [this] { LayOut(); });
  _steps += loop.On(FramePhase::Destruction, [this] { EndFrame(); });
}

Stage::~Stage() {
  _root->DestroyNow();
  Free();
}

Object* Stage::LoadScene(std::string_view address) {
  Object* scene = LoadHiddenScene(address);
  if (scene) scene->SetActive(true);
  return scene;
}

Object* Stage::LoadHiddenScene(std::string_view address) {
  try {
    return &Template(address).MakeHidden(*_root);
  } catch (const std::exception& error) {
    Console::Error(error.what());
    return nullptr;
  }
}

Object& Stage::ActiveScene() const {
  if (Object* chosen = _active_scene.Get()) return *chosen;
  return _root->Children().empty() ? *_root : *_root->Children().back();
}

Object* Stage::Find(std::string_view id) const {
  const auto found = _ids.find(id);
  return found == _ids.end() ? nullptr : found->second.Get();
}

void Stage::CallRunning(Component::Callback callback) {
  std::vector<Component*> components;
  _root->CollectComponents(components);
  for (Component* component : components) {
    if (component->IsRunning()) component->Call(callback);
  }
}

void Stage::AddRunning(Component& component) {
  if (!component._has_started) _starting.push_back(&component);
  if (!component._is_called_each_frame && component.HasFrameCallback()) {
    component._is_called_each_frame = true;
    _each_frame.push_back(&component);
  }
}

void Stage::StartNew() {
  if (std::exchange(_is_starting, true)) return;    // the running call starts them, too
  for (std::size_t i = 0; i < _starting.size();) {  // more may come meanwhile
    LayOut();
    for (const std::size_t count = _starting.size(); i < count; ++i) {
      Component& component = *_starting[i];
      if (!component.IsRunning() || component._has_started) continue;
      component._has_started = true;
      component.Call(&Component::OnStart);
    }
  }
  _starting.clear();
  _is_starting = false;
}

template <class Function>
void Stage::ForEachRunning(Function function) {
  const std::size_t count = _each_frame.size();  // new components wait for the next call
  for (std::size_t i = 0; i < count; ++i) {
    if (_each_frame[i]->IsRunning()) function(*_each_frame[i]);
  }
}

void Stage::Update() {
  ForEachRunning([](Component& component) {
    if (component._has_started && component._has_update) component.Call(&Component::OnUpdate);
  });
}

void Stage::LateUpdate() {
  ForEachRunning([](Component& component) {
    if (component._has_started && component._has_late_update) {
      component.Call(&Component::OnLateUpdate);
    }
  });
}

/// A container depends on the size of its children, and they on that of the container. So the
/// layout is repeated as long as anything changes, but not for ever, as two that never agree must
/// not hold up the frame. New components get their place here before they start, as this frame
/// shows them.
void Stage::LayOut() {
  constexpr int MaxRounds = 10;
  for (int round = 0; round < MaxRounds; ++round) {
    const auto moves = Object::moves;
    ForEachRunning([](Component& component) {
      if (component._has_layout) component.Call(&Component::OnLayout);
    });
    if (Object::moves == moves) return;
  }
}

void Stage::LayOutHidden(Object& object) {
  std::vector<Component*> components;
  // Its size may depend on what has never been seen, either.
  for (const Object* around = object.Parent(); around; around = around->Parent()) {
    for (const auto& component : around->Components()) {
      components.insert(components.begin(), component.get());
    }
  }
  object.CollectComponents(components);
  for (Component* component : components) {
    if (component->_has_layout) component->Call(&Component::OnLayout);
  }
}

void Stage::EndFrame() {
  for (std::size_t i = 0; i < _to_destroy.size(); ++i) {  // more may come meanwhile
    if (Object* object = _to_destroy[i].Get()) object->DestroyNow();
  }
  _to_destroy.clear();
  Free();
}

/// A callback may destroy the very object that it is called for, so memory is given back here,
/// where no callback is running.
void Stage::Free() {
  do {
    std::erase_if(_starting, [](Component* component) { return !component->IsRunning(); });
    std::erase_if(_each_frame, [](Component* component) {
      component->_is_called_each_frame = component->IsRunning() && component->HasFrameCallback();
      return !component->_is_called_each_frame;
    });
    for (Object* object : std::exchange(_to_free, {})) object->LetGo();
  } while (!_to_free.empty());
}

}  // namespace Engine
