#pragma once

#include "core/container/qdk.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/web/game_version.h"

namespace Glintara {

/// What the game has from others: the packages of the core library, with the maker's online
/// services, and what the device brings. Addresses, ids and keys come from the configuration.
struct PackageProvider {
  explicit PackageProvider(const Qtr::Build::GameVersion& version);

  Qorvel::Core::Qdk services;
  Qtr::Systems::Authentication::QisAuthentication authentication{services};
};

}  // namespace Glintara
