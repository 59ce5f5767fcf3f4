#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "services/accounts/authentication_flow_context.h"
#include "services/accounts/prompts.h"

/// The steps of signing in and out, as coroutines. A command that fails leaves the current account
/// as it was. Each one that may begin late, after a prompt, asks first whether the flow has ended.
namespace Qorvel::Authentication::Command {

using Core::Util::Result;
using Engine::Task;
using Qdk::Services::Identity::AuthenticationMethod;
using Qdk::Services::Identity::InstallCredentials;
using Qdk::Services::Identity::LoginCredentials;
using Qdk::Services::Identity::SecurityLoginCredentials;

using Context = std::shared_ptr<AuthenticationFlowContext>;

// In login_commands.cpp.

/// Fails when the flow has been disposed.
Result<LoginErrorInfo> CheckOpen(const Context& context);
/// Asks the player for a login, then creates or recovers the account.
Task<LoginResult> Login(Context context, AuthenticationMethod method, bool may_create);
/// Signs in to a stored account.
Task<LoginResult> LoginAccount(Context context, AccountDetails account,
                               std::optional<SecurityLoginCredentials> security = {});
/// Signs in to the stored account that was used last. When the service refuses it once more after
/// an earlier try, the next one follows, and `otherwise` in the end.
Task<LoginResult> LoginLastUsed(Context context, std::function<Task<LoginResult>()> otherwise);
/// Looks for an account that can be had without asking the player, or else creates a guest account.
Task<LoginResult> FrictionlessAuthentication(Context context);
Task<Result<LogoutError>> Logout(Context context);

/// Gets the login of a method that is not an e-mail method.
Task<Result<LoginCredentials, LoginErrorInfo>> AskForLogin(Context context,
                                                           AuthenticationMethod method);
/// Asks the player for an e-mail address and passes it to `submit`, until that succeeds or the
/// player gives up.
Task<LoginResult> AskForEmail(Context context, AuthenticationMethod method,
                              std::function<Task<LoginResult>(LoginCredentials)> submit);

// In create_commands.cpp.

/// Creates a guest account when there is no login.
Task<LoginResult> CreateNewAccount(Context context, std::optional<LoginCredentials> login = {},
                                   std::optional<SecurityLoginCredentials> security = {});
Task<LoginResult> CreateOrRecoverAccount(Context context, LoginCredentials login, bool may_create);
Task<LoginResult> CreateOrRecoverAccountWithEmail(Context context, LoginCredentials login,
                                                  bool may_create);
Task<LoginResult> RecoverExistingAccount(Context context, LoginCredentials login, bool may_create);
Task<LoginResult> RecoverWithCredentials(Context context, InstallCredentials credentials);

// In attach_commands.cpp.

/// The current account, if the player may change its logins.
LoginResult AccountToChange(const Context& context);
/// Adds a login to the current account.
Task<LoginResult> Attach(Context context, AuthenticationMethod method);
Task<LoginResult> AttachByCredentials(Context context, LoginCredentials login);
Task<LoginResult> AttachEmail(Context context, LoginCredentials login);

// In verification_commands.cpp.

Task<LoginResult> UpdateEmail(Context context, LoginCredentials login);
Task<Result<AccountDetails, VerifyError>> VerifyAccount(Context context);
/// Offers to verify a new e-mail address. The player may decline and still keeps the account.
Task<LoginResult> VerifyNewEmail(Context context, AccountDetails account,
                                 std::optional<LoginCredentials> login,
                                 std::optional<Qdk::Services::Identity::VerificationMethod> method);
/// `challenge` is the error with which the service has asked for it.
Task<Result<SecurityLoginCredentials, LoginErrorInfo>> ResolveSecurityChallenge(
    Context context, Qdk::Services::Identity::IdentityServiceError challenge,
    std::optional<LoginCredentials> login = {});

Task<QorvelAccountAuthCodeFlow::Code> PromptAuthCode(Context context,
                                                     QorvelAccountAuthCodeFlow::Question question);

}  // namespace Qorvel::Authentication::Command
