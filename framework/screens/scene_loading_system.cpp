/*
 * Runs one scene change at a time, steered by two weak pointers: _newest is the wish that counts,
 * _running the change under way. Both expire with their last owner, so a change that is cancelled
 * or fails needs no cleanup to let the next one in.
 */
#include "framework/screens/scene_loading_system.h"

#include "engine/runtime/waits.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/stage.h"

namespace Qtr::Systems::SceneLoading {

using namespace Engine;

std::shared_ptr<const SceneWish> SceneLoadingSystem::Wish(SceneWish wish) {
  auto newest = std::make_shared<const SceneWish>(std::move(wish));
  const auto before = _newest.lock();
  // A living final wish yields only to another final one. A refused wish is still returned, and
  // its change cancels itself when compared with _newest.
  if (!before || !before->is_final || newest->is_final) _newest = newest;
  return newest;
}

Task<> SceneLoadingSystem::LoadAndShowScene(std::shared_ptr<const SceneWish> wish) {
  while (IsTransitioning()) co_await Until([this] { return !IsTransitioning(); });
  // Compared after the wait, because a newer wish may have come during it.
  if (_newest.lock() != wish) throw TaskCancelled();
  const auto change = std::move(wish);  // ends with this routine, however that ends
  _running = change;
  const std::string& scene_name = change->scene_name;
  _transition_started.Call(scene_name);

  if (_transition) {
    _transition->Owner().SetActive(true);
    co_await Frames(2);
  }
  if (_transition) {
    co_await _transition->Show();
    _transition_in_middle.Call(scene_name);
  }

  co_await LoadScene(change);

  if (_transition) co_await _transition->Hide();
  if (_transition) _transition->Owner().SetActive(false);

  _transition_completed.Call(scene_name);
}

Task<> SceneLoadingSystem::LoadScene(std::shared_ptr<const SceneWish> wish) {
  const Ref<Object> scene = Stage::Current().LoadHiddenScene(wish->scene_name);
  if (!scene) co_return;
  co_await Drawing::Prepare(*scene);
  // Preparing can take frames, in which the scene may vanish or a newer wish may arrive.
  if (!scene) co_return;
  if (_newest.lock() != wish) {
    scene->DestroyNow();
    throw TaskCancelled();
  }
  scene->SetActive(true);
  _load_completed.Call(wish->scene_name);

  if (wish->unload_delay > Seconds{0}) {
    // Starts the new scene's components before the delay, so that they can arrange its first
    // visible frame.
    Stage::Current().StartNew();
    co_await Delay(wish->unload_delay);
  }
  if (_current_scene) {
    _current_scene->DestroyNow();
    Drawing::FreeUnusedPictures();
  }
  _current_scene = scene;
  _current_scene_name = wish->scene_name;
  if (scene) Stage::Current().SetActiveScene(*scene);
  Stage::Current().StartNew();
}

}  // namespace Qtr::Systems::SceneLoading
