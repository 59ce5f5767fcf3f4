#pragma once

#include <string>

namespace Engine {

/// The user's language and country, "de-AT"; "en-US" when the system has none.
std::string SystemLocale();

/// "Europe/Vienna", or at least "CET".
std::string SystemTimeZone();

}  // namespace Engine
