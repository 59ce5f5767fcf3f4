#pragma once

#include <string>
#include <vector>

#include "backend/services/web_call.h"
#include "core/json/json_value.h"

/// What games tell about themselves and their players.
namespace Glintara::Servers::Telemetry {

using Event = Qorvel::Core::JsonUtil::JsonObject;

/// Answers a request with events, and names those that lack something.
Engine::HttpResponse Take(const WebCall& call);

/// All events in the bodies of such requests. One that has come twice is there once.
std::vector<Event> EventsIn(const std::vector<std::string>& requests);

}  // namespace Glintara::Servers::Telemetry
