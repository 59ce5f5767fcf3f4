/*
 * Turns a command, already split into words, into the settings of a `Trouble`, and hands out the
 * errors stored in it.
 */
#include "backend/duels/trouble.h"

#include <cstdlib>

namespace Glintara::Servers {

std::optional<int> Trouble::TakeError(int command) {
  // Removes the entry, so a stored error is given out once.
  const auto error = Errors.extract(command);
  if (!error) return {};
  return error.mapped();
}

bool Trouble::Steer(const std::vector<std::string>& words) {
  const std::string& what = words[0];
  // A word that isn't a number counts as 0.
  const auto number = [&](std::size_t place) { return std::atoi(words[place].c_str()); };
  if (what == "cut" && words.size() == 4 && words[2] == "after") {
    CutAfter = number(3);
  } else if (what == "cut" && words.size() == 4 && words[2] == "within") {
    CutWithin = number(3);
  } else if (what == "repeat" && words.size() == 3) {
    Repeat = number(2);
  } else if (what == "lose" && words.size() == 3) {
    Lose = number(2);
  } else if (what == "answer" && words.size() == 4) {
    // With 12 and 3 as the last words, command 12 gets error 3, which replaces an earlier one for
    // it.
    Errors[number(2)] = number(3);
  } else if (what == "delay" && words.size() == 3) {
    Delay = std::chrono::milliseconds(number(2));
  } else if (what == "mute") {
    IsMute = true;
  } else if (what == "deaf") {
    IsDeaf = true;
  } else if (what == "heal") {
    *this = {};
  } else {
    return false;
  }
  return true;
}

}  // namespace Glintara::Servers
