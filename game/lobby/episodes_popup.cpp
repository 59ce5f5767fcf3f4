#include <ranges>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/list.h"
#include "framework/screens/popup_base.h"
#include "game/lobby/episode_view.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Views::Lobby {

using namespace Engine;

namespace {

/// The way from the lagoon up to the leagues.
class EpisodesPopup final : public Qtr::Popups::PopupBase {
 protected:
  void Bind(Fields& fields) override {
    fields.Child("List", _list);
    fields.Child("Row", _row);
    fields.Child("Background", _background);
    fields.Child("Close", _close);
  }

  void OnEnable() override {
    UntilDisabled() += _close->OnClick([this] { Dismiss(); });
  }

  void OnStart() override {
    const auto& model = Data::EpisodesModel::Current();
    if (!model.IsLoaded()) return;
    std::size_t count = 1;
    _list->Add<EpisodeView>(_row,
                            [&model](EpisodeView& row) { row.ShowLeague(model.GetMaxTrophy()); });
    for (const Data::Episode& episode : model.Episodes() | std::views::reverse) {
      // Where players begin is of no interest once they have left.
      const bool is_left = &episode == &model.Episodes().front() &&
                           Data::UserDataModel::Current().EpisodeIndex() > 0;
      if (is_left) continue;
      _list->Add<EpisodeView>(_row, [episode](EpisodeView& row) { row.Show(episode); });
      ++count;
    }
    _list->ScrollTo(count - 1);
  }

  /// It is farther away than the list, and moves less.
  void OnLayout() override {
    constexpr float Distance = 0.2F;
    _background->SetAnchoredPosition({0, _list->Owner().Get<Scroll>()->Position() * Distance});
  }

 private:
  Ref<List> _list;
  Template _row;
  Ref<Object> _background;
  Ref<Button> _close;
};

const LayoutTag<EpisodesPopup> Tag("EpisodesPopup");

}  // namespace

}  // namespace Glintara::Views::Lobby
