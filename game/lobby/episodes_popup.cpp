#include <cstddef>
#include <vector>

#include "engine/stage/graphics/column.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/scroll.h"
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
  void OnCreate() override {
    const auto& model = Data::EpisodesModel::Current();
    _missing->SetActive(!model.IsLoaded());
    _column->Owner().SetActive(model.IsLoaded());
    if (!model.IsLoaded()) return;
    _rows.front()->ShowLeague(model.GetMaxTrophy());
    const std::size_t last = _rows.size() - 1;
    for (std::size_t i = 0; i < last; ++i) _rows[last - i]->Show(model.Episodes()[i]);
  }

  void OnStart() override {
    // The place where players begin is left out later, unless much would be empty without it.
    const bool has_begun = Data::UserDataModel::Current().EpisodeIndex() > 0;
    Object& first = _rows.back()->Owner();
    if (has_begun && _scroll->LastPosition() > first.Size().y / 2) first.SetActive(false);
    _column->LayOut();
    _scroll->GlideTo(_scroll->LastPosition());
  }

  /// Moves the background more slowly than the list, as if it was farther away.
  void OnLayout() override {
    constexpr float Distance = 0.2f;
    _background->SetAnchoredPosition({0, _scroll->Position() * Distance});
  }

 private:
  Ref<Scroll> _scroll = Child("List");
  Ref<Column> _column = Child("Content");
  std::vector<Ref<EpisodeView>> _rows = Child("Content");
  Ref<Object> _background = Child("Background");
  /// Says why there are no episodes.
  Ref<Object> _missing = Child("Missing");
};

const LayoutTag<EpisodesPopup> Tag("EpisodesPopup");

}  // namespace

}  // namespace Glintara::Views::Lobby
