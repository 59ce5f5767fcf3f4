/*
 * Feeds MultiPreconditions with passing, failing, numerous and overlong checks, and compares the
 * collected text exactly. Separators, the closing count and the place of the cut are therefore
 * part of what is fixed here.
 */
#include "core/results/multi_preconditions.h"

#include <gtest/gtest.h>
#include <memory>

namespace Qorvel::Core::ErrorHandling {
namespace {

TEST(MultiPreconditions, CollectsWhatWasWrong) {
  MultiPreconditions checks;
  EXPECT_TRUE(checks.NotNull(std::make_unique<int>(), "client"));
  EXPECT_TRUE(checks.IsSuccessful());
  EXPECT_TRUE(checks.AsPreconditionsResult());

  EXPECT_FALSE(checks.False(true, "disposed"));
  // A check that passes between two failures leaves no trace, not even a separator.
  EXPECT_TRUE(checks.NullOrEmpty(""));
  EXPECT_FALSE(checks.NotNullOrEmpty("", "{0} of {1}", "url", 2));
  EXPECT_FALSE(checks.IsSuccessful());
  EXPECT_EQ(checks.AsPreconditionsResult().ErrorMessage,
            "Precondition Failed! Statement is not false. disposed;\n"
            "Precondition Failed! String is null or empty when it's supposed to be not null or "
            "empty. url of 2");
}

TEST(MultiPreconditions, CountsMessagesBehindTheSixteenth) {
  MultiPreconditions checks;
  std::string expected;
  for (int i = 0; i < 16; ++i) {
    checks.CheckForFailure({ToText(i)});
    expected += (i > 0 ? ";\n" : "") + ToText(i);
  }
  EXPECT_EQ(checks.ErrorMessage(), expected);
  // Messages 16 to 19 are counted but not kept, hence the 4 below.
  for (int i = 16; i < 20; ++i) checks.CheckForFailure({ToText(i)});
  EXPECT_EQ(checks.ErrorMessage(), expected + "\n4 additional error messages not included");
}

TEST(MultiPreconditions, CutsLongMessagesBetweenCharacters) {
  const auto taken = [](const std::string& message) {
    MultiPreconditions checks;
    checks.CheckForFailure({message});
    return checks.ErrorMessage();
  };
  EXPECT_EQ(taken(std::string(8192, 'a')), std::string(8192, 'a'));
  // One byte too many costs four letters, since the dots need three: 8189 + 3 = 8192.
  EXPECT_EQ(taken(std::string(8193, 'a')), std::string(8189, 'a') + "...");
  // Each of the four letters takes two bytes in UTF-8, 8196 in all. Byte 8189 is the second half
  // of the first one, so the cut moves back to 8188.
  EXPECT_EQ(taken(std::string(8188, 'a') + "äöüß"), std::string(8188, 'a') + "...");
}

}  // namespace
}  // namespace Qorvel::Core::ErrorHandling
