/*
 * Checks the cache against a source that answers at once with the square of the key and records
 * each key it is asked for, so the record shows which reads memory answered. The larger number
 * counts as the newer.
 */
#include "core/tasks/async_cache_base.h"

#include <gtest/gtest.h>
#include <vector>

namespace Qorvel::Core::Tasks {
namespace {

using Engine::Task;

class Squares final : public AsyncCacheBase<int, int> {
 public:
  using AsyncCacheBase::AsyncCacheBase;
  std::vector<int> fetched;

 protected:
  Task<std::optional<int>> Fetch(int key) override {
    fetched.push_back(key);
    return Task<std::optional<int>>::Done(key < 0 ? std::nullopt : std::optional(key * key));
  }
  Task<Values> Fetch(Keys keys) override {
    Values values;
    for (const int key : keys) {
      fetched.push_back(key);
      values[key] = key * key;
    }
    return Task<Values>::Done(values);
  }
  bool IsNewer(const int& original, const int& other) const override { return other > original; }
};

TEST(AsyncCacheBase, KeepsTheMostRecentlyUsed) {
  Squares squares(2);
  EXPECT_EQ(squares.Get(1).Result(), 1);
  EXPECT_EQ(squares.Get({1, 2}).Result(), (Squares::Values{{1, 1}, {2, 4}}));
  // Makes 1 the latest, so at the limit of 2 the new key 3 pushes out 2.
  squares.GetDirect(1);
  squares.Update(3, 9);
  EXPECT_FALSE(squares.GetDirect(2));
  // The cache holds 9, and 8 isn't newer.
  EXPECT_FALSE(squares.Update(3, 8));
  EXPECT_EQ(squares.GetDirect(3), 9);
  // A missing value takes no place, so the count stays 2.
  EXPECT_FALSE(squares.Get(-1).Result());
  EXPECT_EQ(squares.Count(), 2);
  EXPECT_EQ(squares.fetched, (std::vector{1, 2, -1}));
}

}  // namespace
}  // namespace Qorvel::Core::Tasks
