#pragma once

#include <string>
#include <utility>

#include "framework/screens/scene_loading_system.h"
#include "framework/screens/task_chain_base.h"

namespace Qtr::Tasks::Chains {

/// For the signal that asks for another scene.
class ChangeSceneTaskChain final : public TaskChainBase {
 public:
  explicit ChangeSceneTaskChain(std::string scene_name) : _scene_name(std::move(scene_name)) {}

 private:
  Engine::Task<> Run() override {
    return Systems::SceneLoading::SceneLoadingSystem::Current().LoadAndShowScene(_scene_name);
  }

  std::string _scene_name;
};

}  // namespace Qtr::Tasks::Chains
