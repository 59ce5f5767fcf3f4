#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Encrypts and authenticates texts.
namespace Qorvel::Authentication::SealedText {

constexpr std::size_t KeySize = 32;

std::string NewKey();

/// Returns printable characters. `name` says what the text is for; `Open` needs the same name.
std::string Seal(std::string_view text, std::string_view name, std::string_view key);
/// Empty when the key or the name is wrong, or when the text was changed.
std::optional<std::string> Open(std::string_view sealed, std::string_view name,
                                std::string_view key);
bool IsSealed(std::string_view text);

}  // namespace Qorvel::Authentication::SealedText
