#include "backend/services/receipts.h"

#include "backend/services/web_call.h"
#include "core/values/signatures.h"
#include "engine/runtime/plain_text.h"

namespace Glintara::Servers {

using Qorvel::Core::Util::Signatures::IsSigned;

namespace {

/// Reads a receipt "PRODUCT:TOKEN:SIGNATURE". The signature holds for this user only.
std::optional<Receipt> ReadNamedReceipt(const PurchaseClaim& claim, const std::string& key) {
  const auto end = claim.Transaction.rfind(':');
  if (end == std::string::npos) return {};
  const std::string signed_part = claim.Transaction.substr(0, end);
  if (!IsSigned(claim.ReceiptUser + ':' + signed_part, claim.Transaction.substr(end + 1), key)) {
    return {};
  }
  std::string_view parts = signed_part;
  const auto product = Engine::TakeUntil(parts, ":");
  return Receipt{std::string(product), std::string(parts)};
}

}  // namespace

std::optional<Receipt> ReadReceipt(const PurchaseClaim& claim, const std::string& key) {
  if (claim.Store.starts_with("AMAZON")) return ReadNamedReceipt(claim, key);
  // Nobody pays in the simulated store, so there is nothing to prove.
  if (claim.Store.starts_with("SIMULATOR")) return Receipt{claim.ProductId, claim.Transaction};
  return ReadSignedReceipt(claim.Receipt, claim.Signature, key);
}

std::optional<Receipt> ReadSignedReceipt(const std::string& receipt, const std::string& signature,
                                         const std::string& key) {
  if (!IsSigned(receipt, signature, key)) return {};
  return ReadJson<Receipt>(receipt);
}

}  // namespace Glintara::Servers
