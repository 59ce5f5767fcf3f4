#pragma once

#include <optional>

#include "engine/runtime/waits.h"
#include "framework/screens/popup_base.h"

namespace Qtr::Popups {

/// A popup that asks the player something. It closes itself with the answer:
///
///     enum class RematchAnswer { Play, Leave };
///     class Rematch final : public PopupWithAnswer<RematchAnswer> { ... };
///
///     UntilDisabled() += _play->OnClick([this] { Dismiss(RematchAnswer::Play); });
template <class Choice>
class PopupWithAnswer : public PopupBase {
 public:
  using PopupBase::Dismiss;
  /// The first answer counts.
  Engine::Task<> Dismiss(Choice answer) {
    if (!IsClosing()) _answer = std::move(answer);
    return Dismiss();
  }

  /// Ends as soon as the popup begins to go. None when it goes without an answer, for whatever
  /// reason.
  Engine::Task<std::optional<Choice>> Answer() const { return AnswerOf(this); }

 private:
  static Engine::Task<std::optional<Choice>> AnswerOf(Engine::Ref<const PopupWithAnswer> popup) {
    while (popup && !popup->IsClosing()) co_await Engine::NextFrame();
    co_return popup ? popup->_answer : std::nullopt;
  }

  std::optional<Choice> _answer;
};

}  // namespace Qtr::Popups
