/*
 * Compares the texts of `GameVersion` with each other instead of with a fixed number, since the
 * build supplies the values; a missing resource must give "0.0".
 */
#include "framework/web/game_version.h"

#include <gtest/gtest.h>

namespace Qtr::Build {
namespace {

TEST(GameVersion, ComesFromTheBuild) {
  const GameVersion version;
  // "0" would mean that the default was left in place.
  EXPECT_NE(version.BuildVersion(), "0");
  EXPECT_NE(version.BuildNumber(), version.BuildVersion());
  EXPECT_EQ(version.Version(), version.BuildVersion() + "." + version.BuildNumber());
  EXPECT_EQ(GameVersion(GameVersion::ResourceName, true).Version(), version.Version() + "-DEBUG");
  EXPECT_EQ(GameVersion("Missing").Version(), "0.0");
}

}  // namespace
}  // namespace Qtr::Build
