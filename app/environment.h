#pragma once

#include <string>

namespace Glintara {

/// Whom the game is for: its developers, its testers or its players.
enum class EnvironmentType { Dev, Test, Production };

/// As the configuration names it; `Production` when it names none.
EnvironmentType CurrentEnvironment();

/// The game's id at the maker's services. Developers and testers share one of their own.
std::string AppId(EnvironmentType environment);

}  // namespace Glintara
