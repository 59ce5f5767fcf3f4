#pragma once

namespace Engine {

/// From now on, the console writes only errors to stderr. Its listeners hear everything as before.
void KeepConsoleQuiet();

}  // namespace Engine
