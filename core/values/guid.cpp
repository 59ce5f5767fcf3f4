/*
 * Fills a pattern with random hexadecimal digits to make an id, and turns the second half of such
 * an id into a number.
 */
#include "core/values/guid.h"

#include <charconv>
#include <limits>
#include <string_view>

namespace Qorvel::Core::Util {

namespace {

// Needs Range to leave out its upper bound, as the size itself is no valid index.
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

std::int64_t NewNumber() {
  // Without the dash, 16 digits remain, which fill 64 bits exactly. The first one is 8, 9, a or b,
  // so the top bit is set and the signed number is negative.
  std::string digits = NewGuid().substr(19);  // "a716-70867728950e"
  std::erase(digits, '-');
  std::uint64_t number = 0;
  std::from_chars(digits.data(), digits.data() + digits.size(), number, 16);
  constexpr auto Smallest = std::numeric_limits<std::int64_t>::min();
  const auto id = static_cast<std::int64_t>(number);
  return id == Smallest ? Smallest + 2 : id;
}

}  // namespace Qorvel::Core::Util
