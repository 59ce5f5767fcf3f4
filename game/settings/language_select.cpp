/*
 * Lists the languages as rows and switches to the one that is tapped. A tap only sets the
 * language; the change event does the rest, as each row updates its mark and the popup dismisses
 * itself. The rows are made anew whenever the popup is enabled, and its height follows their
 * number.
 */
#include <algorithm>
#include <string>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/list.h"
#include "engine/storage/texts.h"
#include "framework/screens/popup_base.h"

namespace Glintara::Views::Popup {

using namespace Engine;

namespace {

/// A button with the name of a language in that language. A tap selects it.
class LanguageSelectButton final : public Component {
 public:
  void Show(const std::string& language) {
    _name->SetText(language);
    ShowChoice();
  }

 protected:
  void OnEnable() override {
    // The text on the row is also its value: it goes to SetLanguage and is compared with
    // Language(), so it must stay exactly as Texts::Languages() gave it.
    UntilDisabled() +=
        Owner().Get<Button>()->OnClick([this] { Texts::Current().SetLanguage(_name->GetText()); });
    UntilDisabled() += Texts::Current().OnLanguageChanged([this] { ShowChoice(); });
  }

 private:
  void ShowChoice() { _chosen->SetActive(_name->GetText() == Texts::Current().Language()); }

  Ref<Text> _name = Child("Name");
  Ref<Object> _chosen = Child("Chosen");
};

/// "Popup - Language Select": all languages that the game speaks. It closes with the choice.
class LanguageSelect final : public Qtr::Popups::PopupBase {
 protected:
  void OnEnable() override {
    const auto languages = Texts::Languages();
    _languages->Clear();
    for (const std::string& language : languages) {
      _languages->Add<LanguageSelectButton>(
          _row, [language](LanguageSelectButton& row) { row.Show(language); });
    }
    constexpr std::size_t MostInView = 9;
    constexpr float RowHeight = 138;
    constexpr float Frame = 156;
    // The popup grows up to nine rows: 4 languages make it 156 + 4 * 138 = 708 high, while 12 stop
    // at 156 + 9 * 138 = 1398.
    const auto in_view = static_cast<float>(std::min(languages.size(), MostInView));
    Owner().SetSize({Owner().Size().x, Frame + in_view * RowHeight});

    UntilDisabled() += Texts::Current().OnLanguageChanged([this] { Dismiss(); });
  }

 private:
  Ref<List> _languages = Child("Languages");
  Template _row = Child("Language");
};

const LayoutTag<LanguageSelectButton> ButtonTag("LanguageSelectButton");
const LayoutTag<LanguageSelect> Tag("LanguageSelect");

}  // namespace

}  // namespace Glintara::Views::Popup
