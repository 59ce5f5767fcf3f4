#include "core/device/device_info.h"

#include <utility>

namespace Qorvel::Core::Platform::DeviceInfo {

namespace {

std::shared_ptr<DeviceInfoBase> instance;

}  // namespace

std::shared_ptr<DeviceInfoBase> Instance() {
  if (!instance) instance = std::make_shared<DeviceInfoBase>();
  return instance;
}

void InitializeWithCustomImplementation(std::shared_ptr<DeviceInfoBase> info) {
  instance = std::move(info);
}

void Reset() {
  instance.reset();
}

}  // namespace Qorvel::Core::Platform::DeviceInfo
