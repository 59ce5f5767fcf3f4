#pragma once

#include <string_view>

#include "services/accounts/identity/authentication_method.h"

namespace Qorvel::Authentication {

/// Whether this method uses an e-mail address.
bool IsQorvelEmailAccount(Qdk::Services::Identity::AuthenticationMethod method);

/// True for a plain address, without a name or spaces around it.
bool IsValidEmail(std::string_view text);

}  // namespace Qorvel::Authentication
