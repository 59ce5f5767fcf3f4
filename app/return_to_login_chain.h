#pragma once

#include "framework/screens/task_chain_base.h"

namespace Glintara {

/// Everything begins anew with the login, because the player was away for long or has another
/// account now.
class ReturnToLoginChain final : public Qtr::Tasks::Chains::TaskChainBase {
 private:
  Engine::Task<> Run() override;
};

}  // namespace Glintara
