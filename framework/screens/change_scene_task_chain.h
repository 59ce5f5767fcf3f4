#pragma once

#include <string>
#include <utility>

#include "framework/screens/scene_loading_system.h"
#include "framework/screens/task_chain_base.h"

namespace Qtr::Tasks::Chains {

/// For signals that ask for another scene.
class ChangeSceneTaskChain final : public TaskChainBase {
 public:
  explicit ChangeSceneTaskChain(std::string scene_name,
                                Engine::Seconds unload_delay = Engine::Seconds{0})
      : _scene_name(std::move(scene_name)), _unload_delay(unload_delay) {}

 private:
  Engine::Task<> Run() override {
    return Systems::SceneLoading::SceneLoadingSystem::Current().LoadAndShowScene(_scene_name,
                                                                                 _unload_delay);
  }

  const std::string _scene_name;
  const Engine::Seconds _unload_delay;
};

}  // namespace Qtr::Tasks::Chains
