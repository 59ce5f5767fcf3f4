#include "core/device/release_info.h"

#include <array>
#include <gtest/gtest.h>

namespace Qorvel::Core {
namespace {

TEST(ReleaseInfo, NamesThePackagesInOrderOfTheirIds) {
  const std::array packages{
      PackageInfo{"Shop", "2.0.13", "QDK-2023-R1-CS", "SH"},
      PackageInfo{"Nameless", "1.0", "QDK-2023-R1-CS", ""},
      PackageInfo{"Unreadable", "one", "QDK-2023-R1-CS", "UN"},
      PackageInfo{"Core", "1.1", "QDK-2023-R1-CS", "CR"},
  };
  EXPECT_EQ(ReleaseInfo(packages).PackageStatString(), "CR-1.1;SH-2.0.13");
  EXPECT_EQ(ReleaseInfo({}).PackageStatString(), "");
}

TEST(ReleaseInfo, TheNewestReleaseCounts) {
  EXPECT_EQ(ReleaseInfo().VersionStatString(), "2023-1-0");
  const std::array packages{
      PackageInfo{"A", "1.0", "2024.2.0", "AA"},
      PackageInfo{"B", "1.0", "2024.10.1", "BB"},
  };
  EXPECT_EQ(ReleaseInfo(packages).QdkVersion(), Version(2024, 10, 1));
}

TEST(Version, IsTwoToFourNumbers) {
  for (const char* text : {"1.2", "1.2.3", "10.0.0.4"}) {
    EXPECT_EQ(Version::Parse(text).value().ToString(), text);
  }
  for (const char* text :
       {"", "1", "1.", ".1", "1.2.3.4.", "1.-2", "1.2.3.4.5", "1.2a", "1.9999999999"}) {
    EXPECT_FALSE(Version::Parse(text)) << text;
  }
  EXPECT_LT(Version(1, 9), Version(1, 10));
  EXPECT_LT(Version(1, 2), Version(1, 2, 0));
}

}  // namespace
}  // namespace Qorvel::Core
