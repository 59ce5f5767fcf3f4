#include "framework/screens/scene_loading_system.h"

#include "engine/runtime/waits.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/stage.h"

namespace Qtr::Systems::SceneLoading {

using namespace Engine;

Task<> SceneLoadingSystem::LoadAndShowScene(std::string scene_name, Seconds unload_delay) {
  while (IsTransitioning()) co_await Until([this] { return !IsTransitioning(); });
  const auto change = std::make_shared<char>();  // ends with this routine, however that ends
  _running_change = change;
  _transition_started.Call(scene_name);

  if (_transition) {
    _transition->Owner().SetActive(true);
    co_await Frames(2);
  }
  if (_transition) {
    co_await _transition->Show();
    _transition_in_middle.Call(scene_name);
  }

  co_await LoadScene(scene_name, unload_delay);

  if (_transition) co_await _transition->Hide();
  if (_transition) _transition->Owner().SetActive(false);

  _transition_completed.Call(scene_name);
}

Task<> SceneLoadingSystem::LoadScene(const std::string& scene_name, Seconds unload_delay) {
  const Ref<Object> scene = Stage::Current().LoadHiddenScene(scene_name);
  if (!scene) co_return;
  co_await Drawing::Prepare(*scene);
  if (!scene) co_return;
  scene->SetActive(true);
  _load_completed.Call(scene_name);

  if (unload_delay > Seconds{0}) {
    Stage::Current().StartNew();
    co_await Delay(unload_delay);
  }
  if (_current_scene) {
    _current_scene->DestroyNow();
    Drawing::FreeUnusedPictures();
  }
  _current_scene = scene;
  _current_scene_name = scene_name;
  if (scene) Stage::Current().SetActiveScene(*scene);
  Stage::Current().StartNew();
}

}  // namespace Qtr::Systems::SceneLoading
