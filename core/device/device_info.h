#pragma once

#include <memory>

#include "core/device/device_info_base.h"

/// The device information for code that isn't given any by its constructor.
namespace Qorvel::Core::Platform::DeviceInfo {

/// Until another one is installed, it asks this device.
std::shared_ptr<DeviceInfoBase> Instance();
void InitializeWithCustomImplementation(std::shared_ptr<DeviceInfoBase> info);
void Reset();

}  // namespace Qorvel::Core::Platform::DeviceInfo
