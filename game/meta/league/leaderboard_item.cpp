/*
 * Fills a row of the league table with a player's rank, name and batteries, and with either a
 * chest or an arrow for the way the player is going. Show stores the rank first, because ShowRank,
 * ShowChest and the click on the chest all read it from _ranking.
 */
#include "game/meta/league/leaderboard_item.h"

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "framework/display/text_utils.h"
#include "game/meta/league/chest/chest_picture.h"
#include "game/shell/models/league_model.h"
#include "game/shell/signals/league_signals.h"

namespace Glintara::Views::League {

using namespace Engine;
using namespace Qtr::Utils;
using Data::ERankingStatus;

const LayoutTag<LeaderboardItem> Tag("LeaderboardItem");

void LeaderboardItem::OnEnable() {
  UntilDisabled() += _chest->OnClick([this] {
    Pennoro::Core::Signals::SignalBus::Get<Config::ShowRewardTooltipSignal>().Emit(
        _ranking, _chest->Owner().Position());
  });
}

void LeaderboardItem::Show(const Data::LeaderboardData& player, Details details) {
  _ranking = player.Ranking;
  ShowRank();
  _name->SetText(player.UserName);
  _batteries->SetText(TextUtils::FormatCount(player.BatteryCount));
  // Fits the box to the width of the new number and keeps its height.
  _batteries->Owner().SetSize({_batteries->Width(), _batteries->Owner().Size().y});
  // Both are hidden first, since ShowChest and ShowWay only turn things on and may return without
  // doing so.
  _chest->Owner().SetActive(false);
  _way->Owner().SetActive(false);
  if (details == Details::Chest) {
    ShowChest();
  } else {
    ShowWay(player.RankingStatus);
  }
}

void LeaderboardItem::ShowRank() {
  constexpr int Medals = 3;
  // Rank 2 gets medal_2 with its number on it, rank 7 only the number, and rank 0 neither.
  const bool has_medal = 1 <= _ranking && _ranking <= Medals;
  const std::string place = _ranking > 0 ? std::to_string(_ranking) : "";
  _medal->Owner().SetActive(has_medal);
  if (has_medal) _medal->SetPicture("medal_" + place);
  _place_on_medal->SetText(place);
  _place->SetText(has_medal ? "" : place);
}

void LeaderboardItem::ShowChest() {
  const auto* definition = Data::LeagueModel::Current().TryGetRewardDefinition(_ranking);
  if (!definition) return;
  _chest->Owner().SetActive(true);
  _chest_picture->SetPicture(ChestPicture(definition->ChestType));
}

void LeaderboardItem::ShowWay(ERankingStatus status) {
  if (status == ERankingStatus::Idle) return;
  _way->Owner().SetActive(true);
  _way->SetPicture(status == ERankingStatus::Promoting ? "zone_up" : "zone_down");
}

}  // namespace Glintara::Views::League
