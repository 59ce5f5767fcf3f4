#pragma once

#include <functional>
#include <string>

#include "services/accounts/commands.h"

/// How players show that an e-mail address is theirs: with a code that they are sent.
namespace Qorvel::Authentication::Command {

/// What the address is wanted for.
enum class EmailAction { Login, Attach };

/// Signs in with the address once it is verified, and tells the messaging service of new ones.
Task<LoginResult> WithVerifiedEmail(Context context, LoginCredentials login, EmailAction action,
                                    std::function<Task<LoginResult>(LoginCredentials)> sign_in);

Task<Result<SecurityLoginCredentials, LoginErrorInfo>> ResolveSecurityChallengeByEmail(
    Context context, std::string email);

}  // namespace Qorvel::Authentication::Command
