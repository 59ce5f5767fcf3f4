#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace Qorvel::Qdk::Services::Common {

std::string Gzip(std::string_view bytes);
/// None for what isn't whole, or would have more bytes than `limit`.
std::optional<std::string> Gunzip(std::string_view bytes, std::size_t limit);

}  // namespace Qorvel::Qdk::Services::Common
