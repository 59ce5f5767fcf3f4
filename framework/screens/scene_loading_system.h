#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"
#include "engine/runtime/shared_listeners.h"
#include "engine/runtime/task.h"
#include "engine/stage/objects/object.h"
#include "framework/screens/scene_transition_base.h"

namespace Qtr::Systems::SceneLoading {

/// Another scene that somebody wants.
struct SceneWish {
  std::string scene_name;
  /// How long the previous scene stays beside the new one.
  Engine::Seconds unload_delay{0};
  /// Until this scene is there, only another final wish replaces it.
  bool is_final = false;
};

/// Shows one content scene at a time. The start scene always stays loaded. Has to live as long as
/// frames run.
class SceneLoadingSystem {
 public:
  using SceneListener = std::function<void(const std::string& scene_name)>;

  static SceneLoadingSystem& Current() { return *Engine::current<SceneLoadingSystem>; }

  /// Call it as soon as somebody wants another scene, and keep the result until it is there. The
  /// newest wish counts: scenes that were wanted before and aren't shown yet never will be.
  std::shared_ptr<const SceneWish> Wish(SceneWish wish);
  /// Loads the scene, and unloads the previous one. If it can't be loaded, the previous one stays.
  /// While another change is running, this one waits for its end. Cancelled when another wish
  /// counts.
  Engine::Task<> LoadAndShowScene(std::shared_ptr<const SceneWish> wish);
  Engine::Task<> LoadAndShowScene(std::string scene_name,
                                  Engine::Seconds unload_delay = Engine::Seconds{0}) {
    return LoadAndShowScene(Wish({std::move(scene_name), unload_delay}));
  }

  /// The name of the latest content scene; empty before the first.
  const std::string& CurrentSceneName() const { return _current_scene_name; }
  bool IsTransitioning() const { return !_running.expired(); }
  /// Whether this scene is there, and nobody wants another: what is opened now belongs to it.
  bool StaysIn(const std::string& scene_name) const {
    return _current_scene_name == scene_name && _newest.expired();
  }

  /// Covers the screen during every change from now on. The game doesn't use one.
  void SetTransition(Engine::Ref<Transitions::SceneTransitionBase> transition) {
    _transition = transition;
  }

  // The steps of a change, in this order.

  Engine::Handle OnSceneTransitionStarted(SceneListener listener) {
    return _transition_started.Add(std::move(listener));
  }
  /// Called only when a transition covers the screen.
  Engine::Handle OnSceneTransitionInMiddle(SceneListener listener) {
    return _transition_in_middle.Add(std::move(listener));
  }
  /// Not called when the scene couldn't be loaded. The previous one is still there.
  Engine::Handle OnSceneLoadCompleted(SceneListener listener) {
    return _load_completed.Add(std::move(listener));
  }
  Engine::Handle OnSceneTransitionCompleted(SceneListener listener) {
    return _transition_completed.Add(std::move(listener));
  }

 private:
  using SceneEvent = Engine::SharedListeners<const std::string&>;

  Engine::Task<> LoadScene(std::shared_ptr<const SceneWish> wish);

  SceneEvent _transition_started;
  SceneEvent _transition_in_middle;
  SceneEvent _load_completed;
  SceneEvent _transition_completed;

  Engine::Ref<Transitions::SceneTransitionBase> _transition;
  Engine::Ref<Engine::Object> _current_scene;
  std::string _current_scene_name;
  std::weak_ptr<const SceneWish> _running;
  std::weak_ptr<const SceneWish> _newest;

  Engine::MakeCurrent<SceneLoadingSystem> _current{*this};
};

}  // namespace Qtr::Systems::SceneLoading
