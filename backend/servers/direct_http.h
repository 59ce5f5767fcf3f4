#pragma once

#include <memory>
#include <utility>

#include "backend/servers/backend.h"
#include "engine/network/http.h"

namespace Glintara::Servers {

/// The real client's way to the web services in stepped time: no socket, any address, and an answer
/// within the call.
class DirectHttp final : public Engine::Http {
 public:
  explicit DirectHttp(Backend& backend) : _backend(backend) {}

  Engine::HttpCall Send(Engine::HttpRequest request) override {
    return {Engine::Task<Engine::HttpResponse>::Done(_backend.Answer(std::move(request))),
            std::make_shared<Engine::HttpCall::Progress>(),
            {}};
  }

 private:
  Backend& _backend;
};

}  // namespace Glintara::Servers
