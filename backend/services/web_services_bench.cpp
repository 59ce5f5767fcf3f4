/*
 * Times whole requests through WebServices::Answer, without a network: a known player's daily
 * bonus and the creation of an account. World, token and request are made before the loop, so they
 * aren't timed.
 */
#include <benchmark/benchmark.h>

#include "backend/services/web_services.h"

namespace Glintara::Servers {
namespace {

/// What a game asks from its start to the lobby.
void ARequestOfAPlayer(benchmark::State& state) {
  Engine::SteppedClock clock;
  Engine::Random random(1);
  World world(clock, random, {});
  WebServices services(world);
  const std::string token = world.tokens.Give(TokenKind::Web, 101, world.Now());
  const Engine::HttpRequest request{.url = "/game/daily_bonus",
                                    .headers = {{"Authorization", "Bearer " + token}}};
  // The clock isn't advanced, so after the first round these are repeats on the same day.
  for (auto _ : state) benchmark::DoNotOptimize(services.Answer(request));
}
BENCHMARK(ARequestOfAPlayer);

void ANewGuest(benchmark::State& state) {
  Engine::SteppedClock clock;
  Engine::Random random(1);
  World world(clock, random, {});
  WebServices services(world);
  const Engine::HttpRequest request{
      .method = "POST", .url = "/qis/v2/app/5000001/account/create", .body = "{}"};
  // All rounds share one world, so what one request stores is there for the next.
  for (auto _ : state) benchmark::DoNotOptimize(services.Answer(request));
}
BENCHMARK(ANewGuest);

}  // namespace
}  // namespace Glintara::Servers
