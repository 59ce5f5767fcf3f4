/*
 * Checks the typed accessors on stores of their own: one with a path that is opened twice, others
 * without a path, and one that is made the current store.
 */
#include "core/files/preferences.h"

#include <gtest/gtest.h>

#include "engine/runtime/current.h"
#include "engine/storage/key_value_store.h"
#include "engine/storage/temporary_folder.h"

namespace Qorvel::Core::Util {
namespace {

TEST(Preferences, LastBetweenLaunchesWithoutLosingDigits) {
  const Engine::TemporaryFolder folder;
  {
    // The block ends this store before the same path is opened again. Nothing calls `Save`, so the
    // test relies on the values being kept when the store goes away.
    Engine::KeyValueStore store(folder.Path() / "preferences");
    Preferences preferences(store);
    // 2^53 + 1 is the first positive integer that a double can't hold, so a detour through double
    // would show.
    preferences.SetLong("long", (std::int64_t{1} << 53) + 1);
    preferences.SetDouble("tenth", 0.1);
    preferences.SetDouble("sum", 0.1 + 0.2);
    preferences.SetBool("flag", true);
  }
  Engine::KeyValueStore store(folder.Path() / "preferences");
  const Preferences preferences(store);
  EXPECT_EQ(preferences.GetLong("long"), (std::int64_t{1} << 53) + 1);
  EXPECT_EQ(preferences.GetString("tenth"), "0.1");
  EXPECT_EQ(preferences.GetDouble("sum"), 0.1 + 0.2);
  EXPECT_EQ(preferences.GetInt("flag"), 1);
  EXPECT_TRUE(preferences.GetBool("flag"));
}

TEST(Preferences, GiveTheFallbackForWhatIsNoSuchValue) {
  Engine::KeyValueStore store;
  Preferences preferences(store);
  EXPECT_TRUE(preferences.GetBool("absent", true));
  preferences.SetInt("key", 1);
  // The second write replaces an integer with text under the same key.
  preferences.SetString("key", "one");
  EXPECT_EQ(preferences.GetInt("key", 7), 7);
  EXPECT_EQ(preferences.GetLong("key", 8), 8);
  EXPECT_EQ(preferences.GetDouble("key", 0.5), 0.5);

  preferences.SetString("", "nobody");
  EXPECT_EQ(preferences.GetString("", "absent"), "absent");
}

TEST(Preferences, SeeTheSameValuesAsEverybodyElse) {
  Engine::KeyValueStore store;
  const Engine::MakeCurrent<Engine::KeyValueStore> current(store);
  // Each `Preferences()` is a new object, so the value can only travel through the current store.
  Preferences().SetInt("key", 1);
  EXPECT_EQ(Preferences().GetInt("key"), 1);
  EXPECT_EQ(Engine::KeyValueStore::Current().GetInt("key"), 1);
}

}  // namespace
}  // namespace Qorvel::Core::Util
