/*
 * Checks that networks and clients are told apart by number, that new ids have the form of random
 * ones, and that hashes match known results. The networks are kept in one registry for the whole
 * process, so the numbers 9001 and 9002 stay registered after their test.
 */
#include <gtest/gtest.h>

#include "core/values/client_id.h"
#include "core/values/crypto_util.h"
#include "core/values/guid.h"
#include "core/values/snid.h"

namespace Qorvel::Core::Util {
namespace {

TEST(Snid, KeepsTheFirstNameOfEachNumber) {
  EXPECT_EQ(Snid::GetOrCreateSnid(40, "Post").ToString(), "EmailLogin");
  EXPECT_EQ(Snid::GetOrCreateSnid(40), Snid::QorvelLogin);
  // The first call without a name settles the name of 9001, so "Late" comes too late.
  EXPECT_EQ(Snid::GetOrCreateSnid(9001).ToString(), "InvalidSnidName");
  EXPECT_EQ(Snid::GetOrCreateSnid(9001, "Late").ToString(), "InvalidSnidName");
  EXPECT_EQ(Snid::GetOrCreateSnid(9002, "New").ToString(), "New");
  EXPECT_EQ(Snid::Find("New")->Value(), 9002);
  EXPECT_FALSE(Snid::Find("Old"));
}

TEST(ClientId, IsItsNumber) {
  EXPECT_EQ(ClientId(7).ToString(), "Unknown (7)");
  EXPECT_EQ(ClientId(7), ClientId(7, "Seven"));
  EXPECT_EQ(ClientId::PC + 0, 273);
}

TEST(Guid, IsRandomAndSaysSo) {
  const std::string guid = NewGuid();
  EXPECT_EQ(guid.size(), 36u);
  // Counted from 0, the groups start at 0, 9, 14, 19 and 24, with dashes before them.
  EXPECT_EQ(guid[14], '4');
  EXPECT_NE(std::string("89ab").find(guid[19]), std::string::npos);
  EXPECT_EQ(guid[23], '-');
  EXPECT_NE(NewGuid(), guid);
}

// Writes two digits for each byte, the high half first: 47 becomes "2f".
template <std::size_t Size>
std::string Hex(const std::array<std::uint8_t, Size>& bytes) {
  std::string text;
  for (const int byte : bytes) {
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 0xF];
  }
  return text;
}

TEST(CryptoUtil, ComputesKnownHashes) {
  const std::string_view fox = "The quick brown fox jumps over the lazy dog";
  EXPECT_EQ(Hex(CryptoUtil::ComputeSHA1Hash(fox)), "2fd4e1c67a2d28fced849ee1bb76e7391b93eb12");
  EXPECT_EQ(Hex(CryptoUtil::ComputeHMACSHA256Hash("key", fox)),
            "f7bc83f430538424b13298e6aa6fb143ef4d59a14946175997479dbc2d1a3cd8");
  EXPECT_EQ(Hex(CryptoUtil::ComputeHMACSHA256Hash({}, {})),
            "b613679a0814d9ec772f95d778c35fc5ff1697c493715653c6c712144292c5ad");
}

}  // namespace
}  // namespace Qorvel::Core::Util
