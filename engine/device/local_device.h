#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/device/native_device.h"

namespace Engine {

/// This machine in the place of a phone: it tells its memory, processor, screen, language and time
/// zone, and has no advertising services.
class LocalDevice final : public NativeDevice {
 public:
  LocalDevice();

  DeviceFact Get(std::string_view name) const override;
  Task<std::optional<AdvertisingId>> RequestAdvertisingId() override;
  Task<std::optional<std::string>> RequestAppSetId() override;

 private:
  std::map<std::string, std::function<DeviceFact()>, std::less<>> _facts;
};

}  // namespace Engine
