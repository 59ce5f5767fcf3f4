#include "core/device/device_info_base.h"

#include "core/values/guid.h"
#include "engine/storage/folders.h"

namespace Qorvel::Core::Platform {

std::string DeviceInfoBase::PersistentDataPath() const {
  return Engine::DataFolder().string();
}

std::string DeviceInfoBase::DeviceUniqueIdentifier() const {
  return Util::NewGuid();
}

}  // namespace Qorvel::Core::Platform
