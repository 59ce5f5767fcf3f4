#include "core/device/device_info.h"

#include <utility>

#include "core/device/device_info_engine_android.h"
#include "engine/device/local_device.h"
#include "engine/storage/key_value_store.h"

namespace Qorvel::Core::Platform::DeviceInfo {

namespace {

std::shared_ptr<DeviceInfoBase> instance;

std::shared_ptr<DeviceInfoBase> AskDevice() {
  Engine::KeyValueStore forgotten;  // a program without a store is a new device at each start
  auto* const kept = Engine::current<Engine::KeyValueStore>.load();
  return std::make_shared<DeviceInfoEngineAndroid>(
      std::make_shared<Engine::LocalDevice>(),
      std::make_shared<Util::Preferences>(kept ? *kept : forgotten), "Glintara");
}

}  // namespace

std::shared_ptr<DeviceInfoBase> Instance() {
  if (!instance) instance = AskDevice();
  return instance;
}

void InitializeWithCustomImplementation(std::shared_ptr<DeviceInfoBase> info) {
  instance = std::move(info);
}

void Reset() {
  instance.reset();
}

}  // namespace Qorvel::Core::Platform::DeviceInfo
