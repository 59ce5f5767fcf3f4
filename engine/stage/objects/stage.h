#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/runtime/current.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/lifetime.h"
#include "engine/stage/objects/object.h"

namespace Engine {

/// Everything that there is on the screen, as one tree of objects, and what calls their components.
/// Has to be destroyed before the frame loop.
class Stage {
 public:
  static Stage& Current() { return *current<Stage>; }

  explicit Stage(FrameLoop& loop);
  /// Destroys everything, the newest first: what the first scene has at its top is created before
  /// all others, and destroyed after them.
  ~Stage();

  /// Holds the scenes.
  Object& Root() const { return *_root; }

  /// Makes the layout at this address a scene, beside those that are there. Null when it can't be
  /// loaded; the console says why. To unload a scene, destroy it.
  Object* LoadScene(std::string_view address);
  /// The same, but it is neither seen nor running until it is made active.
  Object* LoadHiddenScene(std::string_view address);
  /// Where code makes objects that belong nowhere else: the newest scene, unless one was chosen.
  Object& ActiveScene() const;
  void SetActiveScene(Object& scene) { _active_scene = scene; }

  /// Gives new components their first-frame callbacks now, and not in the next frame: what this
  /// frame shows of them is complete.
  void StartNew();

  /// Gives everything in a hidden object the size that it will have.
  void LayOutHidden(Object& object);

  /// The object that a layout has given this `id`, in whatever scene it is; null when that isn't
  /// loaded.
  Object* Find(std::string_view id) const;

  // The whole program has gone to the background, come back, or is about to end.
  void Pause() { CallRunning(&Component::OnPause); }
  void Resume() { CallRunning(&Component::OnResume); }
  void Quit() { CallRunning(&Component::OnQuit); }

 private:
  friend class Component;
  friend class Object;
  friend class Template;

  void SetId(const std::string& id, Object& object) { _ids[id] = object; }

  void CallRunning(Component::Callback callback);

  void AddRunning(Component& component);
  template <class Function>
  void ForEachRunning(Function function);
  void Update();
  void LateUpdate();
  void LayOut();

  void DestroyLater(Object& object) { _to_destroy.push_back(object); }
  void FreeLater(Object& object) { _to_free.push_back(&object); }
  void EndFrame();
  void Free();

  MakeCurrent<Stage> _current{*this};
  Object* _root = new Object(nullptr, "Stage");

  Ref<Object> _active_scene;
  std::map<std::string, Ref<Object>, std::less<>> _ids;

  std::vector<Component*> _starting;
  bool _is_starting = false;
  std::vector<Component*> _each_frame;

  std::vector<Ref<Object>> _to_destroy;
  std::vector<Object*> _to_free;

  Lifetime _steps;
};

}  // namespace Engine
