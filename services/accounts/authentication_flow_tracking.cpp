#include "services/accounts/authentication_flow_tracking.h"

#include "core/json/record.h"

namespace Qorvel::Authentication {

using Core::ToText;
using Qdk::Services::Identity::AuthenticationMethod;
using Qdk::Services::Track::Taxonomy;

namespace {

constexpr auto AuthCounter = "qis_auth";
constexpr auto UpdateCounter = "qis_update";

/// The game chooses, so it may be anything.
std::string TextOf(SecurityMethodChoice choice) {
  constexpr std::array Texts{"facebook_auth", "auth_code", "password", "captcha"};
  const auto index = static_cast<std::size_t>(choice);
  return index < Texts.size() ? Texts[index] : "unknown_security_method_choice";
}
std::string TextOf(AuthenticationMethod method) {
  constexpr std::array Texts{
      "sso",           "email",       "email",           "email",       "phone",
      "facebook_auth", "apple_auth",  "google_auth",     "draft5_anon", "siwa_auth",
      "line",          "web_session", "linking_session", "steam_auth",  "email",
      "snuid"};
  return Texts[static_cast<std::size_t>(method)];
}
using Qorvel::TextOf;

/// Numbers that put the steps in the order in which players take them.
int StepOf(TrackFlowState state) {
  constexpr std::array Steps{0, 3, 3, 6, 6, 9, 12, 12, 15, 18};
  return Steps[static_cast<std::size_t>(state)];
}
int StepOf(TrackPromptAction action) {
  constexpr std::array Steps{0, 1, 1, 2, 2, 2};
  return Steps[static_cast<std::size_t>(action)];
}

}  // namespace

void AuthenticationFlowTracking::Count(const char* counter, const Taxonomy& taxonomy) {
  _log_count(counter, _next_value++, taxonomy);
}

void AuthenticationFlowTracking::CountFlowStep(std::string kingdom, TrackFlowState state,
                                               TrackPromptAction action, Context context) {
  Count(AuthCounter, {std::move(kingdom), TextOf(state), TextOf(action), std::move(context),
                      ToText(StepOf(state) + StepOf(action))});
}

void AuthenticationFlowTracking::FlowStep(AuthenticationMethod method, TrackFlowState state,
                                          TrackPromptAction action, Context context) {
  CountFlowStep(TextOf(method), state, action, std::move(context));
}

void AuthenticationFlowTracking::FlowStep(TrackQisAccount account, TrackFlowState state,
                                          TrackPromptAction action, Context context) {
  CountFlowStep(TextOf(account), state, action, std::move(context));
}

void AuthenticationFlowTracking::AuthCode(TrackAuthCodeReason reason, TrackPromptAction action,
                                          Context context) {
  Count(AuthCounter, {"auth_code", TextOf(reason), TextOf(action), std::move(context)});
}

void AuthenticationFlowTracking::EmailLink(TrackEmailLinkReason reason, TrackPromptAction action) {
  Count(AuthCounter, {"email_link", TextOf(reason), TextOf(action)});
}

void AuthenticationFlowTracking::RecoverPrompt(const AttachConflict& conflict,
                                               TrackPromptAction action, Context context) {
  Count(AuthCounter, {TextOf(conflict.LoginCredentials.Type), "confirmation_switch_existing",
                      TextOf(action), std::move(context)});
}

void AuthenticationFlowTracking::SecurityChallengePrompt(TrackPromptAction action,
                                                         std::optional<SecurityMethodChoice> choice,
                                                         Context context) {
  Taxonomy taxonomy{"security_challenge", "todo_reason", TextOf(action), std::move(context)};
  if (choice) taxonomy.Genus = std::exchange(taxonomy.Family, TextOf(*choice));
  Count(AuthCounter, taxonomy);
}

void AuthenticationFlowTracking::CaptchaChallengePrompt(
    TrackPromptAction action, std::optional<CaptchaChallengeFlowError> error) {
  Context text;
  if (error) text = ToText(static_cast<int>(*error));
  Count(AuthCounter, {"captcha", {}, TextOf(action), text, text});
}

void AuthenticationFlowTracking::AuthenticationPrompt(TrackAuthenticationPromptSource source) {
  Count(AuthCounter, {"signup", {}, "view", TextOf(source), "2"});
}

void AuthenticationFlowTracking::AuthenticationPrompt(TrackAuthenticationPromptSource source,
                                                      std::optional<AuthenticationMethod> method) {
  Count(AuthCounter,
        {"signup", method ? TextOf(*method) : "guest_login", "submit", TextOf(source), "2"});
}

void AuthenticationFlowTracking::SettingsAction(TrackSettingsAction settings_action,
                                                TrackPromptAction action, Context context) {
  Count(UpdateCounter,
        {"settings_manage", TextOf(settings_action), TextOf(action), std::move(context), "2"});
}

void AuthenticationFlowTracking::EmailEditAction(TrackPromptAction action, Context context) {
  const int step = action == TrackPromptAction::Resend ? 2 : 1 + StepOf(action);
  Count(UpdateCounter, {"email_edit", "update", TextOf(action), std::move(context), ToText(step)});
}

void AuthenticationFlowTracking::EmailEditVerifyAction(TrackPromptAction action, Context context) {
  Count(UpdateCounter, {"email_edit", "email_updated", TextOf(action), std::move(context), "4"});
}

}  // namespace Qorvel::Authentication
