#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/runtime/task.h"
#include "services/accounts/identity/identity_replies.h"

namespace Qorvel::Authentication {

class QorvelAccountLoginFlow;
class QorvelAccountAuthCodeFlow;
class CaptchaChallengeFlow;

/// How to answer a security challenge.
enum class SecurityMethodChoice { Facebook, EmailAuth, EmailPassword, Captcha };

enum class CaptchaChallengeFlowError {
  Internal = -1,
  Network = -2,
  Cancel = -3,
  NotSupported = -4,
  Preconditions = -5
};

struct ConfirmCreateResult {
  bool Confirmed = false;
  /// Whether the player wants news by e-mail. Empty when that was not asked.
  std::optional<bool> OptIn;
};

/// The game's part in a sign-in. To show a prompt, keep the pointer until the player has answered.
/// A prompt that is not kept is cancelled, so this base class cancels all of them.
class AuthenticationFlowCallbacks {
 public:
  virtual ~AuthenticationFlowCallbacks() = default;

  virtual void OnPromptUserAccountLogin(std::shared_ptr<QorvelAccountLoginFlow>) {}
  virtual void OnPromptAuthCode(std::shared_ptr<QorvelAccountAuthCodeFlow>) {}
  virtual void OnPromptEmailChange(std::shared_ptr<QorvelAccountLoginFlow>) {}
  virtual void OnPromptCaptcha(std::shared_ptr<CaptchaChallengeFlow>) {}

  /// `identifier` is the e-mail address or id of the login, if known. When the returned task is
  /// cancelled, the sign-in ends with `LoginError::SecurityChallenge`, and no code is sent.
  virtual Engine::Task<SecurityMethodChoice> OnHandleSecurityChallenge(
      std::optional<std::string> /*identifier*/,
      Qdk::Services::Identity::SecurityChallengeInfo /*challenge*/) {
    return Engine::Task<SecurityMethodChoice>::Cancelled();
  }

  virtual Engine::Task<ConfirmCreateResult> OnConfirmCreateAccount(std::string /*email*/,
                                                                   bool /*display_opt_in*/) {
    return Engine::Task<ConfirmCreateResult>::Done({.Confirmed = true});
  }
  virtual Engine::Task<> OnVerificationLinkSent(std::string /*email*/) {
    return Engine::Task<>::Done();
  }
};

/// For games without any such screens.
class AuthenticationFlowCallbacksNoOp final : public AuthenticationFlowCallbacks {
 public:
  Engine::Task<ConfirmCreateResult> OnConfirmCreateAccount(std::string, bool) override {
    return Engine::Task<ConfirmCreateResult>::Done(ConfirmCreateResult());
  }
};

}  // namespace Qorvel::Authentication
