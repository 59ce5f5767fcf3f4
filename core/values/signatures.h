#pragma once

#include <string>
#include <string_view>

/// Who has a private key signs texts with it, and whoever has the public one can tell. RSA with
/// 2048 bits and SHA-256; keys are PEM texts, signatures are in Base64.
namespace Qorvel::Core::Util::Signatures {

std::string NewPrivateKey();
std::string PublicKeyOf(const std::string& private_key);

std::string Sign(std::string_view text, const std::string& private_key);
/// False for keys and signatures that are none, too.
bool IsSigned(std::string_view text, std::string_view signature, const std::string& public_key);

}  // namespace Qorvel::Core::Util::Signatures
