/*
 * Checks that AutoCache loads on demand, stops keeping values when full, and stays usable after a
 * failed load, nested loads and calls from several threads. The loading functions record their
 * calls, which shows what came from the cache.
 */
#include "core/values/auto_cache.h"

#include <gtest/gtest.h>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

namespace Qorvel::Core::Util {
namespace {

TEST(AutoCache, KeepsWhatItHasRoomFor) {
  std::string loaded;
  AutoCache<char, int> cache(
      [&](char key) {
        loaded += key;
        return key - 'a';
      },
      2);
  for (const char key : {'a', 'b', 'c', 'b', 'c', 'a'}) EXPECT_EQ(cache.GetOrCache(key), key - 'a');
  // With "a" and "b" kept the cache is full, so "c" is loaded both times, while the last "a" is
  // still there.
  EXPECT_EQ(loaded, "abcc");
  EXPECT_EQ(cache.Entries(), (std::map<char, int>{{'a', 0}, {'b', 1}}));
  cache.Flush();
  cache.GetOrCache('c');
  EXPECT_EQ(cache.Entries(), (std::map<char, int>{{'c', 2}}));
}

TEST(AutoCache, SurvivesLoadsThatFailOrAskForMore) {
  AutoCache<int, int> cache(
      [&](int key) {
        if (key < 0) throw std::invalid_argument("negative");
        // Asks the same cache while it is loading, which works because its mutex is recursive.
        return key < 2 ? key : cache.GetOrCache(key - 1) + cache.GetOrCache(key - 2);
      },
      100);
  EXPECT_THROW(cache.GetOrCache(-1), std::invalid_argument);
  // Needs the keys 0 to 40, which all fit, so each is computed once.
  EXPECT_EQ(cache.GetOrCache(40), 102334155);
}

TEST(AutoCache, LoadsEachKeyOnceHoweverManyThreadsAsk) {
  // A plain int will do, because loads run under the cache's lock.
  int loads = 0;
  AutoCache<int, int> cache([&](int key) { return ++loads, key; }, 100);
  {
    // The threads join at the end of this block, before the count is read.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) {
      threads.emplace_back([&] {
        for (int key = 0; key < 100; ++key) cache.GetOrCache(key);
      });
    }
  }
  EXPECT_EQ(loads, 100);
}

}  // namespace
}  // namespace Qorvel::Core::Util
