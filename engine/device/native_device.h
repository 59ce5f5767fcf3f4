#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/runtime/task.h"

namespace Engine {

/// A fact of the device, or nothing where it can't tell.
using DeviceFact = std::variant<std::monostate, bool, double, std::string>;

/// Something that players hold or touch.
struct InputDevice {
  enum class Kind { Other, Touch, Mouse, Keyboard, GameController };

  Kind kind = Kind::Other;
  std::string name;
  /// The system's interface for it: "evdev".
  std::string interface;
};

/// The device as its own system knows it. For the main thread.
class NativeDevice {
 public:
  struct AdvertisingId {
    std::string id;
    bool is_tracking_limited = true;
  };

  virtual ~NativeDevice() = default;

  virtual DeviceFact Get(std::string_view name) const = 0;
  virtual std::vector<InputDevice> InputDevices() const { return {}; }

  // Both ids come from other services of the device, which take their time.
  virtual Task<std::optional<AdvertisingId>> RequestAdvertisingId() = 0;
  virtual Task<std::optional<std::string>> RequestAppSetId() = 0;
};

}  // namespace Engine
