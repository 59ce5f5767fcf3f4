#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "framework/display/text_utils.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Views::Lobby {

using namespace Engine;

namespace {

/// Names the player beside what they own.
class HeaderController final : public Component {
 protected:
  void Bind(Fields& fields) override { fields.Child("Name", _name); }

  void OnEnable() override {
    _name->SetText(Qtr::Utils::TextUtils::GetShortName(Data::UserDataModel::Current().Name()));
  }

 private:
  Ref<Text> _name;
};

const LayoutTag<HeaderController> Tag("HeaderController");

}  // namespace

}  // namespace Glintara::Views::Lobby
