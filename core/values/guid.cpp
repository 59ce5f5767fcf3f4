#include "core/values/guid.h"

#include <string_view>

namespace Qorvel::Core::Util {

namespace {

char RandomDigit(Engine::Random& random, std::string_view digits) {
  const int index = random.Range(0, static_cast<int>(digits.size()));
  return digits[static_cast<std::size_t>(index)];
}

}  // namespace

std::string NewGuid(Engine::Random& random) {
  // The 4 marks it as random; the y has to be 8, 9, a or b.
  std::string guid = "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx";
  for (char& letter : guid) {
    if (letter == 'x') letter = RandomDigit(random, "0123456789abcdef");
    if (letter == 'y') letter = RandomDigit(random, "89ab");
  }
  return guid;
}

}  // namespace Qorvel::Core::Util
