#pragma once

#include "framework/screens/task_chain_base.h"

namespace Glintara {

/// Everything begins anew with the login, because the player has another account now.
class ReturnToLoginChain : public Qtr::Tasks::Chains::TaskChainBase {
 public:
  /// A login that runs still may fail before the next frame, as its time went by meanwhile.
  ReturnToLoginChain();

 protected:
  Engine::Task<> Run() override;
};

/// The same because the player was away for long, which telemetry is told.
class ReconnectAfterTimeLapseChain final : public ReturnToLoginChain {
 private:
  Engine::Task<> Run() override;
};

}  // namespace Glintara
