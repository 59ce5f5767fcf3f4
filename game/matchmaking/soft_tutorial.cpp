#include "game/matchmaking/soft_tutorial.h"

#include <cstddef>
#include <vector>

#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/pages.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/popup_with_answer.h"
#include "game/match3/duel/game_manager.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara {

using namespace Engine;

namespace {

enum class TutorialAnswer { Start };

/// The pages. The last one leads to a match.
class SoftTutorialPopup final : public Qtr::Popups::PopupWithAnswer<TutorialAnswer> {
 protected:
  void Bind(Fields& fields) override {
    fields.Child("Pages", _pages);
    fields.Children("Dots", _dots);
    fields.Child("Back", _back);
    fields.Child("Next", _next);
    fields.Child("Next/Text", _next_text);
  }

  void OnEnable() override {
    ShowPage(_pages->Page());
    UntilDisabled() += _pages->OnSwipe([this](int page) { ShowPage(page); });
    UntilDisabled() += _back->OnClick([this] { TurnTo(_pages->Page() - 1); });
    UntilDisabled() += _next->OnClick([this] {
      IsLast(_pages->Page()) ? void(Dismiss(TutorialAnswer::Start)) : TurnTo(_pages->Page() + 1);
    });
  }

 private:
  bool IsLast(int page) const { return page + 1 == std::ssize(_dots); }

  void TurnTo(int page) {
    _pages->TurnTo(page);
    ShowPage(page);
  }

  void ShowPage(int page) {
    for (int i = 0; i < std::ssize(_dots); ++i) {
      _dots[static_cast<std::size_t>(i)]->SetPicture(i == page ? "page_dot_on" : "page_dot_off");
    }
    _back->Owner().SetActive(page > 0);
    _next_text->SetKey(IsLast(page) ? "Lobby/tutorial_end_start" : "Lobby/next");
  }

  Ref<Pages> _pages;
  std::vector<Ref<Image>> _dots;
  Ref<Button> _back;
  Ref<Button> _next;
  Ref<Text> _next_text;
};

const LayoutTag<SoftTutorialPopup> Tag("SoftTutorialPopup");

}  // namespace

Task<> SoftTutorial::Run() {
  co_await Delay(Seconds{1});  // the board is seen first
  const auto popup = co_await Qtr::Popups::PopupSystem::Current().ShowPopup<SoftTutorialPopup>(
      "Popup - Soft Tutorial", {}, Qtr::Popups::EPopupPriority::High);
  // Without an answer, the player has been taken elsewhere.
  if (popup && !co_await popup->Answer()) co_return;
  FirstTimeConfig::CompleteTutorial();
  Data::GameManager::Current().CompleteTutorial();
  Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().Emit("MatchMakeScene");
}

}  // namespace Glintara
