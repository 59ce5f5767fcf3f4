#pragma once

#include <cstdint>

#include "framework/screens/task_chain_base.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Tasks {

/// Fetches the table of the player's league, and shows it.
class ShowLeagueTaskChain final : public Qtr::Tasks::Chains::TaskChainBase {
 public:
  explicit ShowLeagueTaskChain(bool is_from_league_page)
      : _is_from_league_page(is_from_league_page) {}

 private:
  Engine::Task<> Run() override;

  const bool _is_from_league_page;
  const std::int64_t _player = Data::UserDataModel::Current().UserId();
};

}  // namespace Glintara::Tasks
