/*
 * Fixes a number for each reason a purchase can fail, and lists the same reasons in an array that
 * the shared enum code can go through. The two halves are kept in step by hand, so a change to one
 * belongs in the other, too.
 */
#pragma once

#include <array>

#include "core/text/enum_name.h"

namespace Qorvel::Payments {

/// Why a purchase has failed. The payments service counts them by name.
enum class PurchaseError {
  // The values are written out, so adding or moving an enumerator doesn't renumber the others.
  NotInitialized = -1000,
  RiskScreenFailed = -3000,
  PrePurchaseAuthFailed = -3001,
  PurchaseAlreadyInProgress = -3100,
  ReceiptValidationError = -4000,
  // The general reason, and the default of `Sale::Error`.
  PurchaseError = -5000,
  FinishRetryExceeded = -6000,
  // For stores where players pay by card.
  StripeAuthenticationError = -7001,
  StripeKeyNotFound = -7002,
  InvalidWebRequest = -7003,
  InvalidWebResponse = -7004,
  StripeJsError = -7005,
  StripePurchaseFailed = -7006,
  GooglePlayVersionTooOld = -8000
};

}  // namespace Qorvel::Payments

// It stands outside the namespace because `Payments` doesn't enclose the `Core` template. The
// array takes its length from the list, so a reason left out still compiles.
template <>
inline constexpr auto Qorvel::Core::EnumValues<Qorvel::Payments::PurchaseError> =
    std::array{Qorvel::Payments::PurchaseError::NotInitialized,
               Qorvel::Payments::PurchaseError::RiskScreenFailed,
               Qorvel::Payments::PurchaseError::PrePurchaseAuthFailed,
               Qorvel::Payments::PurchaseError::PurchaseAlreadyInProgress,
               Qorvel::Payments::PurchaseError::ReceiptValidationError,
               Qorvel::Payments::PurchaseError::PurchaseError,
               Qorvel::Payments::PurchaseError::FinishRetryExceeded,
               Qorvel::Payments::PurchaseError::StripeAuthenticationError,
               Qorvel::Payments::PurchaseError::StripeKeyNotFound,
               Qorvel::Payments::PurchaseError::InvalidWebRequest,
               Qorvel::Payments::PurchaseError::InvalidWebResponse,
               Qorvel::Payments::PurchaseError::StripeJsError,
               Qorvel::Payments::PurchaseError::StripePurchaseFailed,
               Qorvel::Payments::PurchaseError::GooglePlayVersionTooOld};
