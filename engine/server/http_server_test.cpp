/*
 * Tests the server through real connections on this machine. Most requests come from an HttpClient
 * by way of Send, and Echo answers with what it was given; where a client has to be slow, silent
 * or unfinished, raw TcpStreams play it. This program also defines accept4 itself, so that a test
 * can let connections fail at the moment they are accepted. In the tests, what the server's
 * threads or the raw streams rely on is declared before them, because destruction runs in the
 * opposite order.
 */
#include "engine/server/http_server.h"

#include <atomic>
#include <cerrno>
#include <future>
#include <gtest/gtest.h>
#include <memory>
#include <openssl/pem.h>
#include <semaphore>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <thread>
#include <unistd.h>
#include <vector>

#include "engine/network/http_client.h"
#include "engine/network/tcp_stream.h"
#include "testing/wait.h"

namespace {

/// How many of the next clients have gone before the server can accept them.
std::atomic<int> gone_clients = 0;

}  // namespace

/// Takes the place of the system's function in this program.
extern "C" int accept4(int socket, sockaddr* address, socklen_t* size, int flags) {
  // Goes straight to the kernel: a call of accept4 here would only reach this function again.
  const auto client = static_cast<int>(::syscall(SYS_accept4, socket, address, size, flags));
  // Real failures pass through with the errno that syscall has set, and use up none of the gone
  // clients.
  if (client < 0 || gone_clients == 0) return client;
  --gone_clients;
  ::close(client);
  // Set after close, which may change errno itself. This is the error that accepting gives for a
  // connection that was broken off while it waited.
  errno = ECONNABORTED;
  return -1;
}

