/*
 * Turns times into JSON text and back, and gives each new request an id of its own and the time at
 * which it began.
 */
#include "purchases/purchase_request.h"

#include <cstdio>

#include "core/dispatchers/time_util.h"
#include "core/values/guid.h"

namespace Qorvel::Payments {

using Core::JsonUtil::JsonValue;

bool IsoTimeForm::Read(const JsonValue& json, Engine::UtcTime& time) const {
  const auto* text = json.As<std::string>();
  int year = 0;
  unsigned month = 0;
  unsigned day = 0;
  int hour = 0;
  int minute = 0;
  int second = 0;
  // Reading stops after the seconds, so "2026-01-01T00:00:00.0000000Z" gives midnight, and
  // fractions and the zone are passed over. On failure `time` keeps its value.
  if (!text || std::sscanf(text->c_str(), "%d-%u-%uT%d:%d:%d", &year, &month, &day, &hour, &minute,
                           &second) != 6) {
    return false;
  }
  const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month),
                                         std::chrono::day(day)};
  // The numbers may fit the form and still name no day, such as February 30.
  if (!date.ok()) return false;
  time = std::chrono::sys_days(date) + std::chrono::hours(hour) + std::chrono::minutes(minute) +
         std::chrono::seconds(second);
  return true;
}

JsonValue IsoTimeForm::Write(Engine::UtcTime time) const {
  return Engine::TimeText(time, "%Y-%m-%dT%H:%M:%SZ");
}

PurchaseRequest::PurchaseRequest(const PurchasableItem& item, Core::JsonUtil::JsonObject metadata)
    : RequestId(Core::Util::NewGuid()),
      ProductId(item.ProductId),
      StartTime(Core::Util::TimeUtil::CurrentDateTime()),
      Metadata(std::move(metadata)),
      Item(item) {}

}  // namespace Qorvel::Payments
