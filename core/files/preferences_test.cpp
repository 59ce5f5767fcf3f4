#include "core/files/preferences.h"

#include <gtest/gtest.h>

#include "engine/storage/temporary_folder.h"

namespace Qorvel::Core::Util {
namespace {

TEST(Preferences, LastBetweenLaunchesWithoutLosingDigits) {
  const Engine::TemporaryFolder folder;
  const auto open = [&] {
    return Preferences(std::make_shared<Engine::KeyValueStore>(folder.Path() / "preferences"));
  };
  {
    Preferences preferences = open();
    preferences.SetLong("long", (std::int64_t{1} << 53) + 1);
    preferences.SetDouble("tenth", 0.1);
    preferences.SetDouble("sum", 0.1 + 0.2);
    preferences.SetBool("flag", true);
    EXPECT_TRUE(preferences.IsChanged());
    EXPECT_FALSE(preferences.Save());
    EXPECT_FALSE(preferences.IsChanged());
  }
  const Preferences preferences = open();
  EXPECT_EQ(preferences.GetLong("long"), (std::int64_t{1} << 53) + 1);
  EXPECT_EQ(preferences.GetString("tenth"), "0.1");
  EXPECT_EQ(preferences.GetDouble("sum"), 0.1 + 0.2);
  EXPECT_EQ(preferences.GetInt("flag"), 1);
  EXPECT_TRUE(preferences.GetBool("flag"));
}

TEST(Preferences, GiveTheFallbackForWhatIsNoSuchValue) {
  Preferences preferences;
  EXPECT_TRUE(preferences.GetBool("absent", true));
  preferences.SetInt("key", 1);
  preferences.SetString("key", "one");
  EXPECT_EQ(preferences.GetInt("key", 7), 7);
  EXPECT_EQ(preferences.GetLong("key", 8), 8);
  EXPECT_EQ(preferences.GetDouble("key", 0.5), 0.5);

  preferences.SetString("", "nobody");
  EXPECT_EQ(preferences.GetString("", "absent"), "absent");
  preferences.Save();
  EXPECT_FALSE(preferences.IsChanged());
  EXPECT_EQ(preferences.GetString("key"), "one");
}

}  // namespace
}  // namespace Qorvel::Core::Util
