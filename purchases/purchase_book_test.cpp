/*
 * Checks that requests written to disk find the purchases that the store tells of later. Book
 * opens a new book over the same two files each time, as a new launch would, so a lookup depends
 * on what the calls before it have saved, and the order of the lines in a test matters. Time comes
 * from a stepped clock, so that days pass at once.
 */
#include "purchases/purchase_book.h"

#include <gmock/gmock.h>

#include "engine/runtime/frame_loop.h"
#include "engine/storage/files.h"
#include "engine/storage/temporary_folder.h"

namespace Qorvel::Payments {
namespace {

using namespace std::chrono_literals;

class PurchaseBookTest : public testing::Test {
 protected:
  static PurchaseRequest Request(const std::string& product, const std::string& place) {
    PurchasableItem item;
    item.ProductCode = item.ProductId = product;
    return PurchaseRequest(item, {{"place", place}});
  }
  PurchaseBook Book(std::string store = "google_play") const {
    return PurchaseBook(KeptText::InFile(file),
                        KeptText::InFile(folder.Path() / "purchase_requests.json"),
                        std::move(store));
  }
  // The book is gone when this returns, and with it the player who waits. Only what is on disk is
  // left for the lookups.
  void Ask(PurchaseRequest request, std::string store = "google_play") const {
    PurchaseBook book = Book(std::move(store));
    book.Reach(*book.Want(std::move(request)), Stage::Asked);
  }
  /// What the next launch of the game knows of the purchase: the place where it was begun.
  std::string Find(const std::string& product, const std::string& token,
                   const std::string& order = "GPA.1") const {
    const auto found = Book().FindSold(
        {.ProductId = product, .TransactionId = order, .Token = token, .Time = clock.UtcNow()});
    // FindSold is expected to answer with a purchase even when nobody has asked for it. Such a
    // purchase has no request id, which gives "none" here.
    return found->KnownRequest() ? found->Request.Metadata.GetString("place") : "none";
  }

