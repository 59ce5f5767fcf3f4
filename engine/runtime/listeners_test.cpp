/*
 * Checks that a list of listeners withstands what they do during a call: add, end, remove, throw,
 * even destroy the list. The expected strings show who was called and in what order, which follows
 * from the one counter that numbers additions, removals and calls. The list sits in an `optional`
 * so that a listener can destroy it.
 */
#include "engine/runtime/listeners.h"

#include <gtest/gtest.h>
#include <optional>
#include <string>

namespace Engine {
namespace {

class ListenersTest : public testing::Test {
 protected:
  auto Hear(char name) {
    return [this, name] { heard += name; };
  }

  std::string heard;
  std::optional<Listeners<>> listeners{std::in_place};
  Lifetime lifetime;
};

TEST_F(ListenersTest, OneThatIsAddedWhileCalledHearsTheNextCall) {
  lifetime += listeners->Add([&] {
    heard += 'a';
    if (heard != "a") return;
    lifetime += listeners->Add(Hear('b'));
    // This listener has number 1, the outer call 2, `b` 3 and this nested call 4, so only the
    // nested call reaches `b`.
    listeners->Call();
    heard += '.';
  });
  listeners->Call();
  EXPECT_EQ(heard, "aab.");
}

TEST_F(ListenersTest, OneWhoseHandleHasEndedIsNeverCalledAgain) {
  Handle itself;
  Handle other;
  itself = listeners->Add([&, kept = std::string("captures live as long as the call")] {
    itself.End();
    // Ending a handle sets `removed` to 0, so even the running call skips `x`.
    other.End();
    heard += kept[0];
  });
  other = listeners->Add(Hear('x'));
  lifetime += listeners->Add(Hear('d'));
  listeners->Call();
  listeners->Call();
  EXPECT_EQ(heard, "cdd");
}

TEST_F(ListenersTest, OneThatIsRemovedStillHearsTheRunningCall) {
  Handle second;
  Handle gone;
  // After six additions this call is number 7 and the removal 8, so `b` still counts as present.
  lifetime += listeners->Add([&] { listeners->Remove(std::move(second)); });
  second = listeners->Add(Hear('b'));
  lifetime += listeners->Add([&] { listeners->Clear(); });
  lifetime += listeners->Add(Hear('c'));
  lifetime += listeners->Add([&] { gone.End(); });
  gone = listeners->Add(Hear('x'));
  listeners->Call();
  EXPECT_TRUE(listeners->IsEmpty());
  listeners->Call();
  EXPECT_EQ(heard, "bc");
}

TEST_F(ListenersTest, RemovingWithAHandleThatHasEndedOrIsOfAnotherListHarmsNobody) {
  Listeners<> others;
  Handle second;
  lifetime += listeners->Add([&] {
    second.End();
    listeners->Remove(std::move(second));
    // Both lists number their first listener 1; without the check of the owner, this would remove
    // the running lambda.
    listeners->Remove(others.Add(Hear('o')));
  });
  second = listeners->Add(Hear('x'));
  lifetime += listeners->Add(Hear('c'));
  listeners->Call();
  listeners->Call();
  others.Call();
  EXPECT_EQ(heard, "cc");
}

TEST_F(ListenersTest, OneMayOwnTheHandlesOfOthers) {
  // Shared because `std::function` needs captures that can be copied, and a `Lifetime` can only be
  // moved.
  auto others = std::make_shared<Lifetime>();
  *others += listeners->Add(Hear('a'));
  Handle owner = listeners->Add([owned = std::move(others)] {});
  lifetime += listeners->Add(Hear('c'));
  owner.End();
  listeners->Call();
  EXPECT_EQ(heard, "c");
}

TEST_F(ListenersTest, TheListMayGoWhileItIsCalled) {
  // The list then holds itself through `self` until the call ends, so `b` is still reached.
  lifetime += listeners->Add([&] { listeners.reset(); });
  lifetime += listeners->Add(Hear('b'));
  EXPECT_FALSE(listeners->Call());
  EXPECT_EQ(heard, "b");
}

TEST_F(ListenersTest, WhatOneThrowsIsNobodyElsesTroubleUnlessTheCallerAsksForIt) {
  lifetime += listeners->Add([] { throw std::runtime_error("broken"); });
  lifetime += listeners->Add(Hear('b'));
  EXPECT_TRUE(listeners->Call());
  EXPECT_EQ(heard, "b");
  EXPECT_THROW(listeners->CallUnguarded(), std::runtime_error);
  EXPECT_EQ(heard, "b");
  listeners->Call();
  EXPECT_EQ(heard, "bb");
}

}  // namespace
}  // namespace Engine
