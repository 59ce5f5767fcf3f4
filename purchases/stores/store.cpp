/*
 * Holds the answers of stores that lack an optional ability.
 */
#include "purchases/stores/store.h"

namespace Qorvel::Payments {

Store::Answer<std::vector<StorePurchase>> Store::FetchReceipts() {
  // Having no receipts is a success with an empty list, whereas `FetchCountry` fails.
  return Engine::Task<Core::Util::Result<std::vector<StorePurchase>, std::string>>::Done(
      std::vector<StorePurchase>());
}

Store::Answer<StoreCountry> Store::FetchCountry() {
  co_return Core::Util::Fail(
      "Qorvel Store is currently only supported by Google Play, Amazon, and Apple.");
}

Engine::Handle Store::OnStep(std::function<void(const Taxonomy& step)>) {
  // The listener is dropped and will never be called.
  return {};
}

}  // namespace Qorvel::Payments
