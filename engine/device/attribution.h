#pragma once

#include <map>
#include <optional>
#include <string>

namespace Engine {

/// Finds out from which advertisement a player has come, as the attribution partner's own library
/// does on a phone. For the main thread.
class Attribution {
 public:
  using Values = std::map<std::string, std::string>;

  virtual ~Attribution() = default;

  // The user id and the details go with everything that is reported from then on.
  virtual void SetUserId(std::optional<std::string> id) = 0;
  virtual void SetDetails(Values details) = 0;

  /// `key` tells the partner whose game this is.
  virtual void Start(std::string key) = 0;
  /// The player has done something that tells whether the advertisement was worth it.
  virtual void Report(std::string event, Values values) = 0;

  /// The partner's own id of this device.
  virtual std::string DeviceId() const = 0;
};

}  // namespace Engine
