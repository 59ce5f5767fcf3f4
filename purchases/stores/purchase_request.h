#pragma once

#include <optional>
#include <string>

#include "engine/runtime/clock.h"
#include "purchases/catalog/purchasable_item.h"
#include "purchases/stores/purchase_terms.h"

namespace Qorvel::Payments {

/// "2026-12-23T12:05:00Z". Other forms of a time are understood, too.
inline constexpr struct IsoTimeForm {
  bool Read(const Core::JsonUtil::JsonValue& json, Engine::UtcTime& time) const;
  Core::JsonUtil::JsonValue Write(Engine::UtcTime time) const;
} AsIsoTime;

/// "2026-12-23T12:05:00.2500000Z"
inline constexpr struct ExactTimeForm : IsoTimeForm {
  Core::JsonUtil::JsonValue Write(Engine::UtcTime time) const;
} AsExactTime;

/// What the game has asked the store for. It is kept until the purchase has ended, so that the game
/// knows what it was for, even if the store delivers it after a restart.
struct PurchaseRequest {
  std::string RequestId;
  std::string ProductId;
  /// The store that was asked. Older files don't name it, because there was only one.
  std::string Store = "google_play";
  /// The account that gets what is paid, as `PaymentsClient::UserHash` names it. Empty while that
  /// is whoever is signed in: for guests, who take it along to their next account, and in older
  /// files.
  std::string Payer;
  Engine::UtcTime StartTime;
  /// What the game wants to know again when the purchase is complete.
  Core::JsonUtil::JsonObject Metadata;
  std::optional<PurchasableItem> Item;
  /// Not kept: they are for the store alone.
  PurchaseTerms Terms;
  /// The game has shown what was bought, or keeps it for its buyer: only the store has to hear of
  /// it.
  bool IsShown = false;

  PurchaseRequest() = default;
  /// A new request, from now on.
  explicit PurchaseRequest(const PurchasableItem& item, Core::JsonUtil::JsonObject metadata = {});
  /// For callers that know only the id: the purchaser finds the item.
  explicit PurchaseRequest(std::string product_id, Core::JsonUtil::JsonObject metadata = {});

  static void Members(auto& r, auto&& member) {
    member("request_id", r.RequestId);
    member("product_id", r.ProductId);
    member("start_time", r.StartTime, AsExactTime);
    member("metadata", r.Metadata);
    if (member.Reads()) {  // their older names
      member("start_time_8601", r.StartTime, AsIsoTime);
      member("purchasable_item", r.Item);
    }
    member("item", r.Item);
    member("store", r.Store);
    member("payer", r.Payer);
    member("is_shown", r.IsShown);
  }
};

}  // namespace Qorvel::Payments
