#pragma once

#include <memory>

#include "core/container/qdk_builder.h"
#include "purchases/stores/store.h"

namespace Qorvel::Payments {

/// The store that the settings name. Those that have no class of their own are simulated.
std::shared_ptr<Store> MakeStore(Core::Qdk::Initializer& services);

}  // namespace Qorvel::Payments
