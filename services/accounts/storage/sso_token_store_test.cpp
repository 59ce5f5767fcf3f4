/*
 * Tests the token stores against real files in a temporary folder. The shared store is built anew
 * for each use, as separate games would do it, while the private one lives on in-memory or default
 * values given by the fixture. The cases cover replacing and choosing tokens, the names under
 * which they are stored, several processes writing at once, and foreign entries that can't be
 * read.
 */
#include "services/accounts/storage/sso_token_store.h"

#include <fstream>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/runtime/workers.h"
#include "engine/storage/key_value_store.h"
#include "engine/storage/temporary_folder.h"
#include "services/accounts/storage/local_shared_tokens.h"

namespace Qorvel::Authentication {
namespace {

using Core::Util::TimeUtil::TimestampToDateTime;
using Qdk::Services::Common::Qid;
using testing::ElementsAre;

class SsoTokenStoreTest : public testing::Test {
 protected:
  static SsoTokenInfo Token(int person, int issued_at) {
    // All tokens carry the same secret, so that one search through the files can find any of them
    // unencrypted.
    return {.UserAccount = {.Id = Qid(person)},
            .SsoToken = {.Token = "s3cret", .IssuedAt = TimestampToDateTime(issued_at)}};
  }
  static std::vector<std::int64_t> People(const SsoTokenStoreBase& store) {
    std::vector<std::int64_t> people;
    for (const auto& token : store.Get()) people.push_back(token.UserAccount.Id.Value());
    return people;
  }
  /// The store that another game of the maker uses.
  std::shared_ptr<SsoTokenStoreBase> Shared() const {
    return std::make_shared<SsoTokenStoreAndroid>(
        std::make_shared<LocalSharedTokens>(folder.Path() / "shared"));
  }

  const Engine::TemporaryFolder folder;
  Engine::KeyValueStore values;
};

TEST_F(SsoTokenStoreTest, EveryStoreKeepsOneTokenForEachPerson) {
  const auto own = std::make_shared<SsoTokenStorePreferences>(
      std::make_shared<SecretPreferences>(std::make_shared<Core::Util::Preferences>(values),
                                          folder.Path() / "device.key"),
      "5000001");
  // Both elements need the same pointer type, or the braced list has no type that the loop could
  // deduce.
  for (const std::shared_ptr<SsoTokenStoreBase>& store :
       {Shared(), std::shared_ptr<SsoTokenStoreBase>(own)}) {
    for (const auto& token : {Token(1, 60), Token(2, 50), Token(1, 70), Token(3, 80)}) {
      store->Save(token);
    }
    // The second token of person 1 takes the place of the first, so it stays in front although it
    // was saved third.
    EXPECT_THAT(store->Get(), ElementsAre(Token(1, 70), Token(2, 50), Token(3, 80)));
    store->Delete(Qid(3));
    SsoTokenStore single(store);
    // Persons 1 and 2 are left, issued at 70 and 50, so the smaller time wins although it comes
    // second in the list.
    EXPECT_EQ(single.Get(), Token(2, 50)) << "the oldest";
    single.Save(Token(4, 90));
    EXPECT_THAT(People(*store), ElementsAre(4));
    single.Delete();
    EXPECT_FALSE(single.Get());
  }
}

TEST_F(SsoTokenStoreTest, LaterVersionsLookInTheSamePlace) {
  const auto own = std::make_shared<Core::Util::Preferences>(values);
  SsoTokenStorePreferences(std::make_shared<SecretPreferences>(own, folder.Path() / "device.key"),
                           "5000001")
      .Save(Token(1, 60));
  // Pins the stored name. If it changed, tokens that are already on a device would no longer be
  // found.
  EXPECT_TRUE(own->HasKey("qorvel_sso_tokens_v2_5000001"));
  Shared()->Save(Token(1, 60));
  Engine::KeyValueStore shared(folder.Path() / "shared" / "tokens");
  EXPECT_TRUE(Core::Util::Preferences(shared).HasKey("qorvel_sso_tokens_v2"));
}

TEST_F(SsoTokenStoreTest, GamesThatRunAtOnceLoseNoneOfEachOthersTokens) {
  constexpr int Games = 4;
  constexpr int People = 5;
  for (int game = 0; game < Games; ++game) {
    // The parent gets the child's id and goes on to start the next game. A child gets 0, saves its
    // tokens and leaves with _exit, so that it neither forks again nor runs the fixture's
    // clean-up.
    if (::fork() != 0) continue;
    const Engine::Workers at_once(0);  // a child has no threads
    // Game 2 saves persons 21 to 25, so no two games share a person and 4 * 5 = 20 tokens must
    // remain.
    for (int person = 1; person <= People; ++person) Shared()->Save(Token(game * 10 + person, 50));
    ::_exit(0);
  }
  // Runs until wait returns -1, when no child is left. Counting earlier could miss tokens still
  // being saved.
  while (::wait(nullptr) > 0) {
  }
  EXPECT_EQ(Shared()->Get().size(), Games * People);
  for (const auto& entry : std::filesystem::directory_iterator(folder.Path() / "shared")) {
    std::ifstream file(entry.path(), std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    EXPECT_EQ(bytes.find("s3cret"), std::string::npos) << entry.path();
  }
}

/// Other games write to the same library.
TEST_F(SsoTokenStoreTest, WhatAnotherGameHasWrittenWronglyIsSkipped) {
  struct Library final : Engine::SharedTokens {
    std::vector<std::string> Get() override {
      // Broken JSON, a number, an object without a token, a good entry, and a token of the wrong
      // type. One bad entry must not hide the good one.
      return {"{", "5", "{}", ToJson(Token(7, 50)), R"({"sso_token":{"token":[]}})"};
    }
    void Save(const std::string&) override {}
    void Delete(std::int64_t) override {}
    void DeleteAll() override {}
  };
  EXPECT_THAT(People(SsoTokenStoreAndroid(std::make_shared<Library>())), ElementsAre(7));
}

}  // namespace
}  // namespace Qorvel::Authentication
