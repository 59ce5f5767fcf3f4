#pragma once

#include "core/json/json_value.h"
#include "core/web/web_request_base.h"

/// Requests and answers as objects, for whoever logs them. Secrets read "[Redacted]".
namespace Qorvel::Qdk::Services::Common::SanitizedLoggableData {

/// {"Url", "Method", "Headers", "Body"}
Core::JsonUtil::JsonObject Of(const Core::Net::WebRequestBase& request);
/// {"Status", "Headers", "Body"}
Core::JsonUtil::JsonObject Of(const Core::Net::BasicWebResponse& response);

}  // namespace Qorvel::Qdk::Services::Common::SanitizedLoggableData
