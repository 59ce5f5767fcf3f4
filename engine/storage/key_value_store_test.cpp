/*
 * Checks that a store hands its values on through a real file, also when that file is damaged,
 * can't be written or is written by workers. Each test gets a folder of its own, so nothing
 * carries over between them. A restart is played by letting one store go, which writes its
 * changes, and building another on the same path. The first must have written by then, since the
 * second reads the file while it is built.
 */
#include "engine/storage/key_value_store.h"

#include <gtest/gtest.h>
#include <latch>
#include <limits>
#include <optional>

#include "engine/runtime/workers.h"
#include "engine/storage/files.h"
#include "engine/storage/temporary_folder.h"
#include "testing/full_disk.h"

namespace Engine {
namespace {

using namespace std::string_literals;

class KeyValueStoreTest : public testing::Test {
 protected:
  // Declared before `file`, whose path is made from it: members are built in this order.
  TemporaryFolder folder;
  const std::filesystem::path file = folder.Path() / "values";
};

TEST_F(KeyValueStoreTest, EveryValueSurvivesARestartExactly) {
  // The `s` suffix keeps the length of the whole literal, so the `\0` inside doesn't end the text.
  // It has both a real line break and a backslash followed by an n, which a file made of lines
  // must tell apart.
  const std::string text = "tab\t line\n back\\slash \\n \0 ü"s;
  {
    // Nothing here calls `Save`: the end of this block does it, before the next store opens the
    // file.
    KeyValueStore store(file);
    store.SetInt("smallest", std::numeric_limits<std::int32_t>::min());
    store.SetFloat("tenth", 0.1f);
    store.SetFloat("endless", std::numeric_limits<float>::infinity());
    store.SetText("text", text);
    store.SetText("", "");
    store.SetText("odd\tkey\n", "x");
  }
  const KeyValueStore store(file);
  EXPECT_EQ(store.GetInt("smallest"), std::numeric_limits<std::int32_t>::min());
  // Compared bit for bit in effect, so the file has to hold enough digits to give back the same
  // float.
  EXPECT_EQ(store.GetFloat("tenth"), 0.1f);
  EXPECT_EQ(store.GetFloat("endless"), std::numeric_limits<float>::infinity());
  EXPECT_EQ(store.GetText("text"), text);
  EXPECT_EQ(store.GetText("", "absent"), "");
  EXPECT_EQ(store.GetText("odd\tkey\n"), "x");
}

TEST_F(KeyValueStoreTest, AKeyHoldsOneValueOfOneType) {
  KeyValueStore store(file);
  store.SetInt("key", 1);
  store.SetText("key", "one");
  // Reading the fallback 7 shows that the text took the place of the number instead of standing
  // beside it.
  EXPECT_EQ(store.GetInt("key", 7), 7);
  EXPECT_EQ(store.GetText("key"), "one");
  store.DeleteKey("key");
  EXPECT_FALSE(store.HasKey("key"));
}

TEST_F(KeyValueStoreTest, DamagedLinesCostNoOthersAndTheFileIsKept) {
  // A number with a letter behind it, a type alone, an empty line and an unknown type. The last
  // line lacks its line break, yet its text counts as far as it goes.
  const std::string damaged = "int\ta\t12x\nfloat\n\nwhat\tb\t1\nint\tc\t3\ntext\td\tcut";
  ASSERT_FALSE(ReplaceFile(file, damaged));
  KeyValueStore store(file);
  EXPECT_FALSE(store.HasKey("a"));
  EXPECT_FALSE(store.HasKey("b"));
  EXPECT_EQ(store.GetInt("c"), 3);
  EXPECT_EQ(store.GetText("d"), "cut");
  // A change makes the store write the file anew; the copy must still hold the old bytes after
  // that.
  store.SetInt("a", 1);
  store.SaveNow();
  std::error_code error;
  EXPECT_EQ(ReadFile(folder.Path() / "values.damaged", error), damaged);
}

TEST_F(KeyValueStoreTest, WhatIsCutOffIsKeptEachTimeAndNothingIsWrittenWithoutACopy) {
  std::error_code error;
  KeyValueStore(file).DeleteAll();
  KeyValueStore(file).SetInt("key", 1);
  EXPECT_FALSE(std::filesystem::exists(folder.Path() / "values.damaged"));
  // Each round damages the file again. The second copy gets another name, so that the first isn't
  // overwritten.
  for (const auto& [copy, cut] : {std::pair("values.damaged", "int\tkey\t1\ntext\tname\tcu"),
                                  std::pair("values.damaged2", "")}) {
    ASSERT_FALSE(ReplaceFile(file, cut));
    // The temporary store goes at the end of the statement and saves, so the next line already
    // reads 2.
    KeyValueStore(file).SetInt("key", 2);
    EXPECT_EQ(KeyValueStore(file).GetInt("key"), 2);
    EXPECT_EQ(ReadFile(folder.Path() / copy, error), cut);
  }
  ASSERT_FALSE(ReplaceFile(file, "damaged"));
  // The disk is full just while the store is built, which is when the copy is made. Without a copy
  // the file is the one place that has the damaged bytes, so the later save must leave it alone
  // even though there is room again.
  std::optional<Testing::FullDisk> full(3);
  KeyValueStore store(file);
  full.reset();
  store.SetInt("key", 3);
  store.SaveNow();
  EXPECT_EQ(ReadFile(file, error), "damaged");
  EXPECT_FALSE(std::filesystem::exists(folder.Path() / "values.damaged3"));
}

TEST_F(KeyValueStoreTest, AFailedSaveIsReportedAndTriedAgain) {
  // This folder doesn't exist yet, so the first save fails and the change has to stay pending
  // until the second.
  const auto missing = folder.Path() / "later";
  KeyValueStore store(missing / "values");
  store.SetInt("key", 1);
  store.SaveNow();
  EXPECT_TRUE(store.HasChanged());
  std::filesystem::create_directory(missing);
  store.SaveNow();
  EXPECT_FALSE(store.HasChanged());
  EXPECT_EQ(KeyValueStore(missing / "values").GetInt("key"), 1);
}

TEST_F(KeyValueStoreTest, WorkersWriteTheFileAndTheNewestValuesWin) {
  std::optional<Workers> workers(2);
  std::latch release(1);
  // Keeps both workers busy, so that the write which `Save` hands over stays in the queue until
  // the latch opens.
  for (int i = 0; i < 2; ++i) workers->Run([&] { release.wait(); });
  KeyValueStore store(file);
  store.SetInt("key", 1);
  store.Save();
  EXPECT_FALSE(std::filesystem::exists(file));
  store.SetInt("key", 2);
  // Writes 2 on this thread while the write of 1 is still queued. When that one runs at last, it
  // must notice that it is older and not replace the file.
  store.SaveNow();
  release.count_down();
  workers.reset();
  EXPECT_EQ(KeyValueStore(file).GetInt("key"), 2);

  store.SetInt("key", 3);
  workers.emplace();
  store.Save();
  workers.reset();
  EXPECT_FALSE(store.HasChanged());
  EXPECT_EQ(KeyValueStore(file).GetInt("key"), 3);
}

}  // namespace
}  // namespace Engine
