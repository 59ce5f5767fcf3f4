#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

namespace Engine {

/// Finds out from which advertisement a player has come, as the attribution partner's own library
/// does on a phone. For the main thread.
class Attribution {
 public:
  /// What isn't known is reported without a value.
  using Values = std::map<std::string, std::optional<std::string>>;

  struct Options {
    /// Tells the partner whose game this is.
    std::string key;
    /// The game's id in the phone's store.
    std::string app_id{};
    /// Whether the log has everything that is reported.
    bool is_debug = false;
    /// The player has followed a link into the game, from an advertisement or a page.
    std::function<void(const std::string& link)> on_link{};
  };

  virtual ~Attribution() = default;

  // The user id and the details go with everything that is reported from then on.
  virtual void SetUserId(std::optional<std::string> id) = 0;
  virtual void SetDetails(Values details) = 0;
  /// Where push notifications reach this device. A game that can't be reached has been removed.
  virtual void SetPushToken(std::string token) = 0;

  virtual void Start(Options options) = 0;
  /// The player has done something that tells whether the advertisement was worth it.
  virtual void Report(std::string event, Values values) = 0;

  /// The partner's own id of this device.
  virtual std::string DeviceId() const = 0;
};

}  // namespace Engine
