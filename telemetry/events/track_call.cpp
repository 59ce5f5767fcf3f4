/*
 * Looks a call's type up in a fixed list, by exact and case-sensitive comparison; `ToTrackEvent`
 * stores the answer in `IsHighPriority`, and an unlisted type is ordinary.
 */
#include "telemetry/events/track_call.h"

#include <algorithm>
#include <array>

namespace Qorvel::Qdk::Services::Track {

bool IsHighPriorityCall(std::string_view type) {
  constexpr std::array<std::string_view, 11> Types{
      "install", "installSendKey",          "demographic", "session",  "milestone", "uninstall",
      "payment", "socialNetworkTransition", "level",       "language", "economy"};
  return std::ranges::find(Types, type) != Types.end();
}

}  // namespace Qorvel::Qdk::Services::Track
