/*
 * Turns request times into JSON text and back, and starts new requests with a fresh id and the
 * current time.
 */
#include "purchases/stores/purchase_request.h"

#include <chrono>

#include "core/dispatchers/time_util.h"
#include "core/values/guid.h"
#include "core/values/string_util.h"

namespace Qorvel::Payments {

using Core::JsonUtil::JsonValue;
using Core::Util::StringUtil::TryParseInvariant;

bool IsoTimeForm::Read(const JsonValue& json, Engine::UtcTime& time) const {
  const auto* text = json.As<std::string>();
  // A value that isn't text is treated like text that can't be parsed: `time` keeps what it had.
  const auto read = text ? TryParseInvariant<Engine::UtcTime>(*text) : std::nullopt;
  if (read) time = *read;
  return read.has_value();
}

JsonValue IsoTimeForm::Write(Engine::UtcTime time) const {
  return Engine::TimeText(time, "%Y-%m-%dT%H:%M:%SZ");
}

JsonValue ExactTimeForm::Write(Engine::UtcTime time) const {
  // Rounding down keeps the fraction from being negative before 1970, too.
  const auto second = std::chrono::floor<std::chrono::seconds>(time);
  const std::string fraction = std::to_string((time - second).count());
  constexpr std::size_t Digits = 6;
  // The fraction must have at most six digits, or the padding length wraps around. 250000 becomes
  // "2500000Z", and 5 becomes "0000050Z".
  return Engine::TimeText(time, "%Y-%m-%dT%H:%M:%S.") + std::string(Digits - fraction.size(), '0') +
         fraction + "0Z";
}

PurchaseRequest::PurchaseRequest(std::string product_id, Core::JsonUtil::JsonObject metadata)
    : RequestId(Core::Util::NewGuid()),
      ProductId(std::move(product_id)),
      StartTime(Core::Util::TimeUtil::CurrentDateTime()),
      Metadata(std::move(metadata)) {}

PurchaseRequest::PurchaseRequest(const PurchasableItem& item, Core::JsonUtil::JsonObject metadata)
    : PurchaseRequest(item.ProductId, std::move(metadata)) {
  // Requests made from an id alone leave this empty.
  Item = item;
}

}  // namespace Qorvel::Payments
