#pragma once

#include "framework/screens/task_chain_base.h"

namespace Glintara::TaskChains {

/// Signs the player in on a new connection to the game server, and leads them back to where they
/// were. If the server refuses them, the `ConnectionHandler` asks whether to try again. Players who
/// have logged in elsewhere meanwhile are asked here whether to take the game back.
class ReconnectTaskChain final : public Qtr::Tasks::Chains::TaskChainBase {
 private:
  Engine::Task<> Run() override;
  Engine::Task<> OfferToTakeTheGameBack();
};

}  // namespace Glintara::TaskChains
