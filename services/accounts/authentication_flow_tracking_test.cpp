#include "services/accounts/authentication_flow_tracking.h"

#include <gmock/gmock.h>
#include <vector>

#include "services/accounts/migration_flow_tracking.h"

namespace Qorvel::Authentication {
namespace {

using Qdk::Services::Identity::AuthenticationMethod;
using testing::ElementsAre;
using Action = TrackPromptAction;

class TrackingTest : public testing::Test {
 protected:
  std::vector<std::string> counts;
  const Qdk::Services::Track::LogCount log_count = [this](const std::string& counter,
                                                          std::int64_t value, const auto& levels) {
    std::string text = Core::Format("{0} {1}", value, counter);
    for (const auto& level :
         {levels.Kingdom, levels.Phylum, levels.Class, levels.Family, levels.Genus}) {
      text += ' ' + level.value_or("-");
    }
    counts.push_back(text);
  };
};

TEST_F(TrackingTest, CountsTheStepsOfASignIn) {
  AuthenticationFlowTracking tracking(log_count);
  tracking.FlowStep(AuthenticationMethod::Facebook, TrackFlowState::Connect, Action::Success);
  tracking.FlowStep(TrackQisAccount::GameAccount, TrackFlowState::Logout, Action::Submit, "x");
  tracking.AuthCode(TrackAuthCodeReason::UpdateEmail, Action::Resend);
  tracking.EmailLink(TrackEmailLinkReason::ManualVerification, Action::View);
  tracking.RecoverPrompt({.LoginCredentials = {.Type = AuthenticationMethod::Line}}, Action::View);
  tracking.SecurityChallengePrompt(Action::Fail, SecurityMethodChoice::Captcha, "x");
  tracking.SecurityChallengePrompt(Action::Fail, static_cast<SecurityMethodChoice>(9));
  tracking.CaptchaChallengePrompt(Action::Cancel, CaptchaChallengeFlowError::Cancel);
  tracking.AuthenticationPrompt(TrackAuthenticationPromptSource::SettingsPage, std::nullopt);
  tracking.SettingsAction(TrackSettingsAction::Logout);
  tracking.EmailEditAction(Action::Fail, "x");
  tracking.EmailEditAction(Action::Resend);
  EXPECT_THAT(counts, ElementsAre("1 qis_auth facebook_auth connect success - 5",
                                  "2 qis_auth game_account logout submit x 16",
                                  "3 qis_auth auth_code email_update resend - -",
                                  "4 qis_auth email_link manual_verification view - -",
                                  "5 qis_auth line confirmation_switch_existing view - -",
                                  "6 qis_auth security_challenge todo_reason fail captcha x",
                                  "7 qis_auth security_challenge todo_reason fail "
                                  "unknown_security_method_choice -",
                                  "8 qis_auth captcha - cancel -3 -3",
                                  "9 qis_auth signup guest_login submit settings_page 2",
                                  "10 qis_update settings_manage logout submit - 2",
                                  "11 qis_update email_edit update fail x 3",
                                  "12 qis_update email_edit update resend - 2"));
}

TEST_F(TrackingTest, CountsTheStepsOfAMigration) {
  MigrationFlowTracking tracking(log_count);
  using Source = TrackMigrateSource;
  using enum TrackMigrateState;
  tracking.MigrationStep(Assign, TrackMigrateInfo::Draft5, Source::Install);
  tracking.MigrationStep(Login, TrackMigrateInfo::Qis, Source::Anon, "x");
  tracking.MigrationStep(Login, TrackMigrateInfo::None, Source::None);
  tracking.MigrationStep(Migrate, TrackMigrateInfo::Fallback, Source::Fb);
  tracking.MigrationStep(Rollback, TrackMigrateInfo::Success, Source::Fb);
  tracking.MigrationStep(TrackMigrateAction::Click, "x");
  EXPECT_THAT(counts,
              ElementsAre("1 qis_migration assign draft_5 new_install - 1",
                          "2 qis_migration login qis anon x ", "3 qis_migration login   - -3",
                          "4 qis_migration migrate fall_back fb - 4",
                          "5 qis_migration roll_back success fb - 5",
                          "6 qis_migration facebook_auth reconnect click x 2"));
  std::string steps;
  for (const auto state : {Assign, Login, Migrate, Rollback}) {
    for (const auto info :
         {TrackMigrateInfo::Draft5, TrackMigrateInfo::Initiate, TrackMigrateInfo::Fail,
          TrackMigrateInfo::Fallback, TrackMigrateInfo::Success, TrackMigrateInfo::Qis,
          TrackMigrateInfo::None}) {
      tracking.MigrationStep(state, info, Source::None);
      steps += counts.back().substr(counts.back().rfind(' '));
    }
  }
  EXPECT_EQ(steps,
            " 1 1 1 1 1 1 1"
            " 1 -3 -3 -3 -3  -3"
            " -3 2 3 4 3 -3 -3"
            " 5 5 5 5 5 5 5");
}

}  // namespace
}  // namespace Qorvel::Authentication
