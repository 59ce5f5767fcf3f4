#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/runtime/task.h"
#include "services/accounts/authentication_flow_tracking.h"
#include "services/accounts/identity/identity_requests.h"
#include "services/accounts/login_error.h"
#include "services/accounts/storage/account_details.h"

/// Questions to the player. The game shows them and calls them back with the answer. A prompt that
/// is destroyed without an answer counts as cancelled.
namespace Qorvel::Authentication {

/// Asks for an e-mail address.
class QorvelAccountLoginFlow : public std::enable_shared_from_this<QorvelAccountLoginFlow> {
 public:
  using Submit =
      std::function<Engine::Task<LoginResult>(Qdk::Services::Identity::LoginCredentials)>;

  /// `is_update` when the address replaces the one of the account.
  QorvelAccountLoginFlow(Qdk::Services::Identity::AuthenticationMethod method,
                         std::shared_ptr<AuthenticationFlowTracking> tracking, bool is_update,
                         Submit submit);
  ~QorvelAccountLoginFlow() { Cancel(); }

  Engine::Task<LoginResult> CompletionTask() const { return _answer.Task(); }

  /// After a failure, the player may try again.
  Engine::Task<LoginResult> SubmitIdentifier(std::string identifier);
  void Cancel();
  void Fail(LoginErrorInfo error);

 private:
  void Track(TrackPromptAction action, AuthenticationFlowTracking::Context context = {});

  const Qdk::Services::Identity::AuthenticationMethod _method;
  const std::shared_ptr<AuthenticationFlowTracking> _tracking;
  const bool _is_update;
  const Submit _submit;
  const Engine::TaskCompletionSource<LoginResult> _answer;
};

/// Asks for the code that was sent to an e-mail address.
class QorvelAccountAuthCodeFlow : public std::enable_shared_from_this<QorvelAccountAuthCodeFlow> {
 public:
  using LoginCredentials = Qdk::Services::Identity::LoginCredentials;
  using Code = Core::Util::Result<LoginCredentials, AuthSecretError>;
  using Sent = Core::Util::Result<AuthSecretError>;

  struct Question {
    std::string Identifier;
    Qdk::Services::Identity::AuthContext AuthContext{};
    TrackAuthCodeReason Reason{};
    /// The method that the player has chosen.
    Qdk::Services::Identity::AuthenticationMethod AuthMethod{};
    /// Checks the code, and returns the credentials to sign in with.
    std::function<Engine::Task<Code>(LoginCredentials)> Submit;
    std::function<Engine::Task<Sent>()> RequestCode;
  };

  QorvelAccountAuthCodeFlow(std::shared_ptr<AuthenticationFlowTracking> tracking,
                            Question question);
  ~QorvelAccountAuthCodeFlow() { Cancel(); }

  const std::string& Identifier() const { return _question.Identifier; }
  Qdk::Services::Identity::AuthContext AuthContext() const { return _question.AuthContext; }
  Qdk::Services::Identity::AuthenticationMethod AuthMethod() const { return _question.AuthMethod; }
  /// Whether the player can go on without a code.
  bool Optional() const;

  Engine::Task<Code> CompletionTask() const { return _answer.Task(); }

  /// After a failure, the player may try again.
  Engine::Task<Sent> SubmitCode(std::string code);
  Engine::Task<Sent> ResendCode();
  void Cancel();

 private:
  void Track(TrackPromptAction action, AuthenticationFlowTracking::Context context = {});

  const std::shared_ptr<AuthenticationFlowTracking> _tracking;
  const Question _question;
  const Engine::TaskCompletionSource<Code> _answer;
};

/// Asks the player to solve the captcha on a web page.
class CaptchaChallengeFlow {
 public:
  /// The token that the page returns.
  using Token = Core::Util::Result<std::string, CaptchaChallengeFlowError>;

  CaptchaChallengeFlow(std::string url, std::shared_ptr<AuthenticationFlowTracking> tracking);
  ~CaptchaChallengeFlow() { Cancel(); }

  const std::string& CaptchaUrl() const { return _url; }
  Engine::Task<Token> CompletionTask() const { return _answer.Task(); }

  void CompleteChallenge(std::string token);
  void Cancel() { Fail(CaptchaChallengeFlowError::Cancel); }
  void Fail(CaptchaChallengeFlowError error);

 private:
  const std::string _url;
  const std::shared_ptr<AuthenticationFlowTracking> _tracking;
  const Engine::TaskCompletionSource<Token> _answer;
};

}  // namespace Qorvel::Authentication
