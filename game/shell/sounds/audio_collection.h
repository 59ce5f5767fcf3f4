#pragma once

#include <string>
#include <vector>

#include "engine/runtime/random.h"

namespace Glintara::Systems::Audio {

/// Several versions of a sound, so that it isn't always the same: one of a bank is chosen by lot.
struct AudioCollection {
  struct ClipBank {
    std::vector<std::string> Clips;
  };

  std::vector<ClipBank> AudioClipBanks;
  std::string AudioGroup;
  float Volume = 1;

  int BankCount() const { return static_cast<int>(AudioClipBanks.size()); }

  /// Empty when there is no such bank, or nothing in it.
  std::string AudioClip(int bank = 0) const {
    if (bank < 0 || bank >= BankCount()) return {};
    const auto& clips = AudioClipBanks[static_cast<std::size_t>(bank)].Clips;
    if (clips.empty()) return {};
    return clips[Engine::Random::ForLooks().Range(0, static_cast<int>(clips.size()))];
  }
};

}  // namespace Glintara::Systems::Audio
