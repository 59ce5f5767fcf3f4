#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/network/http.h"

namespace Testing {

/// The web without a network: `answer` is asked at once, and may take its time with a task of its
/// own.
class FakeHttp final : public Engine::Http {
 public:
  using Answer = std::function<Engine::Task<Engine::HttpResponse>(const Engine::HttpRequest&)>;

  explicit FakeHttp(Answer answer) : _answer(std::move(answer)) {}
  explicit FakeHttp(Engine::HttpResponse response)
      : FakeHttp([response = std::move(response)](const Engine::HttpRequest&) {
          return Engine::Task<Engine::HttpResponse>::Done(response);
        }) {}

  Engine::HttpCall Send(Engine::HttpRequest request) override {
    _requests.push_back(std::move(request));
    return {_answer(_requests.back()), std::make_shared<Engine::HttpCall::Progress>(), {}};
  }

  const std::vector<Engine::HttpRequest>& Requests() const { return _requests; }

 private:
  const Answer _answer;
  std::vector<Engine::HttpRequest> _requests;
};

}  // namespace Testing
