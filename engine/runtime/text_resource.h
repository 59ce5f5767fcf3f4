#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

/// A text that came with the program: "BuildConfig" is `assets/resources/BuildConfig.json`,
/// whatever its extension.
std::optional<std::string> TextResource(std::string_view name);

}  // namespace Engine
