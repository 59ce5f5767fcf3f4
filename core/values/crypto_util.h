/*
 * Offers hashes as raw bytes in arrays of fixed size, which ToHexadecimal turns into text.
 */
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Qorvel::Core::Util::CryptoUtil {

// Key and data have the same type, so swapped arguments still compile.
std::array<std::uint8_t, 32> ComputeHMACSHA256Hash(std::string_view key, std::string_view data);
std::array<std::uint8_t, 32> ComputeSHA256Hash(std::string_view data);
std::array<std::uint8_t, 20> ComputeSHA1Hash(std::string_view data);

/// Two digits a byte, in lower case.
std::string ToHexadecimal(std::span<const std::uint8_t> bytes);

}  // namespace Qorvel::Core::Util::CryptoUtil
