/*
 * Describes how long a subscription runs and how it begins, as records that are read from JSON and
 * written to it. In each record, Members pairs the keys with the fields once for both directions,
 * and the enums in them go through AsNameOrNumber. The units are optional, so that IsValid can
 * tell a missing one from a real one.
 */
#pragma once

#include <optional>
#include <string>

#include "core/json/record.h"
#include "core/text/text.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Payments {

enum class UnitOfTime { Day, Week, Month, Year };
enum class IntroductoryType { Free_Trial };

/// An enum value is written by its name. Its number can be read, too, and its name in any case.
inline constexpr struct {
  template <class T>
    requires std::is_enum_v<T>
  bool Read(const Core::JsonUtil::JsonValue& json, T& value) const {
    // The number is compared as text: "1", "week" and "WEEK" all give UnitOfTime::Week. Without a
    // match, the value stays untouched and the result is false.
    const std::string text = Engine::InLowerCase(json.To<std::string>().value_or(""));
    for (const T member : Core::EnumValues<T>) {
      const auto name = Core::EnumName(member);
      // An empty name would match the empty text that stands for an unreadable value.
      if (name.empty()) continue;
      if (text != Engine::InLowerCase(name) && text != Core::ToText(static_cast<int>(member)))
        continue;
      value = member;
      return true;
    }
    return false;
  }
  template <class T>
    requires std::is_enum_v<T>
  Core::JsonUtil::JsonValue Write(T value) const {
    return value;
  }
} AsNameOrNumber;

/// How a subscription begins.
struct IntroductoryPricing {
  // The type is qualified because the field has the same name.
  std::optional<Payments::UnitOfTime> UnitOfTime;
  int Duration = 0;
  std::optional<IntroductoryType> Type;
  Core::Util::Decimal Price;

  // The duration isn't checked, so its default of 0 passes.
  bool IsValid() const { return UnitOfTime && Type; }
  bool operator==(const IntroductoryPricing&) const = default;

  static void Members(auto& r, auto&& member) {
    member("unit_of_time", r.UnitOfTime, AsNameOrNumber);
    member("duration", r.Duration);
    member("type", r.Type, AsNameOrNumber);
    member("price", r.Price);
  }
};

/// How long a subscription runs until it is paid again.
struct BillingPeriod {
  std::optional<Payments::UnitOfTime> UnitOfTime;
  int Duration = 0;
  std::optional<IntroductoryPricing> IntroPricing;

  bool IsValid() const { return UnitOfTime && (!IntroPricing || IntroPricing->IsValid()); }
  bool operator==(const BillingPeriod&) const = default;

  static void Members(auto& r, auto&& member) {
    member("unit_of_time", r.UnitOfTime, AsNameOrNumber);
    member("duration", r.Duration);
    member("introductory_pricing", r.IntroPricing);
  }
};

}  // namespace Qorvel::Payments
