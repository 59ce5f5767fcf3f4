/*
 * Holds one booster with the state worked out for it, and passes taps and purchases on to its
 * owner as callbacks. The owner calls `Show` first and may then read the booster and the state
 * back. The view itself neither buys nor selects anything.
 */
#pragma once

#include <functional>

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/web/booster_response.h"

namespace Glintara::Views::Boosters {

/// Whether the player has a booster, and how many, or which episode unlocks it.
class BoosterView final : public Engine::Component {
 public:
  // `InStock` also covers a default booster with a count of 0, as it doesn't run out.
  enum class State { Locked, SoldOut, InStock };

  void Show(const Data::Booster& booster);
  // Changes only the light. `SetChosen` sets the light too, so the later of the two calls wins.
  void SetLit(bool is_lit);
  /// For the next match.
  void SetChosen(bool is_chosen);

  const Data::Booster& Booster() const { return _booster; }
  State GetState() const { return _state; }
  /// False for a booster that only later versions of the game know.
  bool IsForSale() const { return Core::Match3::FactsOf(_booster.Id).IsBuilt(); }
  Engine::Handle OnBuy(std::function<void()> action) { return _buy->OnClick(std::move(action)); }
  // Listens to the button on the view's own object, while `OnBuy` uses the child button that
  // `Show` may hide.
  Engine::Handle OnTap(std::function<void()> action) {
    return Owner().Get<Engine::Button>()->OnClick(std::move(action));
  }

 private:
  Data::Booster _booster;
  // Empty braces give the first value, so a view counts as `Locked` until `Show` has run.
  State _state{};

  Engine::Ref<Engine::Image> _light = Child("Light");
  Engine::Ref<Engine::Image> _icon = Child("Icon");
  Engine::Ref<Engine::Object> _lock = Child("Lock");
  Engine::Ref<Engine::Object> _check = Child("Check");
  Engine::Ref<Engine::Object> _stock = Child("Stock");
  Engine::Ref<Engine::Text> _count = Child("Count");
  Engine::Ref<Engine::Object> _endless = Child("Endless");
  Engine::Ref<Engine::Text> _episode = Child("Episode");
  Engine::Ref<Engine::Object> _sold_out = Child("SoldOut");
  Engine::Ref<Engine::Button> _buy = Child("Buy");
};

}  // namespace Glintara::Views::Boosters
