/*
 * Handles ASCII text without regard to the locale; the views returned here point into the caller's
 * text and must not outlive it.
 */
#include "engine/runtime/plain_text.h"

#include <algorithm>

namespace Engine {

std::string InLowerCase(std::string_view text) {
  std::string lower(text);
  for (char& letter : lower) {
    if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
  }
  return lower;
}

std::string InUpperCase(std::string_view text) {
  std::string upper(text);
  for (char& letter : upper) {
    if (letter >= 'a' && letter <= 'z') letter = static_cast<char>(letter - 'a' + 'A');
  }
  return upper;
}

std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view WhiteSpace = " \t\n\v\f\r";
  // For nothing but white space, this removes the whole text, and `npos + 1` below is 0: the
  // result is empty.
  text.remove_prefix(std::min(text.find_first_not_of(WhiteSpace), text.size()));
  return text.substr(0, text.find_last_not_of(WhiteSpace) + 1);
}

std::string_view TakeUntil(std::string_view& text, std::string_view separators) {
  const std::string_view taken = text.substr(0, text.find_first_of(separators));
  // From "a,b" this leaves "b"; without a separator, the minimum keeps it from removing more than
  // there is.
  text.remove_prefix(std::min(taken.size() + 1, text.size()));
  return taken;
}

}  // namespace Engine
