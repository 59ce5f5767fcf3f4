#include <algorithm>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/storage/texts.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/player_signals.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using Data::EpisodesModel;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Core::Format;

namespace {

/// The player's episode, and how far it is to the next one.
class PlayPanel final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Child("Episode", _episode);
    fields.Child("Progress", _progress);
    fields.Child("Fill", _fill);
  }

  void OnEnable() override {
    SetTrophyBar();
    UntilDisabled() += SignalBus::Get<Config::UserInfoChangeResponseSignal>().AddListener(
        [this](const auto&) { SetTrophyBar(); });
  }

 private:
  void SetTrophyBar() {
    const auto& user = Data::UserDataModel::Current();
    const int episode = user.EpisodeIndex();
    const int goal = EpisodesModel::Current().GetEpisodeTrophyUpper(episode) +
                     (episode < EpisodesModel::LastEpisode ? 1 : 0);
    _episode->SetText(Format("{0} {1}", Texts::Current().Get("Lobby/episode"), episode + 1));
    _progress->SetText(Format("{0}/{1}", user.Trophy(), goal));
    const float part = goal > 0 ? static_cast<float>(user.Trophy()) / static_cast<float>(goal) : 0;
    _fill->SetFillAmount(std::clamp(part, 0.0F, 1.0F));
  }

  Ref<Text> _episode;
  Ref<Text> _progress;
  Ref<Image> _fill;
};

const LayoutTag<PlayPanel> Tag("PlayPanel");

}  // namespace

}  // namespace Glintara::Views::Lobby
