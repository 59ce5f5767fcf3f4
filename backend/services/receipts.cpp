/*
 * Turns what a client sends as proof of a purchase into product ids and tokens, and passes on no
 * text whose signature fails under `key`. ReadReceipt picks the reader by how the store's name
 * begins, while ReadReceipts goes through a whole batch for a restore. The functions work on their
 * arguments alone, so they need no lock during the slow signature checks.
 */
#include "backend/services/receipts.h"

#include <algorithm>

#include "backend/services/web_call.h"
#include "core/values/signatures.h"
#include "engine/runtime/plain_text.h"

namespace Glintara::Servers {

using Qorvel::Core::Util::Signatures::IsSigned;

namespace {

/// More than there are products: nobody owns one twice.
constexpr std::size_t MostReceipts = 30;

/// Reads a receipt "PRODUCT:TOKEN:SIGNATURE". The signature holds for this user only.
std::optional<Receipt> ReadNamedReceipt(const PurchaseClaim& claim, const std::string& key) {
  // The signature follows the last colon: "gems:abc:SIG" is cut into "gems:abc" and "SIG".
  const auto end = claim.Transaction.rfind(':');
  if (end == std::string::npos) return {};
  const std::string signed_part = claim.Transaction.substr(0, end);
  // The user is part of the signed text but not of the receipt: for user "u1", the text checked is
  // "u1:gems:abc".
  if (!IsSigned(claim.ReceiptUser + ':' + signed_part, claim.Transaction.substr(end + 1), key)) {
    return {};
  }
  std::string_view parts = signed_part;
  const auto product = Engine::TakeUntil(parts, ":");
  return Receipt{std::string(product), std::string(parts)};
}

struct SharedReceipt {
  std::vector<Receipt> Purchases;

  static void Members(auto& r, auto&& member) { member("in_app", r.Purchases); }
};

std::optional<Receipt> ReadSignedReceipt(const std::string& receipt, const std::string& signature,
                                         const std::string& key) {
  if (!IsSigned(receipt, signature, key)) return {};
  return ReadJson<Receipt>(receipt);
}

std::vector<Receipt> ReadSharedReceipt(const std::string& receipt, const std::string& key) {
  const auto end = receipt.rfind(':');
  if (end == std::string::npos) return {};
  const std::string purchases = receipt.substr(0, end);
  if (!IsSigned(purchases, receipt.substr(end + 1), key)) return {};
  return ReadJson<SharedReceipt>(purchases).value_or(SharedReceipt()).Purchases;
}

/// Finds the purchase in the player's only receipt.
std::optional<Receipt> FindInSharedReceipt(const PurchaseClaim& claim, const std::string& key) {
  const auto purchases = ReadSharedReceipt(claim.Receipt, key);
  // For this kind of store, the claim's transaction has to be the purchase token itself.
  const auto found = std::ranges::find(purchases, claim.Transaction, &Receipt::PurchaseToken);
  if (found == purchases.end()) return {};
  return *found;
}

}  // namespace

std::optional<Receipt> ReadReceipt(const PurchaseClaim& claim, const std::string& key) {
  if (claim.Store.starts_with("AMAZON")) return ReadNamedReceipt(claim, key);
  if (claim.Store.starts_with("APPLE")) return FindInSharedReceipt(claim, key);
  return ReadSignedReceipt(claim.Receipt, claim.Signature, key);
}

std::optional<std::vector<Receipt>> ReadReceipts(const OldReceipts& receipts,
                                                 const std::string& key) {
  if (receipts.Single.size() > MostReceipts) return {};
  std::vector<Receipt> read = ReadSharedReceipt(receipts.Shared, key);
  for (const auto& [receipt, signature] : receipts.Single) {
    // A failed receipt leaves an empty entry instead of ending the batch, so callers must skip
    // such entries.
    read.push_back(ReadSignedReceipt(receipt, signature, key).value_or(Receipt()));
  }
  return read;
}

}  // namespace Glintara::Servers
