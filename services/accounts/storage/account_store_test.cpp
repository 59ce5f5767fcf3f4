/*
 * Checks that stored accounts stay secret, and that damage to them loses as little as possible.
 * Most steps make a new `AccountStore` over the same preferences and folder, so they see what was
 * really stored and not what an earlier object remembers. The tests spoil the stored text, the key
 * or the file of the preferences, and then look at the accounts that are left, at what was kept
 * aside and at the log.
 */
#include "services/accounts/storage/account_store.h"

#include <fstream>
#include <gmock/gmock.h>
#include <latch>

#include "engine/runtime/workers.h"
#include "engine/storage/key_value_store.h"
#include "engine/storage/temporary_folder.h"
#include "testing/console_texts.h"

namespace Qorvel::Authentication {
namespace {

using Core::Util::Preferences;
using Core::Util::TimeUtil::TimestampToDateTime;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

// Has to be the prefix in `AccountStore` followed by the app id in `Store()`. Otherwise the tests
// would change a text that the store doesn't read.
constexpr auto Key = "qorvel_accounts_v2_5000001";

class AccountStoreTest : public testing::Test {
 protected:
  // `install` gives both the identifier and the player: `Account(1, 50)` is player 3000001. The
  // install secret and the token are the same word, so one search in the stored text finds either
  // of them.
  static AccountDetails Account(int install, int issued_at) {
    AccountDetails account;
    account.InstallCredentials = {install, "s3cret"};
    account.GameAccount.PlayerId = Qdk::Services::Common::Pid(3000000 + install);
    account.QisToken = {.Token = "s3cret", .IssuedAt = TimestampToDateTime(issued_at)};
    return account;
  }

  // The new `SecretPreferences` has no key in memory yet and must go to the file. The tests that
  // move or damage the key depend on this.
  AccountStore Store() const {
    return {std::make_shared<SecretPreferences>(preferences, folder.Path() / "device.key"),
            "5000001"};
  }
  std::vector<std::int64_t> Installs() const {
    std::vector<std::int64_t> installs;
    for (const auto& account : Store().GetAccounts()) {
      installs.push_back(account.InstallCredentials.Identifier);
    }
    return installs;
  }

