/*
 * Registers the device information, built from the native device, the preferences and the app
 * version in the container's settings, and hands it to the static DeviceInfo as well.
 */
#include "core/packages/qdk_dependency_core_platform.h"

#include <memory>

#include "core/device/device_info.h"
#include "core/device/device_info_engine_android.h"
#include "core/files/preferences.h"
#include "engine/device/local_device.h"

namespace Qorvel::Core::Platform {

void QdkDependencyCorePlatform::Init(Qdk::Builder& builder) {
  builder.SetFactory<Engine::NativeDevice>(
      [](Qdk::Initializer&) { return std::make_shared<Engine::LocalDevice>(); });
  builder.SetFactory<DeviceInfoBase>([](Qdk::Initializer& services) {
    return std::make_shared<DeviceInfoEngineAndroid>(
        services.Get<Engine::NativeDevice>(), services.Get<Util::Preferences>(),
        "Glintara/" + services.Get<QdkSettings>()->AppVersion);
  });
  // Returns the pointer it was given, so the container and DeviceInfo::Instance() share one
  // object. As a decorator it also covers a DeviceInfoBase from another factory.
  builder.AddDecorator<DeviceInfoBase>([](Qdk::Initializer&, std::shared_ptr<DeviceInfoBase> info) {
    DeviceInfo::InitializeWithCustomImplementation(info);
    return info;
  });
}

}  // namespace Qorvel::Core::Platform
