/*
 * Checks what a game says of itself at the start of a session, collecting all complaints instead
 * of stopping at the first.
 */
#include "analytics/acquisition/ua_tracker_settings.h"

#include <cstdint>

#include "core/results/multi_preconditions.h"
#include "core/values/string_util.h"

namespace Qorvel::Metrics::UserAcquisition {

Core::ErrorHandling::PreconditionsResult SessionStartSettings::Check() const {
  Core::ErrorHandling::MultiPreconditions checks;
  checks.NotNullOrEmpty(QID, "qid");
  checks.True(IsValidQID(QID), "IsValidQID(qid)");
  checks.NotNullOrEmpty(GameID, "gameId");
  checks.NotNullOrEmpty(GameBundleVersion, "gameBundleVersion");
  return checks.AsPreconditionsResult();
}

bool IsValidQID(std::string_view account) {
  const auto number = Core::Util::StringUtil::TryParseInvariant<std::int64_t>(account);
  // Text that isn't a number becomes 0 and is refused. 30000000007 gives 3 and passes, 19999999999
  // gives 1 and fails.
  const std::int64_t kind = number.value_or(0) / 10'000'000'000;
  return kind >= 2 && kind <= 9999 && kind != 5 && kind != 6;
}

}  // namespace Qorvel::Metrics::UserAcquisition
