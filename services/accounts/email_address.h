#pragma once

#include <string_view>

#include "services/accounts/identity/authentication_method.h"

namespace Qorvel::Authentication {

/// Whether the player signs in with an e-mail address.
bool IsQorvelEmailAccount(Qdk::Services::Identity::AuthenticationMethod method);

/// Of an address alone, without a name or anything else around it.
bool IsValidEmail(std::string_view text);

}  // namespace Qorvel::Authentication
