#pragma once

#include <functional>
#include <string>

#include "services/accounts/commands.h"

/// Verifies e-mail addresses with a code that is sent there.
namespace Qorvel::Authentication::Command {

enum class EmailAction { Login, Attach };

/// Verifies the address, then calls `sign_in` with it. New addresses are passed on to the messaging
/// service.
Task<LoginResult> WithVerifiedEmail(Context context, LoginCredentials login, EmailAction action,
                                    std::function<Task<LoginResult>(LoginCredentials)> sign_in);

Task<Result<SecurityLoginCredentials, LoginErrorInfo>> ResolveSecurityChallengeByEmail(
    Context context, std::string email);

}  // namespace Qorvel::Authentication::Command
