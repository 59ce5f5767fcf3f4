#pragma once

#include "framework/screens/task_chain_base.h"

namespace Glintara::TaskChains {

/// On a new connection to the game server: the player goes on where they were. When the server
/// doesn't let them in, the connection watch asks them, unless they play elsewhere now.
class ReconnectTaskChain final : public Qtr::Tasks::Chains::TaskChainBase {
 private:
  Engine::Task<> Run() override;
  Engine::Task<> OfferToTakeTheGameBack();
};

}  // namespace Glintara::TaskChains
