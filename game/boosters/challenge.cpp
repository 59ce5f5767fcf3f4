/*
 * Puts a friend's challenge to the player and passes the answer to the listeners. A tap on either
 * button goes through Answer, which swaps the question for the waiting sign and brings it back
 * after three seconds, so that the player can answer again. SetData also hands over the stop token
 * that closes the popup.
 */
#include "game/boosters/challenge.h"

#include "core/text/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "engine/storage/texts.h"
#include "framework/display/text_utils.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<Challenge> Tag("Challenge");

void Challenge::SetData(const ChallengePopupData& data) {
  _name->SetText(data.Name);
  _dialogue->SetText(Qorvel::Core::Format(
      Texts::Current().Get("Popups/challenge_dialogue"),
      Qtr::Utils::TextUtils::GetNameForSentence(Data::UserDataModel::Current().Name())));
  CloseWith(data.IsOver);
}

void Challenge::OnEnable() {
  UntilDisabled() += _accept->OnClick([this] { Answer(ChallengeAnswer::Accept); });
  UntilDisabled() += _decline->OnClick([this] { Answer(ChallengeAnswer::Deny); });
}

void Challenge::Answer(ChallengeAnswer answer) {
  // Locks both buttons before the listeners are called, so a quick second tap can't send another
  // answer.
  SetAnswerable(false);
  _pause = Tween::After(3s, [this] { SetAnswerable(true); }).LinkTo(*this);
  _answered.Call(answer);
}

void Challenge::SetAnswerable(bool is_answerable) {
  _accept->SetInteractable(is_answerable);
  _decline->SetInteractable(is_answerable);
  _dialogue->Owner().SetActive(is_answerable);
  _waiting->SetActive(!is_answerable);
}

}  // namespace Glintara::Views::Popup
