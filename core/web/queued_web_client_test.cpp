/*
 * Runs the queue over a client whose requests end only when a test says so. The number of requests
 * that `WatchedClient` has recorded tells how many the queue has let through. The tests switch the
 * network status by hand and move time forward with `SteppedLoop`, so waits of several seconds
 * pass without real waiting. They cover order and limit, the wait for the network, and callbacks
 * that throw, destroy the client or queue more.
 */
#include "core/web/queued_web_client.h"

#include <gtest/gtest.h>

#include "core/web/web_client_no_op.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Core::Net {
namespace {

using namespace std::chrono_literals;

class WatchedClient final : public WebClientBase {
 public:
  std::vector<std::shared_ptr<WebRequestManual>> requests;

 protected:
  SharedRequest MakeRequest(std::shared_ptr<WebEvents> client_events) override {
    // `emplace_back` returns the stored pointer, so the test holds the very request that the queue
    // sends.
    return requests.emplace_back(std::make_shared<WebRequestManual>(std::move(client_events)));
  }
};

class QueuedWebClientTest : public testing::Test {
 protected:
  // The request is let go of on return. From then on only the queue keeps it alive.
  Engine::Task<WebResult> Send() {
    const auto request = client->CreateRequest(WebMethod::Put, "https://a.b/", "payload");
    request->Headers()["A"] = "b";
    return request->Send();
  }

  static std::string Message(const Engine::Task<WebResult>& sending) {
    return sending.Result().ErrorInfo()->Message();
  }

  Testing::SteppedLoop main;
  const std::shared_ptr<WatchedClient> inner = std::make_shared<WatchedClient>();
  const std::shared_ptr<NetStatus> status = std::make_shared<NetStatus>(inner, NetSettings());
  // Optional, so that a test can destroy the client in the middle of a call. It is declared last
  // because it is built from `inner` and `status`.
  std::optional<QueuedWebClient> client{std::in_place, inner, status,
                                        NetSettings{.DefaultProgressTimeoutTimeSpan = 7s}};
};

TEST_F(QueuedWebClientTest, SendsTenAtATimeInOrder) {
  status->SetIsOnline(true);
  std::vector<Engine::Task<WebResult>> sending;
  for (int i = 0; i < 12; ++i) sending.push_back(Send());
  // Of twelve requests two stay in line. The success of one lets the eleventh through, and the
  // failure of another the twelfth, since either outcome frees a slot.
  ASSERT_EQ(inner->requests.size(), 10u);
  EXPECT_EQ(inner->requests[0]->ToString(),
            "PUT https://a.b/  Payload: payload\nrequest.header: A = b\n");
  // The first time span is the default of `NetSettings`, the second the one set in the fixture.
  // Both have to reach the inner request.
  EXPECT_EQ(inner->requests[0]->TimeoutTimeSpan(), 15s);
  EXPECT_EQ(inner->requests[0]->ProgressTimeoutTimeSpan(), 7s);
  inner->requests[3]->SetSuccess(nullptr);
  EXPECT_TRUE(sending[3].Result().IsSuccessful());
  EXPECT_EQ(inner->requests.size(), 11u);
  inner->requests[0]->SetError(false, WebError::Status, "no");
  EXPECT_EQ(Message(sending[0]), "no");
  EXPECT_EQ(inner->requests.size(), 12u);
}

TEST_F(QueuedWebClientTest, WaitsForTheNetworkAndGivesUp) {
  const auto lost = Send();
  std::string heard;
  client->QueueDelayedRequest([&](bool failure) { heard += failure ? "failed " : "started "; });
  // Four seconds are within the patience of five, and the next one uses it up. The request and the
  // delayed callback then fail together.
  main.Frame(4s);
  EXPECT_FALSE(lost.IsCompleted());
  main.Frame(1s);
  EXPECT_EQ(Message(lost), "Purging all web requests: No Internet connection after 00:00:05");
  EXPECT_EQ(heard, "failed ");

  // The same client has to begin a second wait after the purge, and this time the network returns
  // before it ends.
  const auto saved = Send();
  client->QueueDelayedRequest([&](bool failure) { heard += failure ? "failed " : "started "; });
  status->SetIsOnline(true);
  main.loop.RunFrame();
  EXPECT_EQ(heard, "failed started ");
  inner->requests.at(0)->SetSuccess(nullptr);
  EXPECT_TRUE(saved.Result().IsSuccessful());
}

// Neither a throwing item nor a throwing listener may keep the two requests behind them from being
// sent.
TEST_F(QueuedWebClientTest, GoesOnWhateverOthersThrow) {
  status->SetIsOnline(true);
  client->QueueDelayedRequest([](bool) { throw std::runtime_error("broken"); });
  const auto broken =
      client->Events().OnRequestStarted([](auto&) { throw std::runtime_error("broken"); });
  Send();
  Send();
  EXPECT_EQ(inner->requests.size(), 2u);
}

TEST_F(QueuedWebClientTest, SendsARequestOnce) {
  status->SetIsOnline(true);
  const auto request = client->CreateRequest(WebMethod::Post, "https://a.b/buy", "x");
  const auto first = request->Send();
  EXPECT_EQ(Message(request->Send()), "sent");
  EXPECT_EQ(inner->requests.size(), 1u);
  inner->requests[0]->SetSuccess(nullptr);
  EXPECT_TRUE(first.Result().IsSuccessful());
}

TEST_F(QueuedWebClientTest, MayGoWhileItSends) {
  status->SetIsOnline(true);
  // The callback runs inside the call on the client it destroys. `Pump` holds the queue until its
  // loop has ended.
  client->QueueDelayedRequest([&](bool) { client.reset(); });
  EXPECT_FALSE(client);
}

// The first callback goes online in the middle of the purge. What it adds starts, while `lost`,
// which was in the old line, still fails.
TEST_F(QueuedWebClientTest, WhoeverHearsOfAFailureMayBringTheNetworkBackAndTryAgain) {
  std::string heard;
  client->QueueDelayedRequest([&](bool) {
    status->SetIsOnline(true);
    client->QueueDelayedRequest([&](bool failure) { heard += failure ? "failed " : "started "; });
  });
  const auto lost = Send();
  main.Frame(5s);
  EXPECT_EQ(heard, "started ");
  EXPECT_FALSE(lost.Result().IsSuccessful());
}

// Sends before, during and after the disposal, the second from the listener. None of the three may
// be left pending.
TEST_F(QueuedWebClientTest, NobodyWaitsForAStatusThatHasBeenDisposed) {
  std::vector<Engine::Task<WebResult>> sending{Send()};
  const auto leaving = status->OnConnectionUpdated([&] { sending.push_back(Send()); });
  status->Dispose();
  main.Frame();
  sending.push_back(Send());
  ASSERT_EQ(sending.size(), 3u);
  for (const auto& lost : sending) EXPECT_FALSE(lost.Result().IsSuccessful());
}

TEST_F(QueuedWebClientTest, HoldsOnlySoMany) {
  std::vector<Engine::Task<WebResult>> sending;
  // Offline nothing leaves the line, so `<=` makes 257 attempts: 256 fill it and the last is
  // refused.
  for (std::size_t i = 0; i <= QueuedWebClient::MaxRequestQueueSize; ++i) sending.push_back(Send());
  EXPECT_EQ(Message(sending.back()), "QueuedRequest is overflown");
  EXPECT_FALSE(client->QueueDelayedRequest([](bool) {}));
  EXPECT_FALSE(sending.front().IsCompleted());
}

}  // namespace
}  // namespace Qorvel::Core::Net
