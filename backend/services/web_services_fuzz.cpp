#include <cstdint>
#include <cstdlib>
#include <optional>
#include <string_view>

#include "backend/services/web_services.h"
#include "engine/runtime/plain_text.h"

using namespace Glintara::Servers;

namespace {

/// All that the first players of a new store own.
std::string Belongings(World& world) {
  std::string all;
  for (const Player& player : world.database.Read<Player>("player WHERE user_uid < 1000")) {
    all += Qorvel::ToJson(player);
    for (const Stock& stock : world.players.Boosters(player.Id)) all += Qorvel::ToJson(stock);
  }
  return all;
}

struct Servers {
  Engine::SteppedClock clock;
  Engine::Random random{1};
  World world{clock, random, {}};
  WebServices services{world};
  const std::string belongings = Belongings(world);
};

}  // namespace

/// The bytes are a request: lines with the method, the address and headers, an empty line, and the
/// body. They can't hold a valid token, so they must not change what players own.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  constexpr int Lifetime = 2000;
  static std::optional<Servers> servers;
  static int count = 0;
  if (count++ % Lifetime == 0) servers.emplace();

  std::string_view text(reinterpret_cast<const char*>(data), size);
  Engine::HttpRequest request;
  request.method = Engine::TakeUntil(text, "\n");
  request.url = Engine::TakeUntil(text, "\n");
  for (auto line = Engine::TakeUntil(text, "\n"); !line.empty();
       line = Engine::TakeUntil(text, "\n")) {
    const auto name = Engine::TakeUntil(line, ": ");
    request.headers.emplace_back(name, line);
  }
  request.body = text;
  const auto response = servers->services.Answer(request);
  if (response.status == 500 || servers->belongings != Belongings(servers->world)) std::abort();
  return 0;
}
