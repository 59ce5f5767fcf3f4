/*
 * Presents the identity services to the game in simpler terms: states instead of error codes,
 * texts instead of account details. The account itself is held by `_flow`, and questions about the
 * current player read it anew on each call, while questions about the device go to `_accounts`.
 * The logins run the flow's task through `StateAfter`, which logs the reason for a failure before
 * reducing it to a `LoginState`. Attaching and logging out also report to telemetry, and use
 * members after their wait, so this object must outlive those tasks.
 */
#include "framework/adapters/qis_authentication.h"

#include <algorithm>
#include <typeinfo>

#include "core/text/type_name.h"
#include "framework/log/qtr_logger.h"
#include "services/accounts/prompts.h"

namespace Qtr::Systems::Authentication {

using Engine::Task;
using Logging::QtrLogger;
using Qorvel::Authentication::AccountStore;
using Qorvel::Authentication::AuthenticationFlow;
using Qorvel::Authentication::AuthenticationFlowTracking;
using Qorvel::Authentication::LoginError;
using Qorvel::Authentication::LoginResult;
using Qorvel::Authentication::QorvelAccountLoginFlow;
using Qorvel::Authentication::TrackAuthenticationPromptSource;
using Qorvel::Authentication::TrackPromptAction;
using Qorvel::Authentication::TrackSettingsAction;
using Qorvel::Core::Format;
using Qorvel::Core::ToText;

namespace {

// Takes the task by value, so it lives in this coroutine's frame until the login is over.
Task<LoginState> StateAfter(Task<LoginResult> login) {
  const LoginResult result = co_await login;
  if (result.IsSuccessful()) co_return LoginState::Success;
  const LoginError error = result.ErrorValue().LoginError;
  QtrLogger::Info(Format("[QisAuthentication]::Login Failed: {0}", error));
  // The first three errors mean that the stored credentials are no use any more, so
  // `InvalidAuthToken` gives `Refused`. An error not listed here, including a new one, becomes
  // `Failed`.
  switch (error) {
    case LoginError::AccountNotFound:
    case LoginError::InvalidInstallCredentials:
    case LoginError::InvalidAuthToken:
      co_return LoginState::Refused;
    case LoginError::SecurityChallenge:
      co_return LoginState::NeedsCode;
    default:
      co_return LoginState::Failed;
  }
}

// For attaching, where the player can back out: a cancelled login isn't treated as an error.
AttachState StateAfter(LoginError error) {
  if (error == LoginError::SecuringCanceledLogin) return AttachState::Cancelled;
  return error == LoginError::SecurityChallenge ? AttachState::NeedsCode : AttachState::Error;
}

}  // namespace

// The prompt is neither answered nor kept; this function lets go of its pointer on return.
void QisAuthenticationCallbacks::OnPromptUserAccountLogin(std::shared_ptr<QorvelAccountLoginFlow>) {
  QtrLogger::Info(Format("[QisAuthentication]::OnPromptUserAccountLogin {0}",
                         Qorvel::Core::ShortName(typeid(QorvelAccountLoginFlow))));
}

QisAuthentication::QisAuthentication(const Qorvel::Core::Qdk& services)
    : _flow(services.Get<AuthenticationFlow>()),
      _accounts(services.Get<AccountStore>()),
      _tracking(services.Get<AuthenticationFlowTracking>()),
      _preferences(services.Get<Qorvel::Core::Util::Preferences>()) {}

std::string QisAuthentication::QisToken() const {
  return Account() ? Account()->QisToken.Token : "";
}

std::string QisAuthentication::PlayerId() const {
  return Account() ? Account()->GameAccount.PlayerId.ToString() : "";
}

bool QisAuthentication::HasAnyAccount() const {
  return !_accounts->GetAccounts().empty();
}

bool QisAuthentication::HasLostAccounts() const {
  return _accounts->HasLostAccounts();
}

bool QisAuthentication::HasAnonymousAccount() const {
  // False when the device has no accounts.
  return std::ranges::any_of(_accounts->GetAccounts(), &AccountDetails::IsAnonymous);
}

bool QisAuthentication::IsAccountSecuredByFacebook() const {
  // The order matters: the account and then its `UserAccount` may be missing, and each is checked
  // before it is read. Without a `UserAccount` the answer is false.
  return Account() && Account()->UserAccount && Account()->UserAccount->Facebook;
}

bool QisAuthentication::IsAccountSecuredBySiwa() const {
  return Account() && Account()->UserAccount && Account()->UserAccount->Siwa;
}

std::string QisAuthentication::GetLoginMethod() const {
  // Facebook comes first, so an account with both logins is reported as "facebook".
  if (IsAccountSecuredByFacebook()) return "facebook";
  return IsAccountSecuredBySiwa() ? "siwa" : "guest";
}

Task<LoginState> QisAuthentication::Login() {
  return StateAfter(_flow->Login());
}

Task<LoginState> QisAuthentication::Login(AuthenticationMethod method) {
  // A guest takes the path of the plain `Login`, which can return to the last used account, and
  // not that of a login by method.
  return method == AuthenticationMethod::LegacyAnon ? Login()
                                                    : StateAfter(_flow->Login(method, true));
}

Task<LoginState> QisAuthentication::Login(LoginCredentials credentials) {
  // Passes `false` where the login by method passes `true`; the promise not to create an account
  // rests on it.
  return StateAfter(_flow->Login(std::move(credentials), false));
}

Task<AttachResult> QisAuthentication::AttachAccount(AuthenticationMethod method) {
  // Must be read before the wait, as a successful attach can change the account.
  const bool was_anonymous = Account() && Account()->IsAnonymous();
  _tracking->AuthenticationPrompt(TrackAuthenticationPromptSource::SettingsPage, method);
  const LoginResult result = co_await _flow->Attach(method);
  if (result.IsSuccessful()) {
    QtrLogger::Info(Format("[QisAuthentication]::AttachAccount {0} successful.", method));
    // Keeps the first method alone. A guest who attaches Facebook stores it; attaching another
    // login later finds an account that is no longer anonymous and leaves the value as it is.
    if (was_anonymous) {
      _preferences->SetString(FirstTimeAccountAttachMethodKey, ToText(method));
      _preferences->Save();
    }
    co_return AttachResult{.State = AttachState::Success, .Method = method};
  }
  const auto& error = result.ErrorInfo()->Error();
  // Checked before the error code, so a conflict leads to `WaitingForPopup` whatever the code
  // says. `Error` stays empty then, and the conflict carries what the player has to choose from.
  if (error.Conflict) {
    QtrLogger::Info("[QisAuthentication]::AttachAccount Conflict detected!");
    co_return AttachResult{
        .State = AttachState::WaitingForPopup, .Method = method, .Conflict = error.Conflict};
  }
  QtrLogger::Info(
      Format("[QisAuthentication]::AttachAccount Authentication failed: {0}", error.LoginError));
  co_return AttachResult{.State = StateAfter(error.LoginError),
                         .Method = method,
                         .Error = result.ErrorInfo()->Message()};
}

Task<> QisAuthentication::Logout() {
  constexpr auto Logout = TrackSettingsAction::Logout;
  // Sent before the wait, so each attempt is counted even if it never ends. `Success` or `Fail`
  // follows as a second event.
  _tracking->SettingsAction(Logout, TrackPromptAction::Submit);
  const auto result = co_await _flow->Logout();
  if (result.IsSuccessful()) {
    _tracking->SettingsAction(Logout, TrackPromptAction::Success);
    co_return;
  }
  // The task has no result, so a caller learns of a failure only by looking at `Account`
  // afterwards.
  _tracking->SettingsAction(Logout, TrackPromptAction::Fail, ToText(result.ErrorValue()));
  QtrLogger::Error("[QisAuthentication]::Logout " + result.ErrorInfo()->Message());
}

}  // namespace Qtr::Systems::Authentication
