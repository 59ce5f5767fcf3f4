#pragma once

#include <cstdint>

#include "core/files/preferences.h"
#include "core/text/text.h"
#include "engine/runtime/current.h"

namespace Glintara::Data {

/// What this device remembers of one player. Whoever plays next finds nothing of it.
class PlayerPreferences : public Qorvel::Core::Util::Preferences {
 public:
  static PlayerPreferences& Current() { return *Engine::current<PlayerPreferences>; }

  explicit PlayerPreferences(std::int64_t user_id)
      : Preferences(Qorvel::Core::Format("_{0}", user_id)) {}

 private:
  Engine::MakeCurrent<PlayerPreferences> _current{*this};
};

}  // namespace Glintara::Data
