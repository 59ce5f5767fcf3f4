/*
 * Builds what the shop shows from a product of the catalogue and, if there is one, the store's
 * description of it. It also writes dollar prices as text and decides whether two items are the
 * same offer.
 */
#include "purchases/catalog/purchasable_item.h"

#include <tuple>

namespace Qorvel::Payments {

using Core::Util::Decimal;

// Groups the digits before the point in threes, from right to left. 1299.5 becomes "1299.50" with
// the point at 4, then a comma goes in at 1: "1,299.50". For 1234567 commas go in at 4 and at 1.
std::string PriceText(Decimal amount) {
  std::string text = amount.ToString();
  std::size_t point = text.find('.');
  // A whole amount has no point, so one is added for the zeros to follow.
  if (point == std::string::npos) {
    point = text.size();
    text += '.';
  }
  // Keeps exactly two decimals: 4.9 is filled up to 4.90, and 4.999 is cut to 4.99, not rounded.
  text.resize(point + 3, '0');
  while (point > 3) text.insert(point -= 3, 1, ',');
  return text;
}

PurchasableItem::PurchasableItem(const CatalogProduct& product, const StoreProduct* in_store)
    : ProductCode(product.ProductCode),
      ProductId(product.ProductId),
      Type(product.Type),
      GameSkuId(product.GameSkuId),
      Name(product.Name),
      DisplayPrice('$' + PriceText(product.UsdAmount)),
      PriceAmount(product.UsdAmount),
      Currency("USD"),
      Category(product.Category),
      Priority(product.Priority),
      Subscription(product.Subscription),
      Adjustments(product.Adjustments),
      Metadata(product.Metadata),
      Tags(product.Tags),
      BillingPeriod(product.BillingPeriod),
      CatalogInfo(product) {
  // Until here everything is the catalogue's, with the price in dollars. The store replaces text,
  // price and currency together, so that they always belong to each other.
  if (!in_store) return;
  StoreInfo = *in_store;
  ProductId = in_store->ProductId;
  Name = in_store->Name;
  Description = in_store->Description;
  DisplayPrice = in_store->DisplayPrice;
  PriceAmount = in_store->PriceAmount;
  Currency = in_store->Currency;
}

bool PurchasableItem::operator==(const PurchasableItem& other) const {
  // Ties references, so nothing is copied. The description, the category, `CatalogInfo` and
  // `StoreInfo` aren't compared; a new member counts only once it is added here.
  const auto offer = [](const PurchasableItem& item) {
    return std::tie(item.ProductCode, item.GameSkuId, item.Name, item.DisplayPrice,
                    item.PriceAmount, item.Currency, item.ProductId, item.Type, item.Priority,
                    item.Subscription, item.Tags, item.Metadata, item.Adjustments,
                    item.BillingPeriod);
  };
  return offer(*this) == offer(other);
}

}  // namespace Qorvel::Payments
