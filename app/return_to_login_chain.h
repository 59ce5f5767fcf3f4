#pragma once

#include <memory>

#include "framework/screens/scene_loading_system.h"
#include "framework/screens/task_chain_base.h"

namespace Glintara {

/// Everything begins anew with the login, because the player has another account now. Whatever the
/// last screen still asks for leads nowhere.
class ReturnToLoginChain : public Qtr::Tasks::Chains::TaskChainBase {
 public:
  /// Ends a login that still runs, also one on a new connection: before `Run` begins, it may lead
  /// the player elsewhere, or fail because its time has run out while they were away.
  ReturnToLoginChain();

 protected:
  Engine::Task<> Run() override;

 private:
  const std::shared_ptr<const Qtr::Systems::SceneLoading::SceneWish> _wish;
};

/// Also returns to the login, because the player was away for long. Telemetry is told of that.
class ReconnectAfterTimeLapseChain final : public ReturnToLoginChain {
 private:
  Engine::Task<> Run() override;
};

}  // namespace Glintara
