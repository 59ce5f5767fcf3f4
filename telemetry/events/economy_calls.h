#pragma once

#include <array>

#include "telemetry/events/track_call.h"

/// Calls about goods and money.
namespace Qorvel::Qdk::Services::Track {

using CallAmount = std::optional<double>;

struct EconomyCall {
  static constexpr auto TrackType = "economy";
  double Amount1 = 0;
  std::string Currency1;
  Taxonomy Classes{};
  CallText Currency2{};
  CallText Currency3{};
  CallText Currency4{};
  CallText CurrencyFlow{};
  CallAmount Amount2{};
  CallAmount Amount3{};
  CallAmount Amount4{};
  CallAmount TotalAmount{};
  CallTime Time{};

  bool IsComplete() const { return !Currency1.empty(); }
  static void Members(auto& r, auto&& member) {
    member("amount1", r.Amount1);
    member("currency1", r.Currency1);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("totalAmount", r.TotalAmount);
    member("currency2", UnlessEmpty(r.Currency2));
    member("currency3", UnlessEmpty(r.Currency3));
    member("currency4", UnlessEmpty(r.Currency4));
    member("currencyFlow", UnlessEmpty(r.CurrencyFlow));
    member("amount2", r.Amount2);
    member("amount3", r.Amount3);
    member("amount4", r.Amount4);
    Track::Members(r.Classes, member);
  }
};

struct PaymentCall {
  static constexpr auto TrackType = "payment";
  enum class EProvider {
    Android,
    Att,
    FbCredits,
    GameCard,
    GlobalCollect,
    Itunes,
    Offerpal,
    Paymentech,
    PaypalEco,
    Sprint,
    Tmobile
  };
  friend constexpr auto EnumTexts(EProvider) {
    return std::array{"android",        "att",    "fb_credits", "game_card",
                      "global_collect", "itunes", "offerpal",   "paymentech",
                      "paypal_eco",     "sprint", "tmobile"};
  }
  int Amount1 = 0;
  std::string Currency1;
  EProvider Provider{};
  CallText TransId{};
  CallText Status{};
  CallText Kingdom{};
  CallText Phylum{};
  std::optional<int> Amount2{};
  CallTime Time{};

  bool IsComplete() const { return !Currency1.empty(); }
  static void Members(auto& r, auto&& member) {
    member("amount1", r.Amount1);
    member("currency1", r.Currency1);
    member("provider", r.Provider);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("transId", UnlessEmpty(r.TransId));
    member("status", UnlessEmpty(r.Status));
    member("kingdom", UnlessEmpty(r.Kingdom));
    member("phylum", UnlessEmpty(r.Phylum));
    member("amount2", r.Amount2);
  }
};

struct GoodsCall {
  enum class EGoodsType { Consumable, Durable };
  friend constexpr auto EnumTexts(EGoodsType) { return std::array{"consumable", "durable"}; }
  enum class EGoodsSubtype { Perpetual, Null };
  friend constexpr auto EnumTexts(EGoodsSubtype) { return std::array{"perpetual", "null"}; }
  std::string GoodsName;
  EGoodsType GoodsType{};
  EGoodsSubtype GoodsSubtype{};
  Taxonomy Classes{};
  CallAmount Amount1{};
  CallAmount TotalAmount{};
  CallText Currency1{};
  CallText Currency2{};
  CallText Currency3{};
  CallText Currency4{};
  CallText CurrencyFlow{};
  CallAmount Value1{};
  CallAmount Value2{};
  CallAmount Value3{};
  CallAmount Value4{};
  CallAmount PaidAmount{};
  CallAmount PaidBalance{};
  CallAmount FreeAmount{};
  CallAmount FreeBalance{};
  CallAmount SampleRate{};
  CallTime Time{};

  bool IsComplete() const { return !GoodsName.empty(); }
  static void Members(auto& r, auto&& member) {
    member("goodsName", r.GoodsName);
    member("goodsType", r.GoodsType);
    member("goodsSubType", r.GoodsSubtype);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("amount1", r.Amount1);
    member("totalAmount", r.TotalAmount);
    member("currency1", UnlessEmpty(r.Currency1));
    member("currency2", UnlessEmpty(r.Currency2));
    member("currency3", UnlessEmpty(r.Currency3));
    member("currency4", UnlessEmpty(r.Currency4));
    member("currencyFlow", UnlessEmpty(r.CurrencyFlow));
    member("sampleRate", r.SampleRate);
    member("value1", r.Value1);
    member("value2", r.Value2);
    member("value3", r.Value3);
    member("value4", r.Value4);
    member("paidAmount", r.PaidAmount);
    member("paidBalance", r.PaidBalance);
    member("freeAmount", r.FreeAmount);
    member("freeBalance", r.FreeBalance);
    Track::Members(r.Classes, member);
  }
};

struct GoodsPurchaseCall : GoodsCall {
  static constexpr auto TrackType = "goodsPurchase";
  CallText ItemCode{};
  CallText ImageUrl{};

  static void Members(auto& r, auto&& member) {
    GoodsCall::Members(r, member);
    member("itemCode", UnlessEmpty(r.ItemCode));
    member("image_url", UnlessEmpty(r.ImageUrl));
  }
};

struct GoodsUseCall : GoodsCall {
  static constexpr auto TrackType = "goodsUse";
  CallText UseType{};

  static void Members(auto& r, auto&& member) {
    GoodsCall::Members(r, member);
    member("useType", UnlessEmpty(r.UseType));
  }
};

}  // namespace Qorvel::Qdk::Services::Track
