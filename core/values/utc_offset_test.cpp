#include "core/values/utc_offset.h"

#include <cstdlib>
#include <ctime>
#include <gtest/gtest.h>
#include <utility>

namespace Qorvel::Core {
namespace {

TEST(UtcOffset, IsWrittenWithItsSignAndMinutes) {
  // The system writes zones the other way round: what is east of Greenwich has a minus.
  for (const auto& [zone, text] : {std::pair{"UTC0", "+00:00"},
                                   {"IST-5:30", "+05:30"},
                                   {"NST3:30", "-03:30"},
                                   {"XYZ0:30", "-00:30"}}) {
    ::setenv("TZ", zone, 1);
    ::tzset();
    EXPECT_EQ(UtcOffsetText({}), text) << zone;
  }
  ::unsetenv("TZ");
  ::tzset();
}

}  // namespace
}  // namespace Qorvel::Core
