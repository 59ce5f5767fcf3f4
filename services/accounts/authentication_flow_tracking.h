#pragma once

#include <array>
#include <atomic>
#include <optional>
#include <string>
#include <utility>

#include "services/accounts/authentication_flow_callbacks.h"
#include "services/accounts/login_error.h"
#include "services/taxonomy.h"

namespace Qorvel::Authentication {

enum class TrackPromptAction { View, Cancel, Submit, Success, Fail, Resend };
constexpr auto EnumTexts(TrackPromptAction) {
  return std::array{"view", "cancel", "submit", "success", "fail", "resend"};
}

enum class TrackFlowState {
  Refresh,
  Connect,
  ConnectFrictionless,
  CreateConfirm,
  FrictionlessChoice,
  Create,
  RecoverWithCredentials,
  AccountRecovery,
  Logout,
  Verify
};
constexpr auto EnumTexts(TrackFlowState) {
  return std::array{"refresh",
                    "connect",
                    "connect_frictionless",
                    "create_confirm",
                    "frictionless_choice",
                    "create",
                    "recover_with_creds",
                    "account_recovery",
                    "logout",
                    "verify"};
}

enum class TrackQisAccount { GameAccount, UserAccount };
constexpr auto EnumTexts(TrackQisAccount) {
  return std::array{"game_account", "user_account"};
}

enum class TrackAuthCodeReason {
  OptionalVerification,
  LoginExisting,
  SecurityChallenge,
  UpdateEmail,
  VerificationRequired
};
constexpr auto EnumTexts(TrackAuthCodeReason) {
  return std::array{"verification", "verification_existing", "security_challenge", "email_update",
                    "verification_required"};
}

enum class TrackEmailLinkReason { OptionalVerification, ManualVerification };
constexpr auto EnumTexts(TrackEmailLinkReason) {
  return std::array{"verification", "manual_verification"};
}

/// The screen on which the player was asked to sign in.
enum class TrackAuthenticationPromptSource {
  TitleScreen,
  SettingsPage,
  FriendsList,
  Inbox,
  Interstitial,
  LevelLeaderboard,
  Ftue,
  Reauthentication
};
constexpr auto EnumTexts(TrackAuthenticationPromptSource) {
  return std::array{"title_screen", "settings_page",     "friends_list", "inbox",
                    "interstitial", "level_leaderboard", "ftue",         "reauthentication"};
}

enum class TrackSettingsAction {
  Logout,
  FacebookDisconnect,
  EmailVerify,
  EmailUpdate,
  PasswordChange
};
constexpr auto EnumTexts(TrackSettingsAction) {
  return std::array{"logout", "fb_disconnect", "email_verify", "email_update", "password_change"};
}

/// Counts the steps of each sign-in, to see where players give up. For any thread.
class AuthenticationFlowTracking {
 public:
  /// An error or another detail.
  using Context = std::optional<std::string>;

  explicit AuthenticationFlowTracking(Qdk::Services::Track::LogCount log_count)
      : _log_count(std::move(log_count)) {}

  void FlowStep(Qdk::Services::Identity::AuthenticationMethod method, TrackFlowState state,
                TrackPromptAction action, Context context = {});
  void FlowStep(TrackQisAccount account, TrackFlowState state, TrackPromptAction action,
                Context context = {});

  /// Tells several steps of the same flow: `track(TrackPromptAction::Submit)`.
  auto Steps(auto who, TrackFlowState state) {
    return [this, who, state](TrackPromptAction action, Context context = {}) {
      FlowStep(who, state, action, std::move(context));
    };
  }

  void AuthCode(TrackAuthCodeReason reason, TrackPromptAction action, Context context = {});
  void EmailLink(TrackEmailLinkReason reason, TrackPromptAction action);
  /// The player was asked whether to switch to the account that owns a login.
  void RecoverPrompt(const AttachConflict& conflict, TrackPromptAction action,
                     Context context = {});
  void SecurityChallengePrompt(TrackPromptAction action,
                               std::optional<SecurityMethodChoice> choice = {},
                               Context context = {});
  void CaptchaChallengePrompt(TrackPromptAction action,
                              std::optional<CaptchaChallengeFlowError> error = {});

  /// The player was shown the login methods.
  void AuthenticationPrompt(TrackAuthenticationPromptSource source);
  /// The player has chosen a login method. None means guest.
  void AuthenticationPrompt(TrackAuthenticationPromptSource source,
                            std::optional<Qdk::Services::Identity::AuthenticationMethod> method);
  void SettingsAction(TrackSettingsAction settings_action,
                      TrackPromptAction action = TrackPromptAction::Submit, Context context = {});

  void EmailEditAction(TrackPromptAction action, Context context = {});
  void EmailEditVerifyAction(TrackPromptAction action, Context context = {});

 private:
  void Count(const char* counter, const Qdk::Services::Track::Taxonomy& taxonomy);
  void CountFlowStep(std::string kingdom, TrackFlowState state, TrackPromptAction action,
                     Context context);

  const Qdk::Services::Track::LogCount _log_count;
  std::atomic<std::int64_t> _next_value = 1;
};

}  // namespace Qorvel::Authentication
