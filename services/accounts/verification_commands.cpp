/*
 * Runs the steps in which a user proves an identity: codes and links for an email address, a
 * change of that address, and security challenges solved by email or captcha. The commands call
 * the identity service, show a prompt through AuthFlowCallbacks, wait for the answer, and then
 * sign in again or save the changed account. Prompts for a code go through PromptAuthCode with two
 * functions, one that checks an entered code and one that requests another. The user may sign out
 * during a wait, so commands work on a copy of the account, and the email change looks at the
 * context again before it uses the result.
 */
#include <re2/re2.h>
#include <utility>

#include "services/accounts/commands.h"
#include "services/accounts/email_verification.h"

namespace Qorvel::Authentication::Command {

using Core::Format;
using Core::ToText;
using Core::Util::Fail;
using Qdk::Services::Identity::AuthContext;
using Qdk::Services::Identity::IdentityServiceError;
using Qdk::Services::Identity::IdentityServiceErrorCategory;
using Qdk::Services::Identity::SecurityChallengeDetails;
using Qdk::Services::Identity::SecurityChallengeInfo;
using Qdk::Services::Identity::SecurityLoginType;
using Qdk::Services::Identity::VerificationMethod;
using enum Qdk::Services::Identity::IdentityServiceErrorCategory;
using Step = TrackPromptAction;

using Code = QorvelAccountAuthCodeFlow::Code;
using Sent = QorvelAccountAuthCodeFlow::Sent;
using ChallengeAnswer = Result<SecurityLoginCredentials, LoginErrorInfo>;

namespace {

/// Why an account can't be verified now, with words for the log.
std::pair<VerifyError, std::string> WhyNotSent(IdentityServiceErrorCategory category,
                                               std::string message) {
  // The two address errors get a fixed text, the others keep the service's message. An invalid
  // address and a failed verification both count as NotVerifiable, and a category without a case
  // becomes a ServiceError.
  switch (category) {
    case InvalidEmailAddress:
      return {VerifyError::NotVerifiable, "invalid email address."};
    case UndeliverableEmailAddress:
      return {VerifyError::UndeliverableEmailAddress, "undeliverable email address."};
    case AlreadyVerified:
      return {VerifyError::AlreadyVerified, std::move(message)};
    case AccountVerificationFailed:
      return {VerifyError::NotVerifiable, std::move(message)};
    default:
      return {VerifyError::ServiceError, std::move(message)};
  }
}

LoginCredentials Unverified(std::string email) {
  return {.Type = AuthenticationMethod::QorvelEmailUnverified, .Identifier = std::move(email)};
}

/// Asks for the code that verifies an address of the account.
Task<Code> AskForCode(Context context, std::string email, AuthContext auth_context) {
  // Captures copies, because AskForCode returns while the prompt is still open, and references to
  // its parameters would dangle by the time the user asks for another code.
  const auto send_code = [=]() -> Task<Sent> {
    const auto& identity = context->IdentityService;
    const auto& locale = context->Settings.Locale;
    // AuthContext::Verify repeats the request that VerifyAccount makes, while another context,
    // such as Create, asks for a plain code.
    const auto sent =
        auth_context == AuthContext::Verify
            ? co_await identity->VerifyAccount({.Login = Unverified(email), .Locale = locale})
            : co_await identity->RequestAuthCode(
                  {.Login = Unverified(email), .Locale = locale, .Context = auth_context});
    if (!sent.IsSuccessful()) {
      const auto category = sent.ErrorInfo()->Error().Category;
      co_return Fail(ToAuthSecretError(category), ToText(category), sent.ErrorInfo());
    }
    // Only a code counts as sent. If the service chose a link instead, the open prompt would wait
    // for something the user never gets, so that is a failure.
    if (sent.SuccessValue() == VerificationMethod::Code) co_return Sent::Success();
    co_return Fail(AuthSecretError::InvalidVerificationMethod,
                   "Wrong Verification method in response: " + ToText(sent.SuccessValue()));
  };
  const auto check_code = [=](LoginCredentials code) -> Task<Code> {
    // The type is set here whatever the prompt filled in, so that the service reads the secret as
    // an emailed code.
    code.Type = AuthenticationMethod::QorvelEmailAuthCode;
    // Only the success of this request matters, its content is not used. The accepted code goes
    // back to the caller, which signs in with its secret.
    const auto info = co_await context->IdentityService->Info(
        {.Login = code, .CustomAttributes = context->Settings.CustomAttributes});
    if (info.IsSuccessful()) co_return code;
    const auto category = info.ErrorInfo()->Error().Category;
    // These two categories are taken as a code that no longer works: another one is requested and
    // the prompt learns that the old one expired. Other errors are passed on without sending
    // anything.
    if (category != MalformedRequest && category != AuthMalformed) {
      co_return Fail(ToAuthSecretError(category));
    }
    (co_await send_code()).DiscardErrors();
    // The result of sending was discarded above, so the answer is Expired even if no new code
    // could be sent.
    co_return Fail(AuthSecretError::Expired);
  };
  // The two functions are handed over, not called. The first code was requested before this
  // function ran.
  return PromptAuthCode(context, {.Identifier = email,
                                  .AuthContext = auth_context,
                                  .Reason = TrackAuthCodeReason::OptionalVerification,
                                  .AuthMethod = AuthenticationMethod::QorvelEmailUnverified,
                                  .Submit = check_code,
                                  .RequestCode = send_code});
}

/// Asks for the code that was sent to the new address, and changes the account with it.
Task<Code> ConfirmNewEmail(Context context, AccountDetails account, std::string email) {
  // Sending again means repeating the whole UpdateEmail request for the same address, with the
  // credentials from the copied account.
  const auto send_code = [=]() -> Task<Sent> {
    context->Tracking->EmailEditVerifyAction(Step::Resend, email);
    const auto sent = co_await context->IdentityService->UpdateEmail(
        {.Login = Unverified(email), .InstallCredentials = account.InstallCredentials});
    if (sent.IsSuccessful()) co_return Sent::Success();
    const auto category = sent.ErrorInfo()->Error().Category;
    co_return Fail(ToAuthSecretError(category), "UpdateEmail failed with: " + ToText(category),
                   sent.ErrorInfo());
  };
  const auto check_code = [=](LoginCredentials code) -> Task<Code> {
    code.Type = AuthenticationMethod::QorvelEmailAuthCode;
    context->Tracking->EmailEditVerifyAction(Step::Submit);
    const auto confirmed = co_await context->IdentityService->ConfirmUpdateEmail(
        {.Login = code,
         .InstallCredentials = account.InstallCredentials,
         .CustomAttributes = context->Settings.CustomAttributes});
    // Comes before the result is looked at. If the user signed out or changed accounts during the
    // request, even a successful change must not be saved, because that would bring the old
    // session back.
    if (!context->IsCurrent(account)) {
      co_return Fail(AuthSecretError::Unknown, "Signed out meanwhile.");
    }
    if (confirmed.IsSuccessful()) {
      // Merges the service's answer into the copied account and makes it the current one.
      // UpdateEmail relies on this, as it later reads the account from the context.
      context->SaveAndSetSession(account.With(confirmed.SuccessValue()));
      context->Tracking->EmailEditVerifyAction(Step::Success);
      co_return code;
    }
    const auto category = confirmed.ErrorInfo()->Error().Category;
    context->Tracking->EmailEditVerifyAction(Step::Fail, ToText(category));
    co_return Fail(ToAuthSecretError(category), ToText(category), confirmed.ErrorInfo());
  };
  context->Tracking->EmailEditVerifyAction(Step::View, email);
  return PromptAuthCode(context, {.Identifier = email,
                                  .AuthContext = AuthContext::ChangeEmail,
                                  .Reason = TrackAuthCodeReason::UpdateEmail,
                                  .AuthMethod = AuthenticationMethod::QorvelEmailUnverified,
                                  .Submit = check_code,
                                  .RequestCode = send_code});
}

Task<ChallengeAnswer> ResolveByCaptcha(Context context, SecurityChallengeInfo::Option captcha,
                                       std::optional<LoginCredentials> login) {
  static const RE2 absolute_address(R"([A-Za-z][A-Za-z0-9+.-]*://[^/?#\s]+\S*)");
  if (!RE2::FullMatch(captcha.Label, absolute_address)) {
    co_return Fail(LoginErrorInfo{LoginError::Unknown, login},
                   "SecurityMethodChoice.Captcha: Uri is not valid.");
  }
  auto prompt = std::make_shared<CaptchaChallengeFlow>(captcha.Label, context->Tracking);
  // The task must be taken before the prompt is moved into the callback, since the pointer is null
  // afterwards.
  const auto answer = prompt->CompletionTask();
  context->Settings.AuthFlowCallbacks->OnPromptCaptcha(std::move(prompt));
  const auto token = co_await answer;
  if (token.IsSuccessful()) {
    co_return SecurityLoginCredentials{.Type = SecurityLoginType::Captcha,
                                       .Identifier = captcha.Id,
                                       .Secret = token.SuccessValue()};
  }
  // A cancelled captcha and a failed one are tracked as different steps and returned as different
  // errors, so that the caller can tell a user who gave up from one who didn't pass.
  const bool is_cancelled = token.ErrorValue() == CaptchaChallengeFlowError::Cancel;
  context->Tracking->SecurityChallengePrompt(is_cancelled ? Step::Cancel : Step::Fail,
                                             SecurityMethodChoice::Captcha);
  if (is_cancelled) {
    co_return Fail(LoginErrorInfo{LoginError::SecuringCanceledLogin, login},
                   "User canceled resolving the captcha challenge.", token.ErrorInfo());
  }
  co_return Fail(LoginErrorInfo{LoginError::CaptchaVerificationFailed, login},
                 "Captcha flow failed.", token.ErrorInfo());
}

Task<ChallengeAnswer> ResolveByEmail(Context context, std::string email) {
  // The caller passes an empty id when the challenge offers no email. That ends here, before a
  // prompt for a code is shown.
  if (email.empty()) {
    co_return Fail(LoginErrorInfo{LoginError::NoLoginAvailable},
                   "No email id found in securityChallengeInfo, resulution: "
                   "SecurityMethodChoice.EmailAuth");
  }
  auto answer = co_await ResolveSecurityChallengeByEmail(context, std::move(email));
  if (answer.IsSuccessful()) {
    context->Tracking->SecurityChallengePrompt(Step::Success);
  } else {
    context->Tracking->SecurityChallengePrompt(Step::Fail, SecurityMethodChoice::EmailAuth,
                                               answer.ErrorInfo()->Message());
  }
  co_return answer;
}

}  // namespace

Task<ChallengeAnswer> ResolveSecurityChallenge(Context context, IdentityServiceError challenge,
                                               std::optional<LoginCredentials> login) {
  // If the details are absent or can't be read, default options take their place. The user is
  // still asked, and the chosen method then has to cope with the missing option.
  const SecurityChallengeInfo options =
      challenge.ReadDetail<SecurityChallengeDetails>().value_or(SecurityChallengeDetails()).Options;
  context->Tracking->SecurityChallengePrompt(Step::View);
  const auto answer = context->Settings.AuthFlowCallbacks->OnHandleSecurityChallenge(
      login ? login->Identifier : std::nullopt, options);
  // Waits for the end without taking the value, so that a cancelled prompt can be told apart and
  // tracked before the choice is read.
  co_await answer.Ended();
  if (answer.IsCancelled()) {
    context->Tracking->SecurityChallengePrompt(Step::Cancel);
    co_return Fail(LoginErrorInfo{LoginError::SecurityChallenge, std::move(login)},
                   "The security challenge was cancelled.");
  }
  const SecurityMethodChoice choice = co_await answer;
  context->Tracking->SecurityChallengePrompt(Step::Submit, choice);
  if (choice == SecurityMethodChoice::EmailAuth) {
    co_return co_await ResolveByEmail(context, options.EmailAuthId ? options.EmailAuthId->Id : "");
  }
  if (choice == SecurityMethodChoice::Captcha) {
    // A missing captcha option becomes a default one here. ResolveByCaptcha checks its label
    // before it shows anything.
    co_return co_await ResolveByCaptcha(
        context, options.Captcha.value_or(SecurityChallengeInfo::Option()), std::move(login));
  }
  // An enum variable can hold a number that none of its names stands for, and a choice comes from
  // a callback. No name therefore means an unknown value, as opposed to a known method that is not
  // handled here.
  const bool is_known = !Core::EnumName(choice).empty();
  context->Tracking->SecurityChallengePrompt(Step::Fail, choice,
                                             is_known ? "not implemented" : "unknown");
  co_return Fail(LoginErrorInfo{LoginError::NoLoginAvailable},
                 !is_known ? Format("Unknown SecurityMethodChoice enum: {0}.", choice)
                 : choice == SecurityMethodChoice::Facebook
                     ? Format("Fb security challenge not implemented {0}.", choice)
                     : Format("Password not implemented enum: {0}.", choice));
}

// Not a coroutine: it shows the prompt at once and returns the task that ends with the user's
// answer. The task is taken before the prompt is moved away, as in ResolveByCaptcha.
Task<Code> PromptAuthCode(Context context, QorvelAccountAuthCodeFlow::Question question) {
  auto prompt = std::make_shared<QorvelAccountAuthCodeFlow>(context->Tracking, std::move(question));
  auto answer = prompt->CompletionTask();
  context->Settings.AuthFlowCallbacks->OnPromptAuthCode(std::move(prompt));
  return answer;
}

Task<LoginResult> VerifyNewEmail(Context context, AccountDetails account,
                                 std::optional<LoginCredentials> login,
                                 std::optional<VerificationMethod> method) {
  // Without a method, or with a login other than an unverified email, there is nothing to confirm,
  // and the account is returned as it came.
  if (!method || !login || login->Type != AuthenticationMethod::QorvelEmailUnverified) {
    co_return account;
  }
  const std::string email = login->Identifier.value_or("");
  if (method == VerificationMethod::Link) {
    context->Tracking->EmailLink(TrackEmailLinkReason::OptionalVerification, Step::View);
    // Waits for the callback only. The service is not asked whether the link was opened, so the
    // account is returned unchanged.
    co_await context->Settings.AuthFlowCallbacks->OnVerificationLinkSent(email);
    context->Tracking->EmailLink(TrackEmailLinkReason::OptionalVerification, Step::Success);
    co_return account;
  }
  const auto code = co_await AskForCode(context, email, AuthContext::Create);
  // Verification is optional at this point: a user who closes the prompt keeps the account, and
  // the command still succeeds.
  if (!code.IsSuccessful()) co_return account;
  // Signs in to the same account again, with the address and the code as extra proof. From here on
  // a failure is the result of the command, unlike a closed prompt.
  co_return co_await LoginAccount(
      context, account,
      SecurityLoginCredentials{.Type = SecurityLoginType::QorvelEmailAuth,
                               .Identifier = email,
                               .Secret = code.SuccessValue().Secret});
}

Task<LoginResult> UpdateEmail(Context context, LoginCredentials login) {
  const AccountDetails account = CO_TRY(AccountToChange(context));
  const auto sent = co_await context->IdentityService->UpdateEmail(
      {.Login = login, .InstallCredentials = account.InstallCredentials});
  if (!sent.IsSuccessful()) {
    const auto category = sent.ErrorInfo()->Error().Category;
    // A refusal here is reported as an unmet precondition rather than as a general login error,
    // because the account's present email has to be verified first.
    if (category == AccessDenied) {
      co_return Fail(LoginErrorInfo{LoginError::Preconditions},
                     "UpdateEmail failed: Attempt to update an unverified email.",
                     sent.ErrorInfo());
    }
    co_return Fail(LoginErrorInfo{ToLoginError(category)},
                   "UpdateEmail failed: " + sent.ErrorInfo()->Message(), sent.ErrorInfo());
  }
  // The first message went out with the request above, so ConfirmNewEmail starts with the prompt
  // and sends again only on demand.
  const auto code = co_await ConfirmNewEmail(context, account, login.Identifier.value_or(""));
  // Whatever ended the prompt without a code comes out as this one error.
  if (!code.IsSuccessful()) {
    co_return Fail(LoginErrorInfo{LoginError::SecuringCanceledLogin, login},
                   "User canceled getting an auth code");
  }
  // The account is read from the context again: ConfirmNewEmail saved the new address there, while
  // the local copy still has the old one. It may be gone by now if the user signed out.
  if (!context->Account) {
    co_return Fail(LoginErrorInfo{LoginError::Unknown}, "Signed out meanwhile.");
  }
  co_return *context->Account;
}

Task<Result<AccountDetails, VerifyError>> VerifyAccount(Context context) {
  if (context->IsDisposed) co_return Fail(VerifyError::Preconditions);
  // The branches differ in type, so the result is a temporary copy that lives as long as this
  // reference. With no account it is empty, and the next line turns that away.
  const auto& user = context->Account ? context->Account->UserAccount : std::nullopt;
  if (!user || !user->Email) co_return Fail(VerifyError::Preconditions);
  if (user->Email->Verified) co_return Fail(VerifyError::AlreadyVerified);
  // Copied before the first wait, since the context's account may be replaced or removed while the
  // requests and prompts run.
  const AccountDetails account = *context->Account;
  const std::string email = user->Email->Id;
  // May capture by reference, unlike the functions given to a prompt, because it is called only
  // from within this coroutine while its locals exist.
  const auto track = [&](TrackPromptAction action, std::optional<std::string> what = {}) {
    context->Tracking->FlowStep(TrackQisAccount::UserAccount, TrackFlowState::Verify, action,
                                std::move(what));
  };

  track(Step::Submit);
  const auto sent = co_await context->IdentityService->VerifyAccount(
      {.Login =
           LoginCredentials{.Type = AuthenticationMethod::QorvelEmailAuthCode, .Identifier = email},
       .Locale = context->Settings.Locale,
       .SsoToken = account.SsoToken ? std::optional(account.SsoToken->Token) : std::nullopt});
  if (!sent.IsSuccessful()) {
    const auto [error, text] =
        WhyNotSent(sent.ErrorInfo()->Error().Category, sent.ErrorInfo()->Message());
    const std::string message = "Verify account failed at requesting AuthCode - " + text;
    track(Step::Fail, message);
    co_return Fail(error, message);
  }

  track(Step::Success, ToText(sent.SuccessValue()));
  // With a link the command ends once the callback is done. It returns the copy made at the start,
  // which doesn't show yet whether the address was verified.
  if (sent.SuccessValue() == VerificationMethod::Link) {
    context->Tracking->EmailLink(TrackEmailLinkReason::ManualVerification, Step::View);
    co_await context->Settings.AuthFlowCallbacks->OnVerificationLinkSent(email);
    context->Tracking->EmailLink(TrackEmailLinkReason::ManualVerification, Step::Success);
    co_return account;
  }
  // The context Verify makes a repeated request go through the service's VerifyAccount again, like
  // the first one above.
  const auto code = co_await AskForCode(context, email, AuthContext::Verify);
  // The user asked for this verification, so ending without a code is an error here, whereas
  // VerifyNewEmail lets it pass.
  if (!code.IsSuccessful()) co_return Fail(VerifyError::Cancelled);
  // Signing in again with the accepted code yields the account as the service now knows it, which
  // is returned in place of the older copy.
  const auto refreshed =
      co_await LoginAccount(context, account,
                            SecurityLoginCredentials{.Type = SecurityLoginType::QorvelEmailAuth,
                                                     .Identifier = email,
                                                     .Secret = code.SuccessValue().Secret});
  if (refreshed.IsSuccessful()) co_return refreshed.SuccessValue();
  co_return Fail(VerifyError::ServiceError, refreshed.ErrorInfo()->ToString());
}

}  // namespace Qorvel::Authentication::Command
