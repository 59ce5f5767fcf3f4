#pragma once

#include <string>
#include <string_view>

namespace Qorvel::Core::Net {

/// Whether what stands under this name (a header, a JSON key, a form field) must not be shown:
/// tokens, passwords and the like.
bool IsSecretName(std::string_view name);

/// The text for logs: the values of secret names are "***", in JSON, headers, forms and addresses.
std::string MaskSecrets(std::string_view text);

}  // namespace Qorvel::Core::Net
