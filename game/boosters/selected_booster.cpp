/*
 * Shows the picture of the booster selected for one kind and swaps it when the selection changes.
 * The choice is read from BoostersModel on enabling; after that, the signal brings each new one.
 */
#include "core/signals/signal_bus.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"
#include "game/match3/moves/booster_type.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/signals/lobby_signals.h"

namespace Glintara::Views::Boosters {

using namespace Engine;
using namespace std::chrono_literals;
using Data::BoosterClass;
using Data::BoostersModel;
using Pennoro::Core::Signals::SignalBus;

namespace {

/// The booster that the player takes along to the next match. `of` is its kind.
class SelectedBooster final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Value("of", _kind, {{"attack", BoosterClass::Attack}, {"score", BoosterClass::Score}});
  }

  void OnEnable() override {
    // Read afresh on each enabling, since a change made while this was disabled wasn't heard. The
    // icon is punched only for changes heard later.
    Show(BoostersModel::Current().Selected(_kind));
    UntilDisabled() += SignalBus::Get<Config::SelectedBoosterChangeSignal>().AddListener(
        [this](Data::EBoosterType booster) {
          // The signal carries just the booster, so its kind is looked up: with `of` set to
          // attack, a score booster leaves the icon alone. A booster without a class equals no
          // kind and is skipped too.
          if (Core::Match3::FactsOf(booster).Class != _kind) return;
          Show(booster);
          Tween::PunchScale(_icon->Owner(), {0.2f, 0.2f}, 0.4s).LinkTo(*this);
        });
  }

 private:
  void Show(Data::EBoosterType booster) {
    _icon->SetPicture(BoostersModel::Current().GetBoosterData(booster).Image);
  }

  BoosterClass _kind = BoosterClass::Attack;
  Ref<Image> _icon = Child("Icon");
};

const LayoutTag<SelectedBooster> Tag("SelectedBooster");

}  // namespace

}  // namespace Glintara::Views::Boosters
