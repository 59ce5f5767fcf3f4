/*
 * Fades the menu of a match in and out. Show switches the owner on, so OnEnable connects the
 * buttons and unfolds them; Hide fades the menu and switches the owner off at the end.
 * UnfoldButtons moves the buttons, so it depends on the places that OnCreate has stored.
 */
#include "game/session/dropdown_menu.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "framework/display/screenshot_utils.h"
#include "framework/screens/popup_system.h"
#include "game/meta/feedback/feedback.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<DropdownMenu> Tag("DropdownMenu");

void DropdownMenu::Bind(Fields&) {
  _all = Owner().Get<CanvasGroup>();
}

void DropdownMenu::OnCreate() {
  for (const Ref<Button>& button : _buttons) {
    _places.push_back(button->Owner().AnchoredPosition().y);
  }
}

void DropdownMenu::OnEnable() {
  UntilDisabled() += _outside->OnTouch([this](const Touch& touch) {
    if (touch.phase == TouchPhase::Ended) Hide();
  });
  UntilDisabled() += _close->OnClick([this] { Hide(); });
  UntilDisabled() += _leave->OnClick([this] {
    Hide();
    _left.Call();
  });
  UntilDisabled() += _feedback->OnClick([this] { WriteToUs(); });
  UnfoldButtons();
}

void DropdownMenu::Show() {
  Owner().SetActive(false);  // it may still be fading
  Owner().SetActive(true);
}

Tween DropdownMenu::Hide() {
  // Touches stop as the fade begins, so a second tap can't leave twice. UnfoldButtons allows them
  // again.
  _all->SetTouchable(false);
  const Tween fade = Tween::Fade(*_all, 0, 0.25s).OnComplete([this] { Owner().SetActive(false); });
  _motion = fade;
  return fade;
}

Task<> DropdownMenu::WriteToUs() {
  // The fade has to end before the screenshot is taken, or the menu would be in the picture.
  co_await Hide();
  if (IsShown()) co_return;  // the player has opened it again
  auto screenshot = co_await Qtr::Utils::ScreenshotUtils::TakeScreenshot();
  Qtr::Popups::PopupSystem::Current().ShowPopup<Popup::Feedback>(
      "Popup - Feedback", Popup::FeedbackPopupData{.Screenshot = std::move(screenshot)},
      Qtr::Popups::Above, CancelOnDestroy());
}

void DropdownMenu::UnfoldButtons() {
  _all->SetTouchable(true);
  _all->SetAlpha(0);
  const auto unfolding = Sequence().Append(Tween::Fade(*_all, 1, 0.5s));
  // The first button stays where it is, and the others start from its height.
  for (std::size_t i = 1; i < _buttons.size(); ++i) {
    _buttons[i]->SetInteractable(false);
    Object& button = _buttons[i]->Owner();
    button.SetAnchoredPosition({button.AnchoredPosition().x, _places.front()});
    // Lower buttons take longer: the one at index 3 moves for 0.3 s and can be tapped after 0.15
    // s.
    const Seconds time = 0.1s * static_cast<double>(i);
    unfolding.At(0s, Tween::MoveAnchoredY(button, _places[i], time).SetEase(Ease::OutBack));
    // By then it has reached its place, and only swings back.
    unfolding.At(time / 2, [this, i] { _buttons[i]->SetInteractable(true); });
  }
  _motion = unfolding.LinkTo(*this);
}

}  // namespace Glintara::Views::Game
