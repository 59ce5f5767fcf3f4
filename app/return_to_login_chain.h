#pragma once

#include "framework/screens/task_chain_base.h"

namespace Glintara {

/// Everything begins anew with the login, because the player was away for long or has another
/// account now.
class ReturnToLoginChain final : public Qtr::Tasks::Chains::TaskChainBase {
 public:
  /// A login that runs still may fail before the next frame, as its time went by meanwhile.
  ReturnToLoginChain();

 private:
  Engine::Task<> Run() override;
};

}  // namespace Glintara
