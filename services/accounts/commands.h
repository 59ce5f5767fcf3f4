#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "services/accounts/authentication_flow_context.h"
#include "services/accounts/prompts.h"

/// What players do with their accounts, each a task that reads from top to bottom. What can be
/// expected to go wrong is in the result, and has changed nothing.
namespace Qorvel::Authentication::Command {

using Core::Util::Result;
using Engine::Task;
using Qdk::Services::Identity::AuthenticationMethod;
using Qdk::Services::Identity::InstallCredentials;
using Qdk::Services::Identity::LoginCredentials;
using Qdk::Services::Identity::SecurityLoginCredentials;

using Context = std::shared_ptr<AuthenticationFlowContext>;

// In login_commands.cpp.

/// With a login method: asks the player, then creates or recovers the account.
Task<LoginResult> Login(Context context, AuthenticationMethod method, bool may_create);
/// With what the device knows of the account.
Task<LoginResult> LoginAccount(Context context, AccountDetails account,
                               std::optional<SecurityLoginCredentials> security = {});
/// Looks for an account without a question to the player; a guest's when there is none.
Task<LoginResult> FrictionlessAuthentication(Context context);
Task<Result<LogoutError>> Logout(Context context);

/// What the player signs in with by this method, which is none of the e-mail methods.
Task<Result<LoginCredentials, LoginErrorInfo>> AskForLogin(Context context,
                                                           AuthenticationMethod method);
/// Asks for an e-mail address until `submit` has made something of it, or the player gives up.
Task<LoginResult> AskForEmail(Context context, AuthenticationMethod method,
                              std::function<Task<LoginResult>(LoginCredentials)> submit);

// In create_commands.cpp.

/// A guest's when there is no login.
Task<LoginResult> CreateNewAccount(Context context, std::optional<LoginCredentials> login = {},
                                   std::optional<SecurityLoginCredentials> security = {});
Task<LoginResult> CreateOrRecoverAccount(Context context, LoginCredentials login, bool may_create);
Task<LoginResult> CreateOrRecoverAccountWithEmail(Context context, LoginCredentials login,
                                                  bool may_create);
Task<LoginResult> RecoverExistingAccount(Context context, LoginCredentials login, bool may_create);
Task<LoginResult> RecoverWithCredentials(Context context, InstallCredentials credentials);

// In attach_commands.cpp.

/// Gives the account another login, so that it isn't lost with the device.
Task<LoginResult> Attach(Context context, AuthenticationMethod method);
Task<LoginResult> AttachByCredentials(Context context, LoginCredentials login);
Task<LoginResult> AttachEmail(Context context, LoginCredentials login);

// In verification_commands.cpp.

Task<LoginResult> UpdateEmail(Context context, LoginCredentials login);
Task<Result<AccountDetails, VerifyError>> VerifyAccount(Context context);
/// After an e-mail address has been given: the player may show that it is theirs, and has the
/// account all the same.
Task<LoginResult> VerifyNewEmail(Context context, std::optional<LoginCredentials> login,
                                 std::optional<Qdk::Services::Identity::VerificationMethod> method);
/// Asks the player to show that it is really them. `challenge` is what the service says of it.
Task<Result<SecurityLoginCredentials, LoginErrorInfo>> ResolveSecurityChallenge(
    Context context, std::string challenge, std::optional<LoginCredentials> login = {});

Task<QorvelAccountAuthCodeFlow::Code> PromptAuthCode(Context context,
                                                     QorvelAccountAuthCodeFlow::Question question);

}  // namespace Qorvel::Authentication::Command
