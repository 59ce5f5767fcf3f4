#pragma once

#include <string>

#include "core/web/web_request_base.h"

namespace Qorvel::Qdk::Services::Common {

/// The request as a command line, to be tried by hand. Its secrets are masked. Without the runtime
/// it is what follows "curl".
std::string CurlCall(const Core::Net::WebRequestBase& request, bool include_curl_runtime = true);

}  // namespace Qorvel::Qdk::Services::Common
