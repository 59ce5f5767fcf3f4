/*
 * Makes a wish for a scene when the chain is constructed, and loads and shows that scene when the
 * chain runs. Both steps look up the current scene loading system, so there has to be one at both
 * times.
 */
#pragma once

#include <memory>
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
      : _wish(Systems::SceneLoading::SceneLoadingSystem::Current().Wish(
            {std::move(scene_name), unload_delay})) {}

 private:
  Engine::Task<> Run() override {
    return Systems::SceneLoading::SceneLoadingSystem::Current().LoadAndShowScene(_wish);
  }

  const std::shared_ptr<const Systems::SceneLoading::SceneWish> _wish;
};

}  // namespace Qtr::Tasks::Chains
