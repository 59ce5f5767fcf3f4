#pragma once

#include <string_view>

#include "core/web/web_error.h"

/// What the words mean with which the device reports trouble during a transfer. Some devices put a
/// code before them: "-1009,The Internet connection appears to be offline."
namespace Qorvel::Core::Net::TransferError {

/// `None` for an empty text.
WebError Classify(std::string_view error);

/// Whether the connection broke in a way that the next attempt, made at once, may not meet.
bool IsWorthAnotherAttempt(std::string_view error);

}  // namespace Qorvel::Core::Net::TransferError
