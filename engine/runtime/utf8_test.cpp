/*
 * Decodes whole strings to check characters of one to four bytes and how reading goes on after
 * broken ones.
 */
#include "engine/runtime/utf8.h"

#include <gtest/gtest.h>
#include <string>

namespace Engine {
namespace {

std::u32string Read(std::string_view text) {
  std::u32string characters;
  while (!text.empty()) characters += TakeCharacter(text);
  return characters;
}

TEST(Utf8, ReadsAccentsAndSurvivesBrokenText) {
  EXPECT_EQ(Read("\u00c9lodie \u20ac"), U"\u00c9lodie \u20ac");
  EXPECT_EQ(Read("\U0001f600"), U"\U0001f600");
  EXPECT_EQ(Read("a\xff"
                 "b\xc3"),
            U"a\ufffdb\ufffd");
  // A euro sign without its last byte gives one replacement for each byte left.
  EXPECT_EQ(Read("\xe2\x82"), U"\ufffd\ufffd");
}

}  // namespace
}  // namespace Engine
