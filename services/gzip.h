#pragma once

#include <string>
#include <string_view>

namespace Qorvel::Qdk::Services::Common {

std::string Gzip(std::string_view bytes);

}  // namespace Qorvel::Qdk::Services::Common
