#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

/// A text that came with the program: "BuildConfig" is `assets/resources/BuildConfig.json`,
/// whatever its extension. The name may begin with folders: "IAP/GOOGLE_PLAY".
std::optional<std::string> TextResource(std::string_view name);

}  // namespace Engine
