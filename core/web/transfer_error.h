#pragma once

#include <string_view>

#include "core/web/web_error.h"

/// Recognises the error texts with which devices report trouble during a transfer. Some devices put
/// a code before the text: "-1009,The Internet connection appears to be offline."
namespace Qorvel::Core::Net::TransferError {

/// `None` for an empty text.
WebError Classify(std::string_view error);

/// Whether the connection broke in a way that makes another attempt worthwhile at once.
bool IsWorthAnotherAttempt(std::string_view error);

}  // namespace Qorvel::Core::Net::TransferError
