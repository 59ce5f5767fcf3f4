/*
 * Derives a purchase's id from its token, and joins its receipt and proof in one JSON object.
 */
#include "purchases/stores/sale.h"

#include "core/values/crypto_util.h"

namespace Qorvel::Payments {

std::string StorePurchase::Id() const {
  namespace CryptoUtil = Core::Util::CryptoUtil;
  return CryptoUtil::ToHexadecimal(CryptoUtil::ComputeSHA1Hash(Token));
}

Core::JsonUtil::JsonObject StorePurchase::ToPair() const {
  Core::JsonUtil::JsonObject pair{{"receipt_data", Receipt}};
  // The proof lies beside the receipt, not nested under a key.
  for (const auto& [key, proof] : Proof) pair[key] = proof;
  return pair;
}

}  // namespace Qorvel::Payments