  // Members are built from top to bottom: the loop needs the clock and the random numbers, and the
  // path needs the folder, so this order has to stay.
  Engine::SteppedClock clock;
  Engine::Random random{1};
  const Engine::FrameLoop loop{clock, random};
  const Engine::TemporaryFolder folder;
  const std::filesystem::path file = folder.Path() / "requests.json";
};

TEST_F(PurchaseBookTest, BelongToOnePurchaseEach) {
  Ask(Request("coins", "lobby"));
  Ask(Request("coins", "shop"));
  Ask(Request("chest", "match"));
  // Two requests wait for coins, and the newer one is taken first.
  EXPECT_EQ(Find("coins", "t1", "GPA.0"), "shop");
  // The token decides, not the order: t1 comes with another order id, and must not use up the
  // request from the lobby.
  EXPECT_EQ(Find("coins", "t1", "GPA.1"), "shop");
  EXPECT_EQ(Find("coins", "t2", "GPA.2"), "lobby");
  // Both requests for coins have their purchases by now, and the one for the chest must not step
  // in.
  EXPECT_EQ(Find("coins", "t3", "GPA.3"), "none");
  EXPECT_EQ(Find("chest", "t4", "GPA.4"), "match");
}

TEST_F(PurchaseBookTest, TellWhichProductAReceiptIsFor) {
  Ask(Request("coins", "lobby"));
  Ask(Request("chest", "match"));
  const auto find = [&](const std::string& token) {
    return Book().FindSold({.Token = token, .Time = clock.UtcNow()})->Request.ProductId;
  };
  // The receipt names no product, so it gets the last request of all. The next token gets the one
  // before it, and t1 keeps what it had.
  EXPECT_EQ(find("t1"), "chest");
  EXPECT_EQ(find("t2"), "coins");
  EXPECT_EQ(find("t1"), "chest");
}

TEST_F(PurchaseBookTest, AreAnsweredByTheStoreThatWasAsked) {
  Ask(Request("coins", "lobby"), "amazon");
  EXPECT_EQ(Find("coins", "t1"), "none");
  Ask(Request("coins", "shop"));
  // The same token found no request a moment ago. That must not keep it from one that was made
  // since.
  EXPECT_EQ(Find("coins", "t1"), "shop");
  const auto found = Book("amazon").FindSold({.ProductId = "coins", .Token = "t2"});
  EXPECT_EQ(found->Request.Metadata.GetString("place"), "lobby");
}

TEST_F(PurchaseBookTest, AreForgottenAfterThirtyDaysUnlessThereIsAPurchase) {
  Ask(Request("coins", "lobby"));
  Ask(Request("chest", "shop"));
  clock.Advance(30 * 24h);
  // At thirty days sharp the request still counts. This lookup also gives it a purchase, which
  // keeps it beyond the limit, while the chest has none and is dropped two seconds later.
  EXPECT_EQ(Find("coins", "t1"), "lobby");
  clock.Advance(2s);
  EXPECT_EQ(Find("coins", "t1"), "lobby");
  EXPECT_EQ(Find("chest", "t2", "GPA.2"), "none");

  PurchaseBook book = Book();
  // Here the book stays open, so somebody still waits for this purchase, and 31 days don't remove
  // it when the next one is saved.
  const auto asked = book.Want(Request("coins", "lobby"));
  book.Reach(*asked, Stage::Asked);
  clock.Advance(31 * 24h);
  book.Reach(*book.Want(Request("chest", "shop")), Stage::Asked);
  EXPECT_THAT(book.Entries(), testing::Contains(asked)) << "the player may still be paying";
}

TEST_F(PurchaseBookTest, BelongToWhatWasBoughtAfterThem) {
  std::vector<StorePurchase> purchases;
  for (const char* payer : {"u-1", "u-2"}) {
    PurchaseRequest request = Request("coins", payer);
    request.Payer = payer;
    Ask(std::move(request));
    purchases.push_back({.ProductId = "coins", .Token = payer, .Time = clock.UtcNow()});
    // The requests begin at 0 s and 60 s, and both lookups come at 120 s. If the newest were taken
    // first, u-2 would get the purchase of u-1, so the times have to decide.
    clock.Advance(60s);
  }
  EXPECT_EQ(Book().FindSold(purchases[0])->Request.Payer, "u-1");
  EXPECT_EQ(Book().FindSold(purchases[1])->Request.Payer, "u-2");
}

TEST_F(PurchaseBookTest, BelongToTheAnswerOfTheStoreWhateverItsClockSays) {
  Ask(Request("coins", "lobby"));
  const auto earlier = clock.UtcNow();
  clock.Advance(60s);
  PurchaseBook book = Book();
  const auto asked = book.Want(Request("coins", "shop"));
  book.Reach(*asked, Stage::Asked);
  // By its time the purchase would belong to the lobby, which is a minute older than the shop. The
  // request that is passed in goes before that.
  EXPECT_EQ(book.FindSold({.ProductId = "coins", .Token = "t1", .Time = earlier}, asked), asked);
}

TEST_F(PurchaseBookTest, SurviveDamageAndComeFromOlderVersions) {
  const auto older = folder.Path() / "purchase_requests.json";
  // The number under "a" is no request, and must not cost the good one beside it.
  ASSERT_FALSE(Engine::ReplaceFile(file, R"({"passthroughData":{"a":5,"b":{"request_id":"b",)"
                                         R"("product_id":"coins","metadata":{"place":"lobby"},)"
                                         R"("item":{}}},"associated":{"b":"GPA.1"}})"));
  ASSERT_FALSE(Engine::ReplaceFile(
      older, R"([5,{"request_id":"c","product_id":"chest","start_time_8601":)"
             R"("2026-01-01T00:00:00.0000000Z","metadata":{"place":"shop"},)"
             R"("purchasable_item":{"product_code":"c","product_id":"chest"}}])"));
  EXPECT_EQ(Find("coins", "t1", "GPA.1"), "lobby");
  EXPECT_EQ(Find("chest", "t2", "GPA.2"), "shop");
  EXPECT_FALSE(std::filesystem::exists(older));

  ASSERT_FALSE(Engine::ReplaceFile(file, R"({"passthroughData":{"b":{"requ)"));
  EXPECT_EQ(Find("coins", "t1"), "none");

  std::filesystem::remove(file);
  // A folder with something in it stands where the file belongs, so the book can't be saved.
  std::filesystem::create_directories(file / "in the way");
  ASSERT_FALSE(Engine::ReplaceFile(older, "[]"));
  // Only the loading matters here, not what is found.
  Find("chest", "t2");
  EXPECT_TRUE(std::filesystem::exists(older)) << "until the new file is written";
}

}  // namespace
}  // namespace Qorvel::Payments
