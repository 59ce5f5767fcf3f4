#pragma once

#include "framework/screens/task_chain_base.h"

namespace Glintara::Tasks {

/// The player wants to see the table of the league.
class ShowLeagueTaskChain final : public Qtr::Tasks::Chains::TaskChainBase {
 private:
  Engine::Task<> Run() override;
};

}  // namespace Glintara::Tasks
