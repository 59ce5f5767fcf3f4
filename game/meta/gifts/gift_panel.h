#pragma once

#include <string>
#include <vector>

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/template.h"
#include "game/flights/claimed_gift.h"
#include "game/shell/models/daily_bonus_model.h"

namespace Glintara::Views::Popup {

/// Gifts that belong together: those of a day, or of a return.
class GiftPanel final : public Engine::Component {
 public:
  enum class Day { Collected, Today, ToCome };

  /// What the player gets now.
  void Show(const Data::Reward& reward);
  /// Shows the gifts of another day. Of boosters, only the kind is known.
  void Show(const std::vector<Data::Bonus>& bonuses, Day day);
  void SetTitle(std::string title) { _title->SetText(std::move(title)); }

  /// The gifts, with their places on the panel.
  std::vector<Gift> Gifts() const;
  /// They are elsewhere now.
  void TakeOutGifts() { _row->SetActive(false); }
  /// Shrinks away, and first its check mark.
  void Leave();

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  void Add(const Gift& gift);

  std::string _picture_to_come = "day_card";
  float _largest = 1;  // scale of the gifts, where there is room
  std::vector<Gift> _gifts;
  bool _is_pale = false;  // a pale panel needs dark numbers
  Engine::Ref<Engine::Image> _panel;
  Engine::Ref<Engine::CanvasGroup> _contents = Child("Contents");
  Engine::Ref<Engine::Text> _title = Child("Title");
  Engine::Ref<Engine::Object> _row = Child("Gifts");
  Engine::Template _gift = Child("Gift");
  Engine::Ref<Engine::Object> _check = Child("Check");
  Engine::Tween _breath;
};

}  // namespace Glintara::Views::Popup
