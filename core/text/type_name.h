#pragma once

#include <string>
#include <typeindex>

namespace Qorvel::Core {

/// "Qorvel::Core::QdkSettings".
std::string FullName(std::type_index type);
/// "QdkSettings".
std::string ShortName(std::type_index type);

}  // namespace Qorvel::Core
