#include "backend/services/repeated_answers.h"

#include <utility>

namespace Glintara::Servers {

using Engine::HttpRequest;
using Engine::HttpResponse;
using Engine::Seconds;

namespace {

constexpr Seconds Memory{10};

}  // namespace

std::optional<HttpResponse> RepeatedAnswers::Find(const HttpRequest& request, Seconds now) {
  std::erase_if(_given, [&](const auto& given) { return now - given.second.time > Memory; });
  const auto found = _given.find(KeyOf(request));
  if (found == _given.end() || !std::exchange(found->second.is_lost, false)) return {};
  return found->second.response;
}

void RepeatedAnswers::Keep(const HttpRequest& request, const HttpResponse& response, Seconds now) {
  _given[KeyOf(request)] = {response, now};
}

void RepeatedAnswers::NoteLoss(const HttpRequest& request) {
  const auto found = _given.find(KeyOf(request));
  if (found != _given.end()) found->second.is_lost = true;
}

std::string RepeatedAnswers::KeyOf(const HttpRequest& request) {
  std::string key = request.method + ' ' + request.url + '\n';
  for (const auto& [name, value] : request.headers) key += name + ':' + value + '\n';
  return key + request.body;
}

}  // namespace Glintara::Servers