namespace Engine {
namespace {

// A request without a body gets its path back, so tests with and without a body can both see what
// arrived.
HttpResponse Echo(const HttpRequest& request) {
  return {.status = 200, .body = request.body.empty() ? request.url : request.body};
}

HttpResponse Send(HttpRequest request) {
  HttpClient client;
  // The client lives until the response is there, as Wait returns before the function ends.
  return Testing::Wait(client.Send(std::move(request)).Response());
}

TEST(HttpServer, RefusesWhatIsTooLargeOrBroken) {
  const HttpServer server(Echo);
  const auto post = [&](std::string body, const char* encoding) {
    return Send({.method = "POST",
                 .url = server.Url(),
                 .headers = {{"Content-Encoding", encoding}, {"Content-Type", "text/plain"}},
                 .body = std::move(body)});
  };
  constexpr std::size_t Largest = 8 * 1024 * 1024;
  // Three of the largest bodies in a row, since two at once are enough to turn others away: a
  // finished request must no longer count.
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(post(std::string(Largest, 'x'), "identity").body.size(), Largest);
  }
  EXPECT_EQ(post(std::string(Largest + 1, 'x'), "identity").status, 413);
  // The body claims to be gzip and can't be unpacked.
  EXPECT_EQ(post("no gzip", "gzip").status, 400);
  HttpRequest with_headers{.url = server.Url()};
  // 20 headers of 6000 bytes make about 120 kB. How they are refused is left open; they just
  // mustn't be answered like any other request.
  for (int i = 0; i < 20; ++i) with_headers.headers.emplace_back("X", std::string(6000, 'x'));
  EXPECT_NE(Send(with_headers).status, 200);
  // A long path alone is no reason to refuse: all 8001 characters have to come back.
  const std::string path = "/" + std::string(8000, 'x');
  EXPECT_EQ(Send({.url = server.Url() + path}).body, path);
}

TEST(HttpServer, WhoeverAsksForAPartGetsTheWholeAnswer) {
  const HttpServer server(Echo);
  // If the range were honoured, the answer would be 206 with the bytes 1 to 2, "wh".
  const auto answer = Send({.url = server.Url() + "/whole", .headers = {{"Range", "bytes=1-2"}}});
  EXPECT_EQ(answer.status, 200);
  EXPECT_EQ(answer.body, "/whole");
}

TEST(HttpServer, SlowClientsKeepNobodyOut) {
  NetworkThread network;
  std::vector<std::unique_ptr<TcpStream>> slow;
  const HttpServer server(Echo);  // ends while they are still there
  const int port = std::stoi(server.Url().substr(server.Url().rfind(':') + 1));
  for (int i = 0; i < 600; ++i) {
    Testing::Wait(
        slow.emplace_back(std::make_unique<TcpStream>(network))->Connect("127.0.0.1", port));
  }
  // One byte is enough to count as speaking, so these clients leave the silent ones, though none
  // of their requests ever gets complete.
  for (const auto& one : slow) one->Write("x");
  std::this_thread::sleep_for(std::chrono::milliseconds(500));  // each thread has a client now
  HttpClient client;
  const auto call = client.Send({.url = server.Url() + "/here", .timeout = Seconds(20)});
  // The slow clients go on sending a byte every 100 ms, so that they stay slow without falling
  // silent while the call waits for its turn.
  while (!call.Response().IsCompleted()) {
    for (const auto& one : slow) one->Write("x");
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  }
  EXPECT_EQ(call.Response().Result().body, "/here");
}

TEST(HttpServer, WhoeverComesWhileMuchArrivesHearsToTryAgain) {
  std::counting_semaphore arrived(0);
  std::promise<void> end;
  // The future is shared because the answer runs on two threads at once, and because a
  // std::function must be copyable.
  const HttpServer server([&, ended = end.get_future().share()](const HttpRequest&) {
    arrived.release();
    ended.wait();
    return HttpResponse{.status = 200};
  });
  const auto post = [&](std::size_t size) {
    return HttpRequest{.method = "POST", .url = server.Url(), .body = std::string(size, 'x')};
  };
  HttpClient client;
  const auto first = client.Send(post(HttpServer::LargestBody));
  const auto second = client.Send(post(HttpServer::LargestBody));
  // Acquired twice, once for each large request. After that both bodies have arrived in full, 16
  // MiB together, and stay in use until `end` is set.
  arrived.acquire();
  arrived.acquire();
  EXPECT_EQ(Send(post(1'000'000)).status, 503);
  // Must come before the waits below, as both answers are held until then.
  end.set_value();
  EXPECT_EQ(Testing::Wait(first.Response()).status, 200);
  EXPECT_EQ(Testing::Wait(second.Response()).status, 200);
}

TEST(HttpServer, WhoeverHoldsBackTheEndOfMuchIsSentAwaySoon) {
  const HttpServer server(Echo);
  const int port = std::stoi(server.Url().substr(server.Url().rfind(':') + 1));
  NetworkThread network;
  std::vector<std::unique_ptr<TcpStream>> strangers;
  for (int i = 0; i < 3; ++i) {
    TcpStream& stranger = *strangers.emplace_back(std::make_unique<TcpStream>(network));
    Testing::Wait(stranger.Connect("127.0.0.1", port));
    // One byte less than the header announces: 8388607 of 8388608. The server has nearly
    // everything in memory and still can't answer.
    constexpr std::size_t Most = HttpServer::LargestBody - 1;
    stranger.Write("POST / HTTP/1.1\r\nContent-Length: " + std::to_string(Most + 1) + "\r\n\r\n" +
                   std::string(Most, 'x'));
  }
  // By now the server must have let go of the three unfinished bodies, or the next request would
  // be turned away.
  std::this_thread::sleep_for(std::chrono::seconds(2));
  const std::string body(1024 * 1024, 'x');
  EXPECT_EQ(Send({.method = "POST", .url = server.Url(), .body = body}).status, 200);
}

TEST(HttpServer, SilentClientsTakeNoThread) {
  NetworkThread network;
  std::vector<std::unique_ptr<TcpStream>> silent;
  const HttpServer server(Echo);
  const int port = std::stoi(server.Url().substr(server.Url().rfind(':') + 1));
  for (int i = 0; i < 600; ++i) {
    Testing::Wait(
        silent.emplace_back(std::make_unique<TcpStream>(network))->Connect("127.0.0.1", port));
  }
  HttpClient client;
  // The timeout is far shorter than the 30 s for which silent clients may stay, so the call can't
  // succeed just because they were closed in the meantime.
  const auto call = client.Send({.url = server.Url() + "/here", .timeout = Seconds(2)});
  EXPECT_EQ(Testing::Wait(call.Response()).body, "/here");
}

TEST(HttpServer, OutlivesClientsThatCannotBeAccepted) {
  const HttpServer server(Echo);
  // The loop sends requests until accept4 has dropped two connections; what becomes of those
  // requests doesn't matter. The one after it shows that the server still accepts.
  gone_clients = 2;
  while (gone_clients > 0) Send({.url = server.Url() + "/gone"});
  EXPECT_EQ(Send({.url = server.Url() + "/here"}).body, "/here");
}

TEST(HttpServer, ItsCertificateOutlivesAClockThatIsSetBack) {
  constexpr std::chrono::sys_days End = std::chrono::January / 1 / 2040;
  const auto made = Certificate::SelfSigned("IP:127.0.0.1", End);
  EXPECT_TRUE(made.IsValidAt(End - std::chrono::days(1)));
  EXPECT_FALSE(made.IsValidAt(End + std::chrono::days(1)));
  // The BIO reads from the text in `made` without copying it, so `made` has to outlive it.
  const std::unique_ptr<BIO, decltype(&BIO_free_all)> pem(
      BIO_new_mem_buf(made.certificate.data(), static_cast<int>(made.certificate.size())),
      BIO_free_all);
  const std::unique_ptr<X509, decltype(&X509_free)> read(
      PEM_read_bio_X509(pem.get(), nullptr, nullptr, nullptr), X509_free);
  std::time_t long_ago = 1'000'000'000;  // 2001
  // The comparison gives 0 when it fails, so a result below 0 also shows that the time could be
  // read.
  EXPECT_LT(X509_cmp_time(X509_get0_notBefore(read.get()), &long_ago), 0);
}

// The empty response breaks the connection off, which the client sees as an error and the server
// reports through on_lost.
TEST(HttpServer, TellsOfAnswersThatGotLost) {
  std::promise<std::string> lost;
  const HttpServer server(
      [](const HttpRequest&) { return HttpResponse(); },
      {.on_lost = [&](const HttpRequest& request) { lost.set_value(request.url); }});
  const HttpResponse response = Send({.url = server.Url() + "/here"});
  EXPECT_EQ(response.error, "The network connection was lost.");
  // Waits until on_lost has run on a server thread. A second call of it would throw, as a promise
  // takes only one value.
  EXPECT_EQ(lost.get_future().get(), "/here");
}

TEST(HttpServer, HasItsPortForItself) {
  const HttpServer server(Echo);
  const int port = std::stoi(server.Url().substr(server.Url().rfind(':') + 1));
  // Asks for a port that is in use and must get another. The different statuses show which of the
  // two servers has answered.
  const HttpServer other([](const HttpRequest&) { return HttpResponse{.status = 404}; },
                         {.port = port});
  EXPECT_EQ(Send({.url = server.Url()}).status, 200);
  EXPECT_EQ(Send({.url = other.Url()}).status, 404);
}

}  // namespace
}  // namespace Engine
