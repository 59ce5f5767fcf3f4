/*
 * Connects a ServiceClient to a fake web, so that tests of the services need no network. A request
 * goes from the client through an EngineWebClient to FakeHttp, which records it and calls
 * Answer(). Members are built in the order of their declaration, so `http` must come before
 * `web_client`, and that before `client`.
 */
#pragma once

#include <gmock/gmock.h>
#include <map>
#include <memory>
#include <string>

#include "core/web/engine_web_client.h"
#include "services/service_client.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Qdk::Services {

/// For tests: a client of the services on an Android phone, and the web that it sees.
class ServicesFixture : public testing::Test {
 protected:
  class Phone final : public Core::Platform::DeviceInfoBase {
   public:
    Core::Platform::Platform Platform() const override { return Core::Platform::Platform::Android; }
    Core::Util::ClientId ClientId() const override { return Core::Util::ClientId::AndroidPhone; }
    std::string DeviceUniqueIdentifier() const override { return "phone 1"; }
  };

  // Has a token but leaves Expires at its default. The token is the same for all players, so tests
  // can look for its text in headers and logs.
  static Common::SharedSession Player(std::int64_t id) {
    return std::make_shared<Common::ServiceSession>(Common::ServiceSession{
        .Qid = Common::Qid(id), .PlayerId = Common::Pid(id), .Token = "s3cret"});
  }

  /// All answers are this one, unless a test takes over.
  virtual Engine::Task<Engine::HttpResponse> Answer(const Engine::HttpRequest&) {
    return Engine::Task<Engine::HttpResponse>::Done(answer);
  }

  // Something must have been sent before, as back() needs a list that isn't empty.
  const Engine::HttpRequest& LastRequest() const { return http->Requests().back(); }
  // A copy, so tests can use [] on it without changing what was recorded.
  std::map<std::string, std::string> LastHeaders() const {
    return {LastRequest().headers.begin(), LastRequest().headers.end()};
  }

  Testing::SteppedLoop main;
  Engine::HttpResponse answer{.status = 200, .body = "{}"};
  // Calls Answer() anew for each request, so the override of a derived fixture takes effect. The
  // lambda holds `this` and must not be called once the fixture is gone.
  const std::shared_ptr<Testing::FakeHttp> http = std::make_shared<Testing::FakeHttp>(
      [this](const Engine::HttpRequest& request) { return Answer(request); });
  const std::shared_ptr<Core::Platform::DeviceInfoBase> phone = std::make_shared<Phone>();
  const std::shared_ptr<Core::Net::WebClientBase> web_client =
      std::make_shared<Core::Net::EngineWebClient>(
          Core::Net::NetSettings{.DefaultTimeoutTimeSpan = Engine::Seconds{0}}, http);
  const std::shared_ptr<Common::ServiceClient> client = std::make_shared<Common::ServiceClient>(
      web_client,
      Common::ServicesSettings{.QorvelAppId = "5000001",
                               .QorvelServiceUrl = "https://services.example/"},
      phone);
};

}  // namespace Qorvel::Qdk::Services
