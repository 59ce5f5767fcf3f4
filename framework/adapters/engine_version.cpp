/*
 * Names the SDL library that is loaded at run time, whose version can differ from the headers used
 * to compile.
 */
#include "framework/adapters/engine_version.h"

#include <SDL_version.h>

#include "core/text/text.h"

namespace Qtr::Utils {

std::string EngineVersion() {
  SDL_version version;
  SDL_GetVersion(&version);
  return Qorvel::Core::Format("SDL {0}.{1}.{2}", version.major, version.minor, version.patch);
}

}  // namespace Qtr::Utils
