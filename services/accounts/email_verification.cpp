/*
 * Turns an e-mail address into credentials that the service accepts, then signs in with them.
 * `WithVerifiedEmail` lets `Verify` start the e-mail sign-in, confirm a new account and ask for
 * the code; the typed code is exchanged for a token, and the caller's `sign_in` gets that.
 * `ResolveSecurityChallengeByEmail` uses the same start and code prompt, but returns the token as
 * an answer to a challenge. Failures travel up through `CO_TRY`, so later steps run only once the
 * earlier ones have succeeded.
 */
#include "services/accounts/email_verification.h"

#include <utility>

#include "services/accounts/prompts.h"

namespace Qorvel::Authentication::Command {

using Core::Format;
using Core::ToText;
using Core::Util::Fail;
using Qdk::Services::Identity::AuthContext;
using Qdk::Services::Identity::InitEmailAuthResult;
using Qdk::Services::Identity::SecurityChallengeDetails;
using enum Qdk::Services::Identity::IdentityServiceErrorCategory;
using Step = TrackPromptAction;

namespace {

// Stands for an address without a token. Failures carry it in their credentials, so that the
// caller learns which address was meant.
constexpr auto Unverified = AuthenticationMethod::QorvelEmailUnverified;
using OptIn = std::optional<bool>;
using Code = QorvelAccountAuthCodeFlow::Code;
using Sent = QorvelAccountAuthCodeFlow::Sent;

/// The player's choice, as it is counted in telemetry.
std::string ToContext(OptIn opt_in) {
  // Without a value there was no choice, which isn't the same as a no: none gives "na", true
  // "optin", false "optout". The emptiness test has to come first, since an empty optional must
  // not be read.
  return !opt_in ? "na" : *opt_in ? "optin" : "optout";
}

/// Has a code sent, if the service wants one. `purpose` is for the message of a failure.
Task<Result<InitEmailAuthResult, LoginErrorInfo>> InitEmailAuth(Context context, std::string email,
                                                                AuthContext auth_context,
                                                                std::string purpose) {
  const LoginCredentials login{.Type = Unverified, .Identifier = email};
  // The first round goes without a token. After a captcha, `captcha` holds the token for the next
  // round, and a challenge in spite of a token ends the loop, so the player isn't asked over and
  // over.
  for (std::optional<std::string> captcha;;) {
    const auto sent =
        co_await context->IdentityService->InitEmailAuth({.Email = email,
                                                          .Locale = context->Settings.Locale,
                                                          .CaptchaToken = captcha,
                                                          .Context = auth_context});
    if (sent.IsSuccessful()) {
      // Success without verification isn't tracked here. The callers decide what it means:
      // `Verify` goes on without a code, a security challenge fails.
      if (sent.SuccessValue().RequireVerification) {
        context->Tracking->FlowStep(Unverified, TrackFlowState::Connect, Step::Success,
                                    "verification_required");
      }
      co_return sent.SuccessValue();
    }
    const auto& error = sent.ErrorInfo()->Error();
    const std::string message = purpose + " email failed at initializing email auth: ";
    // Only a security challenge can be solved and tried again. Everything else goes back to the
    // caller with the service's error attached.
    if (error.Category != SecurityChallenge) {
      co_return Fail(LoginErrorInfo{ToLoginError(error.Category), login}, message + error.Message,
                     sent.ErrorInfo());
    }
    if (captcha) {
      co_return Fail(LoginErrorInfo{LoginError::SecurityChallenge, login},
                     "Failed to resolve the security challenge with the captcha token.");
    }
    // Without readable details or a captcha among the options there is nothing to show the player.
    const auto challenge = error.ReadDetail<SecurityChallengeDetails>();
    if (!challenge || !challenge->Options.Captcha) {
      co_return Fail(LoginErrorInfo{LoginError::ServerInternal, login},
                     message +
                         "Server should not return a security challenge other than Captcha "
                         "for email auth initialization.");
    }
    // A cancelled or failed captcha returns from here with its own error, before a second request.
    captcha = CO_TRY(co_await ResolveSecurityChallenge(context, error)).Secret;
  }
}

/// Asks the player for the code, and returns the credentials to sign in with.
Task<Code> AskForCode(Context context, std::string email, AuthContext auth_context) {
  // Both functions below copy what they need, because the prompt calls them after `AskForCode` has
  // returned. This one serves the player's wish for another code as well as the automatic one
  // after a wrong code.
  const auto send_code = [=]() -> Task<Sent> {
    const auto sent = co_await context->IdentityService->InitEmailAuth(
        {.Email = email, .Locale = context->Settings.Locale, .Context = auth_context});
    if (!sent.IsSuccessful()) {
      const auto category = sent.ErrorInfo()->Error().Category;
      co_return Fail(ToAuthSecretError(category), ToText(category));
    }
    // The player is already looking at a code prompt, so an answer that no code is needed counts
    // as a failure here.
    if (sent.SuccessValue().RequireVerification) co_return Sent::Success();
    co_return Fail(AuthSecretError::ServerInternal, "RequireVerification is false in response.");
  };
  // Exchanges the typed code for a token. `code` is a copy whose secret is replaced: "1234" goes
  // in, and in the tests "s3cret-email" comes out, with the other fields unchanged.
  const auto check_code = [=](LoginCredentials code) -> Task<Code> {
    const auto verified = co_await context->IdentityService->VerifyEmailAuth(
        {.Email = email, .AuthCode = code.Secret, .Locale = context->Settings.Locale});
    if (verified.IsSuccessful()) {
      code.Secret = verified.SuccessValue().Token;
      co_return code;
    }
    const auto& error = verified.ErrorInfo()->Error();
    // These two categories are taken as a wrong code: a new one is requested, and the player hears
    // `Expired` even if that request fails. Other errors are passed on without a new code.
    if (error.Category != AuthMalformed && error.Category != MalformedRequest) {
      co_return Fail(ToAuthSecretError(error.Category), error.Message);
    }
    (co_await send_code()).DiscardErrors();
    co_return Fail(AuthSecretError::Expired);
  };
  const auto reason = auth_context == AuthContext::SecurityChallenge
                          ? TrackAuthCodeReason::SecurityChallenge
                          : TrackAuthCodeReason::VerificationRequired;
  return PromptAuthCode(context, {.Identifier = email,
                                  .AuthContext = auth_context,
                                  .Reason = reason,
                                  .AuthMethod = AuthenticationMethod::EmailToken,
                                  .Submit = check_code,
                                  .RequestCode = send_code});
}

/// Whether the player wants an account with this address, and news there.
Task<Result<OptIn, LoginErrorInfo>> ConfirmCreation(Context context, LoginCredentials login,
                                                    bool has_account) {
  // Consent is asked for unless the messaging service says otherwise. It is only consulted when
  // the player already has an account, and if it fails, the question stays.
  bool asks_consent = true;
  if (has_account) {
    const auto consent =
        co_await context->MessagingService->ShouldShowConsentPrompt(*login.Identifier);
    if (consent.IsSuccessful()) asks_consent = consent.SuccessValue().ShowConsent;
  }
  const auto track = context->Tracking->Steps(login.Type, TrackFlowState::CreateConfirm);
  const std::string asked = asks_consent ? "optin_requested" : "na";
  track(Step::View, asked);
  const auto answer = co_await context->Settings.AuthFlowCallbacks->OnConfirmCreateAccount(
      *login.Identifier, asks_consent);
  if (!answer.Confirmed) {
    track(Step::Cancel, asked);
    co_return Fail(LoginErrorInfo{LoginError::SecuringCanceledLogin, login},
                   "User doesn't confirm creating account with email: " + *login.Identifier);
  }
  // An answer to a question that wasn't asked is dropped, so it can't be saved as a choice.
  const OptIn opt_in = asks_consent ? answer.OptIn : std::nullopt;
  track(Step::Submit, ToContext(opt_in));
  co_return opt_in;
}

// `Login` holds the token after a code, or just the address when the service wanted none. `IsNew`
// decides whether the address is saved as a contact.
struct VerifiedEmail {
  LoginCredentials Login;
  bool IsNew = false;
  OptIn WantsNews;
};

Task<Result<VerifiedEmail, LoginErrorInfo>> Verify(Context context, std::string email,
                                                   EmailAction action) {
  const bool has_account = action == EmailAction::Attach;
  // Someone who attaches an address already has an account, so the service is asked to recover
  // only, not to create.
  const auto auth_context = has_account ? AuthContext::Recover : AuthContext::CreateOrRecover;
  const LoginCredentials login{.Type = Unverified, .Identifier = email};
  const auto sent = CO_TRY(
      co_await InitEmailAuth(context, email, auth_context, has_account ? "Attach" : "Login"));
  // No code is needed, so the address counts as new without asking whether an account exists. The
  // credentials stay unverified.
  if (!sent.RequireVerification) {
    const OptIn wants_news = CO_TRY(co_await ConfirmCreation(context, login, has_account));
    co_return VerifiedEmail{login, true, wants_news};
  }

  const auto exists = co_await context->IdentityService->UserAccountExists({.Login = login});
  if (!exists.IsSuccessful()) {
    const auto category = exists.ErrorInfo()->Error().Category;
    co_return Fail(LoginErrorInfo{ToLoginError(category), login},
                   Format("UserAccountExists() request failed: {0}.", category),
                   exists.ErrorInfo());
  }
  VerifiedEmail verified{.IsNew = !exists.SuccessValue()};
  if (verified.IsNew) {
    // Comes before the code, so that a player who doesn't want an account needn't look for one.
    // Known addresses skip it, and `WantsNews` stays empty.
    verified.WantsNews = CO_TRY(co_await ConfirmCreation(context, login, has_account));
  }
  const auto code = co_await AskForCode(context, email, auth_context);
  // However the prompt has ended, the login counts as cancelled; the cause stays attached.
  if (!code.IsSuccessful()) {
    co_return Fail(LoginErrorInfo{LoginError::SecuringCanceledLogin, login},
                   "User canceled submitting an auth code.", code.ErrorInfo());
  }
  verified.Login = code.SuccessValue();
  co_return verified;
}

}  // namespace

Task<LoginResult> WithVerifiedEmail(Context context, LoginCredentials login, EmailAction action,
                                    std::function<Task<LoginResult>(LoginCredentials)> sign_in) {
  CO_TRY(CheckOpen(context));
  const std::string email = login.Identifier.value_or("");
  // A missing address and an empty one are treated alike, before any request is sent.
  if (email.empty()) co_return Fail(LoginErrorInfo{LoginError::Preconditions});
  const auto verified = CO_TRY(co_await Verify(context, email, action));

  const auto track = context->Tracking->Steps(verified.Login.Type, TrackFlowState::Create);
  track(Step::Submit);
  const auto result = co_await sign_in(verified.Login);
  if (!result.IsSuccessful()) {
    const auto& error = result.ErrorInfo()->Error();
    // A conflict is told apart from other failures, even though it has a `LoginError` too.
    track(Step::Fail, error.Conflict ? "AttachConflict" : ToText(error.LoginError));
    co_return result;
  }
  track(Step::Success, ToContext(verified.WantsNews));
  // Reached only after a successful sign-in, so nobody who failed or gave up is saved as a
  // contact.
  if (verified.IsNew) {
    // The sign-in doesn't wait for this.
    context->MessagingService->SaveEmailContact(
        {.Email = email, .Locale = context->Settings.Locale, .OptedIn = verified.WantsNews});
  }
  co_return result;
}

Task<Result<SecurityLoginCredentials, LoginErrorInfo>> ResolveSecurityChallengeByEmail(
    Context context, std::string email) {
  const auto sent = CO_TRY(co_await InitEmailAuth(context, email, AuthContext::SecurityChallenge,
                                                  "Resolving security challenge"));
  // Without a code nothing proves that the address is the player's, so it can't answer a
  // challenge.
  if (!sent.RequireVerification) {
    co_return Fail(LoginErrorInfo{LoginError::ServerInternal},
                   "Unverified email is not allowed for changing email.");
  }
  const auto code = co_await AskForCode(context, email, AuthContext::SecurityChallenge);
  if (!code.IsSuccessful()) {
    co_return Fail(LoginErrorInfo{LoginError::SecuringCanceledLogin,
                                  LoginCredentials{.Type = Unverified, .Identifier = email}},
                   "User canceled submitting an auth code.");
  }
  // The secret is the token from the exchange, not the code that the player typed.
  co_return SecurityLoginCredentials{
      .Type = Qdk::Services::Identity::SecurityLoginType::QorvelEmailToken,
      .Identifier = email,
      .Secret = code.SuccessValue().Secret};
}

}  // namespace Qorvel::Authentication::Command
