#include "game/boosters/challenge.h"

#include "core/text/text.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/storage/texts.h"
#include "framework/display/text_utils.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using Qtr::Utils::TextUtils::GetShortName;

const LayoutTag<Challenge> Tag("Challenge");

void Challenge::Bind(Fields& fields) {
  fields.Child("Name", _name);
  fields.Child("Dialogue", _dialogue);
  fields.Child("Accept", _accept);
  fields.Child("Decline", _decline);
}

void Challenge::SetData(const ChallengePopupData& data) {
  _name->SetText(GetShortName(data.Name));
  _dialogue->SetText(Qorvel::Core::Format(Texts::Current().Get("Popups/challenge_dialogue"),
                                          GetShortName(Data::UserDataModel::Current().Name())));
}

void Challenge::OnEnable() {
  UntilDisabled() += _accept->OnClick([this] { Dismiss(ChallengeAnswer::Accept); });
  UntilDisabled() += _decline->OnClick([this] { Dismiss(ChallengeAnswer::Deny); });
}

}  // namespace Glintara::Views::Popup
