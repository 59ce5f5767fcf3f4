/*
 * Runs the feedback form: the player picks a category, writes a message and an address, and sends
 * them with details of the game and device. Each change of text or category leads to ValidateForm,
 * which sets the Send button and the address hint. Send copies the input before its first wait and
 * passes it to Deliver, which needs nothing more from the form. Success closes the form and then
 * thanks the player; failure leaves it open.
 */
#include "game/meta/feedback/feedback.h"

#include "core/device/device_info.h"
#include "core/text/unicode.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/storage/texts.h"
#include "framework/display/text_utils.h"
#include "framework/screens/popup_system.h"
#include "framework/web/game_version.h"
#include "framework/web/send_feedback_task.h"
#include "game/shell/error_popups.h"
#include "game/shell/info_popup.h"

namespace Glintara::Views::Popup {

using namespace Engine;

const LayoutTag<Feedback> Tag("Feedback");

namespace {

// The text must be longer than this: "hell" fails, "hello" passes. Length is counted in UTF-16
// units, so many emoji count as two.
constexpr std::size_t RequiredInputLength = 4;

bool IsLongEnough(const std::string& text) {
  return Qorvel::Core::Util::Utf16Length(text) > RequiredInputLength;
}

/// The message arrives even when its form has gone meanwhile.
Task<bool> Deliver(Qtr::Feedback::FeedbackData message,
                   Qtr::Utils::ScreenshotUtils::Screenshot screenshot) {
  // Both parameters are taken by value and live in this coroutine through its waits. Without a
  // screenshot the message goes out with no picture.
  if (screenshot) {
    message.ScreenshotData = co_await Qtr::Utils::ScreenshotUtils::MakeJpeg(screenshot);
  }
  co_return co_await Qtr::Feedback::SendFeedbackTask::Execute(Qtr::Web::WebService::Current(),
                                                              std::move(message));
}

Task<> ThankAfter(Task<> end_of_form) {
  co_await end_of_form;
  auto& texts = Texts::Current();
  ShowInfo({.Title = texts.Get("Lobby/feedback_complete_title"),
            .Description = texts.Get("Lobby/feedback_complete_info")},
           Qtr::Popups::Replacing);
}

}  // namespace

void Feedback::OnEnable() {
  // Makes caption, marks and Send button agree from the start. Choose reads the entry it is given,
  // so the layout needs at least one category.
  Choose(0);
  UntilDisabled() += _email->OnChange([this] { ValidateForm(); });
  UntilDisabled() += _message->OnChange([this] { ValidateForm(); });
  UntilDisabled() += _category_field->OnClick([this] { _list->SetActive(!_list->IsActive()); });
  for (std::size_t i = 0; i < _categories.size(); ++i) {
    // The index is captured by value, since i changes with each round.
    UntilDisabled() += _categories[i]->OnClick([this, i] { Choose(i); });
  }
  UntilDisabled() += _hint->OnClick([this] { _tooltip->Show(); });
  UntilDisabled() += _send->OnClick([this] { RestUntilDone(Send()); });
}

void Feedback::Choose(std::size_t category) {
  _category = category;
  for (std::size_t i = 0; i < _categories.size(); ++i) {
    _categories[i]->Owner().Child("Chosen")->SetActive(i == category);
  }
  // The caption is copied from the chosen entry's own text, so the names are kept in one place
  // only.
  _category_text->SetText(_categories[category]->Owner().Child("Text")->Get<Text>()->GetText());
  _list->SetActive(false);
  ValidateForm();
}

void Feedback::ValidateForm() {
  const std::string email = _email->GetText();
  const bool has_address = IsLongEnough(email) && Qtr::Utils::TextUtils::ValidateEmail(email);
  const bool has_message = IsLongEnough(_message->GetText());
  // With the message "hello", the address "a.bc.de" shows the hint, while an empty one doesn't.
  // With a message that is too short, the hint stays away whatever the address.
  _email_hint->SetActive(has_message && !has_address && !email.empty());
  _send->SetInteractable(has_message && has_address);
}

Task<> Feedback::Send() {
  const auto device = Qorvel::Core::Platform::DeviceInfo::Instance();
  const auto& version = Qtr::Build::GameVersion::Current();
  Qtr::Feedback::FeedbackData data{.GameVersion = version.BuildVersion(),
                                   .GameBuildNumber = version.BuildNumber(),
                                   .IsAnonymous = _data.IsAnonymous,
                                   .Email = _email->GetText(),
                                   .Category = static_cast<int>(_category),
                                   .Message = _message->GetText(),
                                   .ScreenWidth = device->ScreenWidth(),
                                   .ScreenHeight = device->ScreenHeight(),
                                   .DeviceModel = device->DeviceModel(),
                                   .OsVersion = device->OperatingSystem(),
                                   .ConnectionType = device->ConnectionType()};
  _send->SetInteractable(false);
  const bool is_sent = co_await Deliver(std::move(data), _data.Screenshot);
  // Switched on again whatever the result, so that a message that failed can be sent once more.
  _send->SetInteractable(true);
  // The task is discarded: Send ends without waiting for the apology to be closed.
  if (!is_sent) co_return void(ShowSorry("Feedback/not_sent"));
  ThankAfter(Dismiss());
}

}  // namespace Glintara::Views::Popup
