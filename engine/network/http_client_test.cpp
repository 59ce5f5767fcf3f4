/*
 * Runs HttpClient against real servers on the same machine. HttpServer answers the well-formed
 * exchanges, while TcpPeer writes raw bytes, stays silent or breaks off where a test needs that.
 * Latches put the test, the client's thread and the server's in a fixed order, so that no test has
 * to sleep. Tests with the fixture share its stepped clock; those without it need a client whose
 * life they control, or time that passes by itself.
 */
#include "engine/network/http_client.h"

#include <asio/read_until.hpp>
#include <asio/write.hpp>
#include <gmock/gmock.h>
#include <latch>
#include <memory>
#include <utility>

#include "engine/server/http_server.h"
#include "testing/certificate.h"
#include "testing/tcp_peer.h"
#include "testing/wait.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;
using asio::ip::tcp;
using testing::AllOf;
using testing::HasSubstr;
using testing::StartsWith;
using Testing::TcpPeer;

// Gives each test a client of its own whose timeouts run out only when the test advances the
// clock.
class HttpClientTest : public testing::Test {
 protected:
  HttpResponse Get(std::string url) { return Send({.url = std::move(url)}); }
  HttpResponse Send(HttpRequest request) {
    // The HttpCall is a temporary that lives until the end of this statement, so Wait is over
    // before it goes. Stored as a bare task instead, the request would be given up at once.
    return Testing::Wait(client.Send(std::move(request)).Response());
  }

  // Members are destroyed from the last to the first: the client goes before the clock that its
  // timers use.
  SteppedClock clock;
  MakeCurrent<Clock> current_clock{clock};
  HttpClient client;
};

// Reads up to the blank line that ends the headers. It blocks until that line comes and throws
// when the connection closes first, which is why a second call serves to hold a silent connection
// open.
void ReadRequest(tcp::socket& socket) {
  std::string request;
  asio::read_until(socket, asio::dynamic_buffer(request), "\r\n\r\n");
}

TEST_F(HttpClientTest, CarriesEveryPartOfAnExchange) {
  const HttpServer server([](const HttpRequest& request) {
    std::string seen = request.method + " " + request.url + " " + request.body;
    for (const auto& [name, value] : request.headers) {
      // Curl adds headers of its own, such as Host and Accept; only those that the test sends are
      // echoed.
      if (name.starts_with("X-") || name == "Content-Type") seen += " " + name + "=" + value;
    }
    return HttpResponse{.status = 201, .headers = {{"X-Answer", "yes"}}, .body = seen};
  });
  // POST is the method that curl sends by itself when there is a body; the others replace its
  // name, so both ways through SetMethod are taken.
  for (const char* method : {"POST", "PUT", "PATCH", "DELETE"}) {
    const auto response = Send({.method = method,
                                .url = server.Url() + "/path?a=b",
                                .headers = {{"Content-Type", "text/x"}, {"X-Name", "value"}},
                                .body = "body"});
    EXPECT_EQ(response.status, 201);
    EXPECT_EQ(response.error, "");
    EXPECT_EQ(response.headers.at("X-Answer"), "yes");
    EXPECT_EQ(response.body,
              method + std::string(" /path?a=b body Content-Type=text/x X-Name=value"));
  }
  EXPECT_EQ(Get(server.Url()).body, "GET / ");
  // Nothing follows the last blank: a POST without a type of its own must not get the Content-Type
  // that curl would add.
  EXPECT_EQ(Send({.method = "POST", .url = server.Url()}).body, "POST / ");
}

TEST_F(HttpClientTest, AnErrorStatusKeepsItsBody) {
  const HttpServer server([](const HttpRequest&) {
    return HttpResponse{.status = 404, .headers = {}, .body = "no such player"};
  });
  const auto response = Get(server.Url());
  EXPECT_EQ(response.status, 404);
  EXPECT_EQ(response.body, "no such player");
  // An answer of 400 or more reports its status line as the error, but is otherwise a complete
  // response.
  EXPECT_EQ(response.error, "HTTP/1.1 404 Not Found");
}

TEST_F(HttpClientTest, SaysWhyThereIsNoConnection) {
  // Port 1 normally has no listener, so the system refuses the connection at once.
  const std::string refused = "http://127.0.0.1:1/";
  EXPECT_EQ(Get(refused).error, "Cannot connect to destination host");
  // Names that end in ".invalid" are reserved and never resolve.
  EXPECT_EQ(Get("http://nowhere.invalid/").error, "Could not resolve host: nowhere.invalid");
  // Curl refuses the scheme before it opens anything, as only http and https are allowed.
  EXPECT_THAT(Get("file:///etc/hostname").error, StartsWith("Protocol \"file\" not supported"));
  EXPECT_EQ(Get(refused).status, 0);
}

