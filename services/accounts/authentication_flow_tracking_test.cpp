#include "services/accounts/authentication_flow_tracking.h"

#include <gmock/gmock.h>
#include <map>
#include <vector>

namespace Qorvel::Authentication {
namespace {

using Qdk::Services::Identity::AuthenticationMethod;
using testing::ElementsAre;
using Action = TrackPromptAction;

TEST(AuthenticationFlowTracking, CountsTheStepsOfASignIn) {
  std::vector<std::string> counts;
  AuthenticationFlowTracking tracking(
      [&](const std::string& counter, std::int64_t value, const auto& taxonomy) {
        std::string text = Core::Format("{0} {1}", value, counter);
        for (const auto& level :
             {taxonomy.Kingdom, taxonomy.Phylum, taxonomy.Class, taxonomy.Family, taxonomy.Genus}) {
          text += ' ' + level.value_or("-");
        }
        counts.push_back(text);
      });
  tracking.FlowStep(AuthenticationMethod::Facebook, TrackFlowState::Connect, Action::Success);
  tracking.FlowStep(TrackQisAccount::GameAccount, TrackFlowState::Logout, Action::Submit, "x");
  tracking.AuthCode(TrackAuthCodeReason::UpdateEmail, Action::Resend);
  tracking.EmailLink(TrackEmailLinkReason::ManualVerification, Action::View);
  tracking.RecoverPrompt({.LoginCredentials = {.Type = AuthenticationMethod::Line}}, Action::View);
  tracking.SecurityChallengePrompt(Action::Fail, SecurityMethodChoice::Captcha, "x");
  tracking.SecurityChallengePrompt(Action::View);
  tracking.CaptchaChallengePrompt(Action::Cancel, CaptchaChallengeFlowError::Cancel);
  tracking.AuthenticationPrompt(TrackAuthenticationPromptSource::SettingsPage, std::nullopt);
  tracking.SettingsAction(TrackSettingsAction::Logout);
  tracking.EmailEditAction(Action::Fail, "x");
  EXPECT_THAT(counts, ElementsAre("1 qis_auth facebook_auth connect success - 5",
                                  "2 qis_auth game_account logout submit x 16",
                                  "3 qis_auth auth_code email_update resend - -",
                                  "4 qis_auth email_link manual_verification view - -",
                                  "5 qis_auth line confirmation_switch_existing view - -",
                                  "6 qis_auth security_challenge todo_reason fail captcha x",
                                  "7 qis_auth security_challenge todo_reason view - -",
                                  "8 qis_auth captcha - cancel -3 -3",
                                  "9 qis_auth signup guest_login submit settings_page 2",
                                  "10 qis_update settings_manage logout submit - 2",
                                  "11 qis_update email_edit update fail x 3"));
}

}  // namespace
}  // namespace Qorvel::Authentication
