#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/data/decimal.h"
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

/// At most 7 digits for a float and 15 for a double, as in 0.3, 1E+20 and 1E-05.
std::string ToStringInvariant(float number);
std::string ToStringInvariant(double number);

}  // namespace Qorvel::Core::Util::StringUtil
