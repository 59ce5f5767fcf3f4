#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/json/json_value.h"

namespace Qorvel::Payments {

/// Who could be paid on a page of the web.
struct Vendor {
  std::string Name;
  bool Preferred = false;
  Core::JsonUtil::JsonObject Metadata;
  Core::JsonUtil::JsonObject Attributes;
  Core::JsonUtil::JsonObject ProductPricing;

  static void Members(auto& r, auto&& member) {
    member("name", r.Name);
    member("preferred", r.Preferred);
    member("metadata", r.Metadata);
    member("attributes", r.Attributes);
    member("product_pricing", r.ProductPricing);
  }
};

/// A card that the player has paid with, without the secret parts of its number. Never in a log.
struct WebStoreCardInfo {
  std::string Id;
  std::string Brand;
  std::string CardNumber;

  static void Members(auto& r, auto&& member) {
    member("id", r.Id);
    member("brand", r.Brand);
    if (member.Reads()) member("cardNumber", r.CardNumber);  // as the pages themselves write it
    member("card_number", r.CardNumber);
  }
};

/// What the form for cards is filled in with.
struct StripeDisplayParameters {
  std::vector<WebStoreCardInfo> SavedCards;
  std::string IconUrl;
  std::string Email;

  static void Members(auto& r, auto&& member) {
    member("saved_cards", r.SavedCards);
    member("receipt_email", r.Email);
  }
};

/// What the payments service says to a purchase before it begins, for stores that can use it.
struct PurchaseTerms {
  struct MicrosoftTerms {
    /// Never in a log.
    std::string CollectionsToken;
    static void Members(auto& r, auto&& member) {
      member("collection_access_token", r.CollectionsToken);
    }
  };

  /// Tells players apart without naming them. Empty when the game doesn't want that.
  std::string UserHash;
  /// Where the product is sold.
  std::string ProductUrl;
  MicrosoftTerms Microsoft;
  /// Who could be paid in place of the phone's store.
  std::vector<Vendor> Vendors;
  StripeDisplayParameters CardForm;

  static void Members(auto& r, auto&& member) {
    member("vendors", r.Vendors);
    member("product_url", r.ProductUrl);
    member("microsoft", r.Microsoft);
    member("player_data", r.CardForm);
  }
};

}  // namespace Qorvel::Payments
