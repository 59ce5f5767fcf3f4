#pragma once

#include <optional>
#include <string_view>

#include "core/values/decimal.h"
#include "engine/runtime/clock.h"

/// Between texts and values, the same on every device: "." before the fraction, and "," only
/// between thousands.
namespace Qorvel::Core::Util::StringUtil {

/// The value that a text says, white space around it aside, or none. For `bool`, integers of every
/// width, `float`, `double`, `Decimal` and `Engine::UtcTime`.
template <class T>
std::optional<T> TryParseInvariant(std::string_view text);

/// Takes amounts as people write them, too: with "¤" or a sign on either side, or in parentheses
/// when they are negative.
float ParseFloat(std::string_view text, float fallback);

}  // namespace Qorvel::Core::Util::StringUtil
