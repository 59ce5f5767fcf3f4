/*
 * Takes each HTTP request through steered faults, a limit on how many run at once, size checks and
 * unpacking to the router, and keeps the latest bodies so that they can be asked for. Answer
 * handles faults, losses and delays around CarryOut, which does the work. The world's mutex guards
 * the faults and the kept requests, and Answer doesn't hold it while CarryOut runs.
 */
#include "backend/services/web_services.h"

#include <thread>
#include <utility>

#include "engine/runtime/console.h"
#include "engine/server/http_server.h"
#include "services/gzip.h"

namespace Glintara::Servers {

using Engine::HttpRequest;
using Engine::HttpResponse;
using Qorvel::Qdk::Services::Common::Gunzip;

namespace {

constexpr std::size_t LargestUpload = Engine::HttpServer::LargestBody;
constexpr std::size_t MostRequests = 1000;

/// In bytes, unpacked. Most bodies are JSON, which takes many times its size in memory while it is
/// read. Only what a game has collected for long is large.
std::size_t LargestBody(std::string_view path) {
  if (path.starts_with("/uploads/")) return LargestUpload;
  if (path.starts_with("/track/") || path.starts_with("/log/")) return 2 * 1024 * 1024;
  return 256 * 1024;
}

std::string PathOf(const HttpRequest& request) {
  return request.url.substr(0, request.url.find('?'));
}

}  // namespace

WebServices::WebServices(World& world) : _world(world) {
  _router.Add("GET", "/", [](const WebCall&) { return Json(200, "{}"); });
  _identity.AddTo(_router);
  _game.AddTo(_router);
  _shop.AddTo(_router);
  _payments.AddTo(_router);
  _league.AddTo(_router);
  _reports.AddTo(_router);
  _legal.AddTo(_router);
}

HttpResponse WebServices::Answer(const HttpRequest& request) {
  std::unique_lock one_at_a_time(_world.mutex);
  Faults::Fault fault = _faults.Take(PathOf(request));
  // Let go before waiting for a place, as Remember and NoteLoss lock the same mutex later on.
  one_at_a_time.unlock();
  if (!fault.instead) {
    _places.acquire();
    fault.instead = CarryOut(request);
    _places.release();
  }
  HttpResponse response = *std::move(fault.instead);
  // Unless the fault brought its own answer, the request has been carried out by now and only the
  // answer is lost. The game is told, so that a repeat isn't booked twice.
  if (fault.loses_answer) {
    NoteLoss(request);
    response = LostAnswer();
  }
  // Sleeps without a place or the mutex, so a slow answer holds up nobody else.
  std::this_thread::sleep_for(fault.delay);
  return response;
}

HttpResponse WebServices::CarryOut(const HttpRequest& request) {
  const std::size_t largest_body = LargestBody(request.url);
  if (request.body.size() > largest_body) return Json(413, "{}");
  if (const auto packed = WebCall{request, {}}.Header("Content-Encoding"); packed == "gzip") {
    // Gets the same limit as the packed body, since a few packed bytes can unpack to very many.
    auto body = Gunzip(request.body, largest_body);
    if (!body) return Json(400, "{}");
    HttpRequest unpacked = request;
    unpacked.body = *std::move(body);
    // Without this the next round would unpack again. It goes by the value, so any other header
    // that says just "gzip" is dropped too.
    std::erase_if(unpacked.headers, [&](const auto& header) { return header.second == packed; });
    return CarryOut(unpacked);
  }
  // Comes after the checks, so bodies that are too large or can't be unpacked aren't kept, and
  // packed ones are kept unpacked.
  Remember(request);
  try {
    return _router.Answer(request);
  } catch (...) {
    Engine::Console::Exception(std::current_exception());
    return Json(500, "{}");
  }
}

void WebServices::Remember(const HttpRequest& request) {
  const std::scoped_lock one_at_a_time(_world.mutex);
  _requests.push_back({PathOf(request), request.body});
  _requests_size += request.body.size();
  // Drops the oldest until both limits hold. The sum counts bodies only, so it shrinks by just
  // what was added.
  while (_requests.size() > MostRequests || _requests_size > LargestUpload) {
    _requests_size -= _requests.front().body.size();
    _requests.pop_front();
  }
}

void WebServices::NoteLoss(const HttpRequest& request) {
  const std::scoped_lock one_at_a_time(_world.mutex);
  _game.NoteLoss(request);
}

std::vector<std::string> WebServices::Requests(std::string_view path) const {
  const std::scoped_lock one_at_a_time(_world.mutex);
  std::vector<std::string> bodies;
  for (const Request& request : _requests) {
    if (request.path == path) bodies.push_back(request.body);
  }
  return bodies;
}

std::vector<Telemetry::Event> WebServices::Events() const {
  return Telemetry::EventsIn(Requests("/track/events"));
}

bool WebServices::Steer(const std::vector<std::string>& words) {
  // The first part that knows the command ends the search.
  return _faults.Steer(words) || _game.Steer(words) || _shop.Steer(words);
}

}  // namespace Glintara::Servers
