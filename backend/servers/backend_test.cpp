#include "backend/servers/backend.h"

#include <gmock/gmock.h>

#include "engine/network/http_client.h"
#include "engine/storage/temporary_folder.h"
#include "testing/wait.h"

namespace Glintara::Servers {
namespace {

TEST(Backend, IsThereForWhoeverTrustsItsCertificate) {
  const Engine::TemporaryFolder folder;
  Engine::SteppedClock clock;
  Engine::Random random(7);
  Backend backend(clock, random, {.Store = folder.Path() / "backend.sqlite"});
  backend.Listen();
  Engine::HttpClient client(folder.Path() / "certificate.pem");
  const auto ask = [&](const char* path) {
    return Testing::Wait(client.Send({.url = backend.Url() + path}).Response());
  };
  EXPECT_EQ(ask("/").body, "{}");
  EXPECT_EQ(ask("/unknown").status, 404);
}

}  // namespace
}  // namespace Glintara::Servers