TEST_F(HttpClientTest, ABrokenAnswerIsALostConnection) {
  // The first answer ends without a single byte, the second promises 100 bytes and sends 4. Curl
  // has a different error code for each, and both must lead to the same words.
  for (const std::string answer : {"", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf"}) {
    const TcpPeer peer([&](tcp::socket& socket) {
      ReadRequest(socket);
      asio::write(socket, asio::buffer(answer));
    });
    EXPECT_EQ(Get(peer.Url()).error, "The network connection was lost.") << answer;
  }
}

TEST_F(HttpClientTest, TimesOutByTheClock) {
  std::latch has_arrived(1);
  const TcpPeer silent([&](tcp::socket& socket) {
    ReadRequest(socket);
    has_arrived.count_down();
    ReadRequest(socket);  // until the client gives up
  });
  const auto call = client.Send({.url = silent.Url(), .timeout = 15s});
  // Send has already set the timer when it returns. Waiting here makes sure that the request is
  // really on its way when the time runs out.
  has_arrived.wait();
  clock.Advance(14s);
  // 14 of the 15 seconds have passed; the next step reaches the limit exactly.
  EXPECT_FALSE(call.Response().IsCompleted());
  clock.Advance(1s);
  EXPECT_EQ(Testing::Wait(call.Response()).error, "Request timeout");
}

TEST_F(HttpClientTest, ARequestIsGivenUpWithItsCall) {
  std::latch has_arrived(1);
  std::latch has_ended(1);
  const TcpPeer silent([&](tcp::socket& socket) {
    ReadRequest(socket);
    has_arrived.count_down();
    std::error_code closed;
    char byte;
    // Blocks until the client closes the connection. With an error code it returns instead of
    // throwing, so the latch is counted down in any case.
    socket.read_some(asio::buffer(&byte, 1), closed);
    has_ended.count_down();
  });
  // The task is copied out before `call` is destroyed at the end of the lambda. The copy still
  // sees how the request ends, but doesn't keep it going.
  const auto response = [&] {
    const auto call = client.Send({.url = silent.Url()});
    has_arrived.wait();
    return call.Response();
  }();
  EXPECT_THROW(Testing::Wait(response), TaskCancelled);
  // Not only the task must end, the connection must be closed, too.
  has_ended.wait();
}

TEST_F(HttpClientTest, TrustsOnlyValidCertificates) {
  const Testing::Certificate certificate;
  const HttpServer server([](const HttpRequest&) { return HttpResponse{.status = 200}; },
                          {.certificate = certificate});
  // The fixture's client knows only the system's certificates, so this one is refused before any
  // HTTP is spoken and the status stays 0.
  const auto response = Get(server.Url());
  EXPECT_EQ(response.status, 0);
  EXPECT_THAT(response.error, AllOf(StartsWith("-1200,"), HasSubstr("certificate")));

  HttpClient knowing(certificate.CertificateFile());
  EXPECT_EQ(Testing::Wait(knowing.Send({.url = server.Url()}).Response()).status, 200);
  // The same server under a name that its certificate doesn't cover. The port is kept by cutting
  // the address at its last colon.
  const auto other_name = "https://localhost" + server.Url().substr(server.Url().rfind(':'));
  EXPECT_THAT(Testing::Wait(knowing.Send({.url = other_name}).Response()).error,
              StartsWith("-1200,"));
}

TEST_F(HttpClientTest, FollowsRedirectsToTheWebOnly) {
  const HttpServer server([](const HttpRequest& request) {
    // Each page but "/end" answers 302 and carries X-Page, a mark by which the test can tell
    // whether headers of a redirect leak into the final response.
    HttpResponse response{.status = 302, .headers = {{"X-Page", request.url}}};
    if (request.url == "/safe") response.headers["Location"] = "/end";
    if (request.url == "/round") response.headers["Location"] = "/round";
    if (request.url == "/file") response.headers["Location"] = "file:///etc/hostname";
    if (request.url == "/end") response = {.status = 200, .body = request.method};
    return response;
  });
  const auto followed = Send({.method = "POST", .url = server.Url() + "/safe", .body = "x"});
  EXPECT_EQ(followed.status, 200);
  // After a 302, a POST goes on as a GET without its body.
  EXPECT_EQ(followed.body, "GET");
  // "/end" replaces the whole response and has no X-Page. Finding it here would mean that the
  // headers of the first answer were kept.
  EXPECT_FALSE(followed.headers.contains("X-Page"));

  const auto refused = Get(server.Url() + "/file");
  // A refused redirect is itself the final answer: it keeps its status, and the empty body shows
  // that the file wasn't read.
  EXPECT_EQ(refused.status, 302);
  EXPECT_EQ(refused.body, "");
  EXPECT_EQ(refused.error, "A redirect that can't be followed.");
  // This page leads to itself, so the limit on the number of redirects must end it.
  EXPECT_EQ(Get(server.Url() + "/round").error, "A redirect that can't be followed.");
}

TEST_F(HttpClientTest, ARedirectTakesBodyAndHeadersToTheSameServerOnly) {
  // Tells which parts of the request have arrived; serves as the final page on both servers.
  const auto tell = [](const HttpRequest& request) {
    std::string seen = request.method + " " + request.body;
    for (const auto& [name, value] : request.headers) {
      if (name == "Authorization" || name == "X-Session") seen += " " + name;
    }
    return HttpResponse{.status = 200, .body = seen};
  };
  const HttpServer other(tell);
  const auto redirect = [&](const HttpRequest& request) {
    if (request.url == "/end") return tell(request);
    const std::string target = request.url == "/same" ? "/end" : other.Url();
    // Unlike 302, a 307 keeps method and body, so whatever is missing at the end was dropped
    // because of the change of server.
    return HttpResponse{.status = 307, .headers = {{"Location", target}}};
  };
  const Testing::Certificate certificate;
  const HttpServer plain(redirect);
  const HttpServer secure(redirect, {.certificate = certificate});
  HttpClient knowing(certificate.CertificateFile());
  const auto post = [&](std::string url) {
    return Testing::Wait(knowing
                             .Send({.method = "POST",
                                    .url = std::move(url),
                                    .headers = {{"Authorization", "Bearer x"}, {"X-Session", "y"}},
                                    .body = "body"})
                             .Response());
  };
  EXPECT_EQ(post(plain.Url() + "/same").body, "POST body Authorization X-Session");
  EXPECT_EQ(post(secure.Url() + "/same").body, "POST body Authorization X-Session");
  // The method survives, but the body and both headers stay behind, X-Session as well as the
  // well-known Authorization.
  EXPECT_EQ(post(plain.Url() + "/other").body, "POST ");
  // The other server speaks plain http, and a redirect from https to http is not followed at all.
  const auto refused = post(secure.Url() + "/other");
  EXPECT_EQ(refused.body, "");
  EXPECT_EQ(refused.error, "A redirect that can't be followed.");
}

TEST_F(HttpClientTest, AnEndlessAnswerIsGivenUp) {
  const TcpPeer endless([&](tcp::socket& socket) {
    ReadRequest(socket);
    // Without a Content-Length, the client can't know the size beforehand and has to count what
    // arrives.
    asio::write(socket, asio::buffer(std::string("HTTP/1.1 200 OK\r\n\r\n")));
    // 640 such pieces make 64,000,000 bytes. The loop below ends when the client closes the
    // connection and the write throws.
    const std::string more(100'000, 'x');
    while (true) asio::write(socket, asio::buffer(more));
  });
  const auto response = Get(endless.Url());
  EXPECT_EQ(response.error, "The answer is too large.");
  EXPECT_LE(response.body.size(), 64'000'000u);
}

TEST_F(HttpClientTest, HeadersCantSmuggleOthersIn) {
  std::atomic<int> requests = 0;
  const HttpServer server([&](const HttpRequest&) {
    ++requests;
    return HttpResponse{.status = 200};
  });
  // In turn: a line break in the value, a zero byte that would cut the line short, a line break in
  // the name, a colon in the name, and no name at all. The length 3 keeps the zero byte from
  // ending the string here already.
  const std::vector<std::pair<std::string, std::string>> headers = {
      {"X-Name", "a\r\nX-Other: b"},
      {"X-Name", std::string("a\0b", 3)},
      {"X-Name\n", "a"},
      {"X-Name: a", "b"},
      {"", "a"},
  };
  for (const auto& header : headers) {
    EXPECT_EQ(Send({.url = server.Url(), .headers = {header}}).error,
              "A header of the request is malformed.");
  }
  // Each Send has been waited for, so a request that got through would have been counted by now.
  EXPECT_EQ(requests, 0);
}

TEST_F(HttpClientTest, ReportsProgress) {
  std::latch may_end(1);
  const TcpPeer peer([&](tcp::socket& socket) {
    ReadRequest(socket);
    asio::write(socket,
                asio::buffer(std::string("HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nha")));
    // Holds back the second half, so that progress rests at 2 of 4 bytes while the test looks at
    // it.
    may_end.wait();
    asio::write(socket, asio::buffer(std::string("lf")));
  });
  const auto call = client.Send({.method = "POST", .url = peer.Url(), .body = "x"});
  while (call.DownloadProgress() == 0) std::this_thread::yield();
  // 2 / 4 has an exact float, so comparing for equality is fine.
  EXPECT_EQ(call.DownloadProgress(), 0.5f);
  EXPECT_EQ(call.UploadProgress(), 1);
  may_end.count_down();
  EXPECT_EQ(Testing::Wait(call.Response()).body, "half");
  EXPECT_EQ(call.DownloadProgress(), 1);
}

TEST_F(HttpClientTest, ManyRequestsAtOnceAllArrive) {
  const auto answer = [](const HttpRequest& request) {
    return HttpResponse{.status = 200, .body = request.url};
  };
  const Testing::Certificate certificate;
  const HttpServer plain(answer);
  const HttpServer secure(answer, {.certificate = certificate});
  HttpClient knowing(certificate.CertificateFile());
  // Secure ones cost much more: on a busy machine, the server would lose patience with as many.
  for (const auto& [server, count] : {std::pair(&plain, 200), std::pair(&secure, 30)}) {
    // Keeps the calls alive while the rest are sent; a call that is destroyed gives its request
    // up.
    std::vector<HttpCall> calls;
    for (int i = 0; i < count; ++i) {
      calls.push_back(knowing.Send({.url = server->Url() + "/" + std::to_string(i)}));
    }
    for (int i = 0; i < count; ++i) {
      const auto response = Testing::Wait(calls[static_cast<std::size_t>(i)].Response());
      // Each answer repeats its own path, so answers that were mixed up would show, too.
      EXPECT_EQ(response.body, "/" + std::to_string(i)) << response.error;
    }
  }
}

TEST(HttpClient, EvenTheShortestTimeRunsOut) {
  const TcpPeer silent([](tcp::socket& socket) {
    ReadRequest(socket);
    ReadRequest(socket);  // until the client gives up
  });
  HttpClient client;
  // Whether a timer of 1ns fires before its transfer is listed is a matter of chance, hence the
  // many rounds. If the client missed such a timer, Wait would never return, since the peer stays
  // silent.
  for (int i = 0; i < 1000; ++i) {
    const auto call = client.Send({.url = silent.Url(), .timeout = 1ns});
    ASSERT_EQ(Testing::Wait(call.Response()).error, "Request timeout");
  }
}

TEST(HttpClient, MayGoOnItsOwnThread) {
  std::latch is_awaited(1);
  std::latch is_gone(1);
  const HttpServer server([&](const HttpRequest&) {
    // Holds the answer back until the continuation is in place. Otherwise the task might be
    // complete already, and the continuation would not run on the client's thread.
    is_awaited.wait();
    return HttpResponse{.status = 200};
  });
  auto client = std::make_shared<HttpClient>();
  const auto call = client->Send({.url = server.Url()});
  call.Response().Then([&is_gone, client = std::move(client)](const auto&) mutable {
    // Drops the last reference, so the destructor runs on the client's own thread and must not
    // join it.
    client.reset();
    is_gone.count_down();
  });
  is_awaited.count_down();
  // The continuation uses the latch, which therefore has to outlive it.
  is_gone.wait();
}

TEST(HttpClient, LeavesNobodyWaitingWhenItGoes) {
  const TcpPeer silent([](tcp::socket& socket) {
    ReadRequest(socket);
    ReadRequest(socket);
  });
  std::vector<HttpCall> calls;
  {
    HttpClient client;
    for (int i = 0; i < 10; ++i) {
      // With an hour to go, no timeout can be what ends these requests.
      calls.push_back(client.Send({.url = silent.Url(), .timeout = 1h}));
    }
  }
  // The calls are still held, so only the client's end can have cancelled them. There is no Wait:
  // it must have happened before the destructor returned.
  for (const auto& call : calls) EXPECT_TRUE(call.Response().IsCancelled());
}

}  // namespace
}  // namespace Engine
