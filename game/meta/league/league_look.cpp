/*
 * Maps a league to its name, pictures and colour in a static table, so the returned reference
 * stays valid for callers.
 */
#include "game/meta/league/league_look.h"

#include <algorithm>
#include <array>

namespace Glintara::Views::League {

using Data::ELeague;
using Engine::Color;

const LeagueLook& LookOf(ELeague league) {
  static constexpr std::array<LeagueLook, 3> Looks{{
      {"League/junior", "league_1", "title_plaque_junior", Color::FromHex(0x2FE0CC)},
      {"League/senior", "league_2", "title_plaque", Color::FromHex(0x9A7BFF)},
      {"League/genius", "league_3", "title_plaque_genius", Color::FromHex(0xFF7A92)},
  }};
  // Unknown values take the nearest look: 0 gives the first entry, 7 the last.
  const ELeague known = std::clamp(league, ELeague::Junior, ELeague::Genius);
  return Looks.at(static_cast<std::size_t>(known) - 1);
}

}  // namespace Glintara::Views::League