  const Engine::TemporaryFolder folder;
  Engine::KeyValueStore store;
  const std::shared_ptr<Preferences> preferences = std::make_shared<Preferences>(store);
};

TEST_F(AccountStoreTest, KeepsOneRecordForEachInstallationAndPrefersTheNewestToken) {
  EXPECT_FALSE(Store().GetLastUsedAccount());
  // Installation 1 is saved twice: its record is replaced in its old place, so the order stays 1,
  // 2, 3. Installations 2 and 3 share the newest time, 70, and the first of them wins.
  for (const auto& account : {Account(1, 50), Account(2, 70), Account(3, 70), Account(1, 60)}) {
    Store().Save(account);
  }
  EXPECT_THAT(Installs(), testing::ElementsAre(1, 2, 3));
  EXPECT_EQ(Store().GetLastUsedAccount()->InstallCredentials.Identifier, 2);
  // The time 0 matches no stored record, but only the identifier counts.
  Store().Delete(Account(2, 0));
  EXPECT_EQ(Store().GetLastUsedAccount()->InstallCredentials.Identifier, 3);
}

TEST_F(AccountStoreTest, ABusyDiskHoldsNobodyUp) {
  std::latch disk_is_free(1);
  {
    Engine::Workers workers(1);
    // Keeps the only worker busy, so the write can't happen yet. `Save` has to return all the
    // same, with the change still pending.
    workers.Run([&] { disk_is_free.wait(); });
    Store().Save(Account(1, 50));
    EXPECT_TRUE(store.HasChanged());
    disk_is_free.count_down();
  }
  // The workers were destroyed at the end of the block, and the waiting write is done by then.
  EXPECT_FALSE(store.HasChanged());
}

TEST_F(AccountStoreTest, NobodyElseCanReadOrChangeWhatIsStored) {
  Store().Save(Account(1, 50));
  const std::string stored = preferences->GetString(Key);
  EXPECT_THAT(stored, Not(HasSubstr("s3cret")));
  // Whoever has the key can open the texts, so only the owner may read or write its file, which is
  // mode 0600.
  EXPECT_EQ(std::filesystem::status(folder.Path() / "device.key").permissions(),
            std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);

  Testing::ConsoleTexts console;
  std::string changed = stored;
  // One changed bit is enough for the whole text to be refused. It is then moved to another name,
  // not deleted.
  changed[changed.size() / 2] ^= 1;
  preferences->SetString(Key, changed);
  EXPECT_THAT(Installs(), testing::IsEmpty());
  EXPECT_EQ(preferences->GetString(std::string(Key) + "_unreadable_1"), changed);
  EXPECT_THAT(console, Contains(HasSubstr("Can't read")));
  preferences->SetString(Key, "sealed:====");
  EXPECT_THAT(Installs(), testing::IsEmpty());
}

TEST_F(AccountStoreTest, EncryptsWhatAnOlderVersionHasLeftInTheClear) {
  preferences->SetString(Key, '[' + ToJson(Account(7, 50)) + ']');
  EXPECT_THAT(Installs(), testing::ElementsAre(7));
  EXPECT_THAT(preferences->GetString(Key), Not(HasSubstr("s3cret")));
  // The first read has replaced the plain text, so this one has to open the encrypted form.
  EXPECT_THAT(Installs(), testing::ElementsAre(7));
}

TEST_F(AccountStoreTest, OneUnreadableRecordHarmsNoOther) {
  // Two entries are no accounts: one has a list as its id, the other is just a number. Reading
  // passes over them, but `Save` has to write them back unchanged, in front of account 7.
  preferences->SetString(Key,
                         R"([{"install_credentials":{"id":[]}},5,)" + ToJson(Account(7, 50)) + ']');
  Store().Save(Account(8, 60));
  EXPECT_THAT(Installs(), testing::ElementsAre(7, 8));
  SecretPreferences secrets(preferences, folder.Path() / "device.key");
  EXPECT_THAT(*secrets.Get(Key), testing::StartsWith(R"([{"install_credentials":{"id":[]}},5,{)"));
}

TEST_F(AccountStoreTest, NothingIsWrittenOverWhileTheKeyIsOutOfReach) {
  Store().Save(Account(1, 50));
  const auto key = folder.Path() / "device.key";
  std::filesystem::rename(key, folder.Path() / "away");
  // A folder in its place makes the key unreachable, not absent. Just taking the file away
  // wouldn't do, since the store makes a key when there is none, as in the first save.
  std::filesystem::create_directory(key);
  Testing::ConsoleTexts console;
  EXPECT_THAT(Installs(), testing::IsEmpty());
  // Has to come to nothing. Account 1 can't be read now, so writing account 2 would put it in the
  // place of the first.
  Store().Save(Account(2, 60));

  std::filesystem::remove(key);
  std::filesystem::rename(folder.Path() / "away", key);
  EXPECT_THAT(Installs(), testing::ElementsAre(1));
}

TEST_F(AccountStoreTest, AnAccountIsKeptOnceThereIsRoomForItsKey) {
  // The folder `later` doesn't exist yet, so the key can't be written when the account is saved.
  const auto key = folder.Path() / "later" / "device.key";
  Testing::ConsoleTexts console;
  {
    AccountStore store(std::make_shared<SecretPreferences>(preferences, key), "5000001");
    store.Save(Account(1, 50));
    EXPECT_THAT(console, testing::Contains(HasSubstr("No such file or directory")));
    // Made while the store still exists. The account then has to be kept without a second call to
    // `Save`.
    std::filesystem::create_directory(key.parent_path());
  }
  const AccountStore next(std::make_shared<SecretPreferences>(preferences, key), "5000001");
  EXPECT_EQ(next.GetAccounts().size(), 1);
}

TEST_F(AccountStoreTest, ADamagedKeyIsKeptWithWhatItHadEncrypted) {
  EXPECT_FALSE(Store().HasLostAccounts());
  Store().Save(Account(1, 50));
  EXPECT_FALSE(Store().HasLostAccounts());
  const std::string stored = preferences->GetString(Key);
  const auto key = folder.Path() / "device.key";
  // One byte less than `SealedText::KeySize`, which is 32, so the length gives the damage away.
  std::filesystem::resize_file(key, 31);
  Testing::ConsoleTexts console;
  EXPECT_THAT(Installs(), testing::IsEmpty());
  // Both the damaged key and the text it had encrypted are kept, each under another name.
  EXPECT_EQ(std::filesystem::file_size(folder.Path() / "device.key.damaged"), 31);
  EXPECT_EQ(preferences->GetString(std::string(Key) + "_unreadable_1"), stored);
  EXPECT_THAT(console, testing::ElementsAre(HasSubstr("device.key is damaged. Kept as"),
                                            HasSubstr("Can't read")));
  EXPECT_TRUE(Store().HasLostAccounts());
  Store().Save(Account(2, 60));
  EXPECT_FALSE(Store().HasLostAccounts()) << "the player goes on with another one";
}

TEST_F(AccountStoreTest, ADamagedFileHasLostTheAccountsThatArentInIt) {
  const auto file = folder.Path() / "preferences";
  const auto has_lost = [&](const char* text) {
    // The stream is a temporary and closes at the end of this statement, so the text is in the
    // file before the store opens it.
    std::ofstream(file) << text;
    Engine::KeyValueStore damaged(file);
    const auto secrets = std::make_shared<SecretPreferences>(std::make_shared<Preferences>(damaged),
                                                             folder.Path() / "device.key");
    return AccountStore(secrets, "5000001").HasLostAccounts();
  };
  const Testing::ConsoleTexts console;
  EXPECT_FALSE(has_lost("int\tvolume\t1\n"));
  // The text breaks off in the middle of a name, so records may be missing, and the accounts count
  // as lost. The whole file above has none either, but nothing is missing from it.
  EXPECT_TRUE(has_lost("int\tvolume\t1\ntext\tqorvel_acc"));
}

TEST_F(AccountStoreTest, RecordsAreEqualByValue) {
  AccountDetails account = Account(1, 50);
  account.Metadata = {{"level", 3}};
  // The metadata makes no difference, and neither does a token time that is off by one. Off by
  // two, the records differ.
  EXPECT_EQ(account, Account(1, 51));
  EXPECT_NE(account, Account(1, 52));
  EXPECT_NE(account, Account(2, 50));
  // Even an empty user account differs from none at all.
  account.UserAccount.emplace();
  EXPECT_NE(account, Account(1, 50));
}

}  // namespace
}  // namespace Qorvel::Authentication
