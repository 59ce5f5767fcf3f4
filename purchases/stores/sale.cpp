#include "purchases/stores/sale.h"

#include "core/values/crypto_util.h"

namespace Qorvel::Payments {

std::string StorePurchase::Id() const {
  namespace CryptoUtil = Core::Util::CryptoUtil;
  return CryptoUtil::ToHexadecimal(CryptoUtil::ComputeSHA1Hash(Token));
}

}  // namespace Qorvel::Payments
