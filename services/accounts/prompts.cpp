#include "services/accounts/prompts.h"

#include <utility>

#include "services/accounts/email_address.h"

namespace Qorvel::Authentication {

using Engine::Task;
using Qdk::Services::Identity::AuthenticationMethod;
using Qdk::Services::Identity::LoginCredentials;
using Step = TrackPromptAction;

QorvelAccountLoginFlow::QorvelAccountLoginFlow(AuthenticationMethod method,
                                               std::shared_ptr<AuthenticationFlowTracking> tracking,
                                               bool is_update, Submit submit)
    : _method(method),
      _tracking(std::move(tracking)),
      _is_update(is_update),
      _submit(std::move(submit)) {
  Track(Step::View);
}

void QorvelAccountLoginFlow::Track(TrackPromptAction action,
                                   AuthenticationFlowTracking::Context context) {
  if (_is_update) {
    _tracking->EmailEditAction(action, std::move(context));
  } else {
    _tracking->FlowStep(_method, TrackFlowState::Connect, action, std::move(context));
  }
}

Task<LoginResult> QorvelAccountLoginFlow::SubmitIdentifier(std::string identifier) {
  const auto self = shared_from_this();
  if (_answer.Task().IsCompleted()) co_return Core::Util::Fail(LoginErrorInfo{});
  if (identifier.empty()) {
    co_return Core::Util::Fail(LoginErrorInfo{LoginError::Preconditions});
  }
  Track(Step::Submit);
  const LoginCredentials credentials{.Type = _method, .Identifier = std::move(identifier)};
  if (IsQorvelEmailAccount(_method) && !IsValidEmail(*credentials.Identifier)) {
    Track(Step::Fail, "InvalidEmailAddress");
    co_return Core::Util::Fail(LoginErrorInfo{LoginError::InvalidEmailAddress, credentials});
  }
  Track(Step::Success);
  LoginResult outcome = co_await _submit(credentials);
  if (outcome.IsSuccessful()) _answer.SetResult(outcome);
  co_return outcome;
}

void QorvelAccountLoginFlow::Cancel() {
  if (_answer.Task().IsCompleted()) return;
  Track(Step::Cancel);
  Fail(LoginErrorInfo{LoginError::SecuringCanceledLogin});
}

void QorvelAccountLoginFlow::Fail(LoginErrorInfo error) {
  _answer.SetResult(Core::Util::Fail(std::move(error)));
}

QorvelAccountAuthCodeFlow::QorvelAccountAuthCodeFlow(
    std::shared_ptr<AuthenticationFlowTracking> tracking, Question question)
    : _tracking(std::move(tracking)), _question(std::move(question)) {
  Track(Step::View);
}

void QorvelAccountAuthCodeFlow::Track(TrackPromptAction action,
                                      AuthenticationFlowTracking::Context context) {
  _tracking->AuthCode(_question.Reason, action, std::move(context));
}

bool QorvelAccountAuthCodeFlow::Optional() const {
  return _question.AuthContext == Qdk::Services::Identity::AuthContext::Create;
}

Task<QorvelAccountAuthCodeFlow::Sent> QorvelAccountAuthCodeFlow::SubmitCode(std::string code) {
  const auto self = shared_from_this();
  if (_answer.Task().IsCompleted()) {
    co_return Core::Util::Fail(AuthSecretError::Invalid,
                               "Task is already completed/canceled/faulted.");
  }
  if (code.empty()) {
    co_return Core::Util::Fail(AuthSecretError::Preconditions, "Auth code is null or empty.");
  }
  Track(Step::Submit);
  const Code outcome = co_await _question.Submit(
      {.Type = _question.AuthMethod, .Identifier = _question.Identifier, .Secret = code});
  if (!outcome.IsSuccessful()) {
    Track(Step::Fail, Core::ToText(outcome.ErrorValue()));
    co_return outcome.PassOn();
  }
  Track(Step::Success);
  _answer.SetResult(outcome);
  co_return Sent::Success();
}

Task<QorvelAccountAuthCodeFlow::Sent> QorvelAccountAuthCodeFlow::ResendCode() {
  const auto self = shared_from_this();
  Track(Step::Resend);
  co_return co_await _question.RequestCode();
}

void QorvelAccountAuthCodeFlow::Cancel() {
  if (_answer.Task().IsCompleted()) return;
  Track(Step::Cancel);
  _answer.SetResult(Core::Util::Fail(AuthSecretError::Cancel));
}

CaptchaChallengeFlow::CaptchaChallengeFlow(std::string url,
                                           std::shared_ptr<AuthenticationFlowTracking> tracking)
    : _url(std::move(url)), _tracking(std::move(tracking)) {
  _tracking->CaptchaChallengePrompt(Step::View);
}

void CaptchaChallengeFlow::CompleteChallenge(std::string token) {
  if (token.empty()) return Fail(CaptchaChallengeFlowError::Preconditions);
  if (_answer.SetResult(std::move(token))) _tracking->CaptchaChallengePrompt(Step::Submit);
}

void CaptchaChallengeFlow::Fail(CaptchaChallengeFlowError error) {
  if (!_answer.SetResult(Core::Util::Fail(error))) return;
  _tracking->CaptchaChallengePrompt(
      error == CaptchaChallengeFlowError::Cancel ? Step::Cancel : Step::Fail, error);
}

}  // namespace Qorvel::Authentication
