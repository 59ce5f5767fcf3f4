#include <benchmark/benchmark.h>

#include "core/web/engine_web_client.h"
#include "services/service_client.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Qdk::Services::Common {
namespace {

/// An answer of 1 MB, from the network to values.
void LargeAnswer(benchmark::State& state) {
  std::string body = R"({"data":[)";
  while (body.size() < 1'000'000) {
    body += R"({"experiment":"all_games_mmp_config","variant":"default","n":12.5,"on":true},)";
  }
  body += "{}]}";
  Testing::SteppedLoop main;
  const auto client = std::make_shared<ServiceClient>(
      std::make_shared<Core::Net::EngineWebClient>(
          Core::Net::NetSettings{},
          std::make_shared<Testing::FakeHttp>(Engine::HttpResponse{.status = 200, .body = body})),
      ServicesSettings{.QorvelServiceUrl = "https://services.example/"},
      std::make_shared<Core::Platform::DeviceInfoBase>());
  for (auto _ : state) {
    const auto reply = client->RequestJson({.Uri = "x"});
    benchmark::DoNotOptimize(reply.Result().ResponseValue().Count());
  }
}
BENCHMARK(LargeAnswer)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qorvel::Qdk::Services::Common
