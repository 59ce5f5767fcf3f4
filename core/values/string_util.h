#pragma once

#include <optional>
#include <string_view>

#include "core/values/decimal.h"
#include "engine/runtime/clock.h"

/// Converts texts to values, in the same way on every device: "." separates the fraction, "," only
/// thousands.
namespace Qorvel::Core::Util::StringUtil {

/// The value in the text, or none. White space around it is ignored. For `bool`, integers of every
/// width, `float`, `double`, `Decimal` and `Engine::UtcTime`.
template <class T>
std::optional<T> TryParseInvariant(std::string_view text);

/// Reads an amount of money, too: with "¤" or a sign before or after it, or in parentheses when it
/// is negative.
float ParseFloat(std::string_view text, float fallback);

}  // namespace Qorvel::Core::Util::StringUtil
