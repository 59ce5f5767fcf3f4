#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Texts that only the owner of a key can read, and nobody else can change.
namespace Qorvel::Authentication::SealedText {

constexpr std::size_t KeySize = 32;

std::string NewKey();

/// In printable characters. `name` is what the text is for: under another name it can't be opened.
std::string Seal(std::string_view text, std::string_view name, std::string_view key);
/// None when it was sealed with another key or name, or has been changed.
std::optional<std::string> Open(std::string_view sealed, std::string_view name,
                                std::string_view key);
bool IsSealed(std::string_view text);

}  // namespace Qorvel::Authentication::SealedText
