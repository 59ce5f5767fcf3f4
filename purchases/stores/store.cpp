#include "purchases/stores/store.h"

namespace Qorvel::Payments {

Store::Answer<std::vector<StorePurchase>> Store::FetchReceipts() {
  return Engine::Task<Core::Util::Result<std::vector<StorePurchase>, std::string>>::Done(
      std::vector<StorePurchase>());
}

Store::Answer<std::string> Store::FetchCountry() {
  return Engine::Task<Core::Util::Result<std::string, std::string>>::Done(std::string());
}

Engine::Handle Store::OnConnectionChange(std::function<void(const char* state)>) {
  return {};
}

}  // namespace Qorvel::Payments
