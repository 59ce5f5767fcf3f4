/*
 * Remembers answers for ten seconds under a hash of their request. An answer is handed out again
 * only if Keep stored it and NoteLoss then marked it; the same request is otherwise handled as a
 * new one.
 */
#include "backend/services/repeated_answers.h"

#include <string>
#include <utility>

#include "backend/services/web_call.h"
#include "core/values/crypto_util.h"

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
  // Taking the mark away lets a lost answer go out once. If that one gets lost too, NoteLoss has
  // to mark it again.
  if (found == _given.end() || !std::exchange(found->second.is_lost, false)) return {};
  return found->second.response;
}

void RepeatedAnswers::Keep(const HttpRequest& request, const HttpResponse& response, Seconds now) {
  // A newer answer replaces the old one and starts without the mark.
  _given[KeyOf(request)] = {response, now};
}

void RepeatedAnswers::NoteLoss(const HttpRequest& request) {
  const auto found = _given.find(KeyOf(request));
  if (found != _given.end()) found->second.is_lost = true;
}

RepeatedAnswers::Key RepeatedAnswers::KeyOf(const HttpRequest& request) {
  // Of all headers, only this one tells requests apart: others change with each new socket.
  const std::string player(WebCall{request, {}}.Header("Authorization"));
  return Qorvel::Core::Util::CryptoUtil::ComputeSHA256Hash(request.method + ' ' + request.url +
                                                           '\n' + player + '\n' + request.body);
}

}  // namespace Glintara::Servers
