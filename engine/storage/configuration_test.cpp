/*
 * Checks the parser with one text full of odd lines, then the report about an unreadable chosen
 * file, and that a configuration made current goes first.
 */
#include "engine/storage/configuration.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace Engine {
namespace {

TEST(Configuration, ReadsNamesAndValues) {
  const Configuration configuration("# a = comment\n\n a.b = c = d \r\nempty =\nnonsense\nlast=1");
  EXPECT_EQ(configuration.Get("a.b"), "c = d");
  EXPECT_EQ(configuration.Get("last"), "1");
  for (const auto* absent : {"a", "# a", "empty", "nonsense", ""}) {
    EXPECT_EQ(configuration.Get(absent), std::nullopt) << absent;
  }
}

TEST(Configuration, WhoeverChoosesOneHearsWhenItCannotBeRead) {
  // Current keeps what it has read for the rest of the process. Run in the child process of an
  // exit test, this changes neither that nor the environment for the other tests.
  const auto read = [] {
    setenv("GLINTARA_CONFIG", "/missing/glintara.conf", 1);
    Configuration::Current();
    std::_Exit(0);
  };
  EXPECT_EXIT(read(), testing::ExitedWithCode(0), "Can't read /missing/glintara.conf");
}

TEST(Configuration, MayBeReplaced) {
  Configuration other("name = other");
  const MakeCurrent<Configuration> current(other);
  EXPECT_EQ(Configuration::Current().Get("name"), "other");
}

}  // namespace
}  // namespace Engine
