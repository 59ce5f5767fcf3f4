#include <cstddef>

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
  void OnEnable() override {
    _list->Clear();
    const auto& model = Data::EpisodesModel::Current();
    _missing->SetActive(!model.IsLoaded());
    if (!model.IsLoaded()) return;
    _list->Add<EpisodeView>(_row,
                            [&model](EpisodeView& row) { row.ShowLeague(model.GetMaxTrophy()); });
    for (std::size_t i = Data::EpisodesModel::LastEpisode; i > 0; --i) Add(model.Episodes()[i]);
  }

  void OnStart() override {
    const auto& model = Data::EpisodesModel::Current();
    if (!model.IsLoaded()) return;
    // The place where players begin is left out later, unless much would be empty without it.
    const bool has_begun = Data::UserDataModel::Current().EpisodeIndex() > 0;
    const float rows_in_view = _list->Owner().Size().y / _list->TopOf(1);
    if (!has_begun || rows_in_view >= 3.5f) Add(model.Episodes()[0]);
    auto& scroll = *_list->Owner().Get<Scroll>();
    scroll.GlideTo(scroll.LastPosition());
  }

  /// Moves the background more slowly than the list, as if it was farther away.
  void OnLayout() override {
    constexpr float Distance = 0.2f;
    _background->SetAnchoredPosition({0, _list->Owner().Get<Scroll>()->Position() * Distance});
  }

 private:
  void Add(const Data::Episode& episode) {
    _list->Add<EpisodeView>(_row, [episode](EpisodeView& row) { row.Show(episode); });
  }

  Ref<List> _list = Child("List");
  Template _row = Child("Row");
  Ref<Object> _background = Child("Background");
  /// Says why there are no episodes.
  Ref<Object> _missing = Child("Missing");
};

const LayoutTag<EpisodesPopup> Tag("EpisodesPopup");

}  // namespace

}  // namespace Glintara::Views::Lobby
