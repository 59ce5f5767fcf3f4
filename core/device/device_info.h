#pragma once

#include <memory>

#include "core/device/device_info_base.h"

/// The device information for those who were not given any.
namespace Qorvel::Core::Platform::DeviceInfo {

/// The installed one; one that knows nothing until then.
std::shared_ptr<DeviceInfoBase> Instance();
void InitializeWithCustomImplementation(std::shared_ptr<DeviceInfoBase> info);
void Reset();

}  // namespace Qorvel::Core::Platform::DeviceInfo
