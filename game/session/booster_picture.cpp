/*
 * Builds the names under which boosters are drawn, from their lowercased text.
 */
#include "game/session/booster_picture.h"

#include <algorithm>
#include <array>

#include "core/text/text.h"

namespace Glintara::Views::Game {

using Core::Match3::EBoosterType;

std::string BoosterPicture(EBoosterType booster) {
  using enum EBoosterType;
  static constexpr std::array Drawn = {Shield,    Ice,      Ivy,    Mine,      Hammer,
                                       Lightning, LineBomb, Meteor, SlingShot, Triceratops};
  // Boosters outside the list get an empty name, so a new picture is used only once its booster is
  // added there.
  const bool is_drawn = std::ranges::find(Drawn, booster) != Drawn.end();
  return is_drawn ? "booster_" + BoosterKey(booster) : "";
}

std::string BoosterKey(EBoosterType booster) {
  return Qorvel::Core::ToLower(Qorvel::Core::ToText(booster));
}

}  // namespace Glintara::Views::Game
