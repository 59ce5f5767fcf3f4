#pragma once

#include <string>
#include <string_view>

/// Signs texts with a private key, and checks signatures with the public key. RSA with 2048 bits
/// and SHA-256; keys are PEM texts, signatures are in Base64.
namespace Qorvel::Core::Util::Signatures {

std::string NewPrivateKey();
/// False for a damaged one, too, that can still be read.
bool IsPrivateKey(const std::string& pem);
std::string PublicKeyOf(const std::string& private_key);

std::string Sign(std::string_view text, const std::string& private_key);
/// Also false when the key or the signature can't be read.
bool IsSigned(std::string_view text, std::string_view signature, const std::string& public_key);

}  // namespace Qorvel::Core::Util::Signatures
