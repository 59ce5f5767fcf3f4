#pragma once

#include <memory>
#include <string>

#include "core/web/web_client_base.h"
#include "engine/runtime/current.h"
#include "engine/runtime/task.h"

namespace Qtr::Legal {

struct LegalSettings {
  /// The address of the service that gives players their PIN. Ends with a slash.
  std::string PinAddress;
  /// The privacy portal. No slash at the end.
  std::string Portal;
  std::string AppId;
};

/// Leads players to the portal where they can have their data, and their account deleted.
class LegalSystem {
 public:
  static LegalSystem& Current() { return *Engine::current<LegalSystem>; }

  LegalSystem(LegalSettings settings, std::shared_ptr<Qorvel::Core::Net::WebClientBase> web_client)
      : _settings(std::move(settings)), _web_client(std::move(web_client)) {}

  /// Sets the player who has signed in.
  void Init(std::string player_id, std::string token);

  /// The player's own page, for whoever knows the address: it must be neither shown nor logged.
  /// Empty when there is none now; the log says why.
  Engine::Task<std::string> GetAccountDeleteUrl();

 private:
  Qorvel::Core::Net::SharedRequest CreatePinRequest() const;

  const LegalSettings _settings;
  const std::shared_ptr<Qorvel::Core::Net::WebClientBase> _web_client;
  std::string _player_id;
  std::string _token;
  /// Lets this player into the portal. Empty until it is asked for.
  std::string _pin;
  Engine::MakeCurrent<LegalSystem> _current{*this};
};

}  // namespace Qtr::Legal
