/*
 * Shows a shelf with a card for each booster of one kind and keeps it in step with the player's
 * data, the language and the choice. Fill makes and fills the cards, then lets Light mark them;
 * the signals heard while the grid is enabled run one of the two again. A tap goes through Tap,
 * which explains a locked booster, chooses one for the match or offers it for sale. The choice
 * itself is kept in BoostersModel, and Light reads it back from there.
 */
#include <algorithm>
#include <vector>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/graphics/grid.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/objects/template.h"
#include "engine/storage/texts.h"
#include "framework/log/qtr_logger.h"
#include "framework/screens/popup_system.h"
#include "game/boosters/booster_coin_buy.h"
#include "game/boosters/booster_view.h"
#include "game/match3/moves/booster_type.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/tooltip.h"

namespace Glintara::Views::Boosters {

using namespace Engine;
using namespace Qtr::Popups;
using Data::BoosterClass;
using Data::BoostersModel;
using Data::EBoosterType;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Systems::Logging::QtrLogger;
using State = BoosterView::State;

namespace {

/// All boosters of one kind. On `for-match` shelves, a tap chooses the one that comes along.
class BoostersGrid final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Value("of", _kind, {{"attack", BoosterClass::Attack}, {"score", BoosterClass::Score}});
    fields.Value("for-match", _is_for_match);
  }

  /// The cards are there before they are seen, so that their pictures can be made in time.
  void OnCreate() override { Fill(); }

  // Fills again although OnCreate did, because the listeners below are gone while the grid is
  // disabled and changes made meanwhile would be missed.
  void OnEnable() override {
    Fill();
    UntilDisabled() += SignalBus::Get<Config::UserInfoChangeResponseSignal>().AddListener(
        [this](const auto&) { Fill(); });
    UntilDisabled() += Texts::Current().OnLanguageChanged([this] { Fill(); });
    // A booster that was just bought is chosen at once.
    UntilDisabled() += SignalBus::Get<Config::SelectedBoosterChangeSignal>().AddListener(
        [this](auto) { Light(); });
  }

 private:
  // Cards are reused and never removed. Going from 5 boosters to 3 leaves 5 cards, two of them
  // inactive.
  void Fill() {
    const auto& boosters = BoostersModel::Current().GetSortedBoosters(_kind);
    while (_cards.size() < boosters.size()) AddCard();
    // Attacks have room for one row, the others for two. Four smaller cards fit side by side.
    if (_cards.size() > (_kind == BoosterClass::Attack ? 3 : 6)) {
      _shelf->SetColumns(4);
      // Four cards at this scale take 4 * 0.74 = 2.96 card widths, just within the three of a
      // full-size row.
      _shelf->Owner().SetScale(0.74f);
    }
    for (std::size_t i = 0; i < _cards.size(); ++i) {
      _cards[i]->Owner().SetActive(i < boosters.size());
      if (i < boosters.size()) _cards[i]->Show(boosters[i]);
    }
    Light();
  }

  void AddCard() {
    const Ref<BoosterView> card = _card.Make(_shelf->Owner()).Get<BoosterView>();
    _cards.push_back(card);
    // These listeners last as long as the grid, because a card gets them just once, when it is
    // made.
    UntilDestroyed() += card->OnTap([this, card] { Tap(*card); });
    UntilDestroyed() += card->OnBuy([card] { Sell(*card); });
  }

  void Light() {
    const auto chosen = BoostersModel::Current().Selected(_kind);
    for (const Ref<BoosterView>& card : _cards) {
      if (_is_for_match) {
        card->SetChosen(card->Booster().Id == chosen);
      } else {
        card->SetLit(card->GetState() == State::InStock);
      }
    }
  }

  // Locked is tested first, so a tap neither chooses nor sells a locked booster. On a `for-match`
  // shelf, a booster that isn't in stock is offered for sale instead of being chosen.
  void Tap(const BoosterView& card) {
    if (card.GetState() == State::Locked) {
      TellEpisode(card);
    } else if (_is_for_match) {
      card.GetState() == State::InStock ? Choose(card.Booster().Id) : Sell(card);
    } else {
      Sell(card);
    }
  }

  static void Sell(const BoosterView& card) {
    // The buy listener comes here without passing through Tap, so this check can't be left to Tap.
    if (!card.IsForSale()) return;
    PopupSystem::Current().ShowPopup<Popup::BoosterCoinBuy>("Popup - Booster Coin Buy",
                                                            card.Booster(), Above);
  }

  // The edge is judged from the grid's own position: with the grid at x = 0, a card at -1.5 gets
  // the first tooltip and a card at -1 the usual one.
  void TellEpisode(const BoosterView& card) {
    // Cards at the left edge have no room for the usual tooltip, and show another one.
    const bool is_first = card.Owner().Position().x < Owner().Position().x - 1;
    UI::Tooltip& tooltip = is_first ? *_first_tooltip : *_tooltip;
    tooltip.Owner().SetPosition(card.Owner().Position());
    tooltip.Show(
        Qorvel::Core::Format(Texts::Current().Get("Boosters/locked"), card.Booster().EpisodeIndex));
  }

  // Doesn't mark the card itself: Light does so when SelectedBoosterChangeSignal arrives.
  void Choose(EBoosterType booster) {
    QtrLogger::Info(Qorvel::Core::Format(
        _kind == BoosterClass::Attack
            ? "[AttackBoosterView]::OnBoosterSelected Attack Booster Index: {0}"
            : "[ScoreBoosterView]::OnBoosterSelected: Score Booster Index: {0}",
        booster));
    BoostersModel::Current().Select(booster);
  }

  BoosterClass _kind = BoosterClass::Attack;
  bool _is_for_match = false;
  Ref<Grid> _shelf = Child("Cards");
  Template _card = Child("Card");
  Ref<UI::Tooltip> _tooltip = Child("Tooltip");
  Ref<UI::Tooltip> _first_tooltip = Child("FirstTooltip");
  std::vector<Ref<BoosterView>> _cards;
};

const LayoutTag<BoostersGrid> Tag("BoostersGrid");

}  // namespace

}  // namespace Glintara::Views::Boosters
