#pragma once

#include <filesystem>
#include <memory>
#include <thread>

#include "engine/network/http.h"

namespace Engine {

/// Sends any number of requests at once, on one thread of its own. It talks http and https only,
/// follows redirects, and insists on a valid certificate.
class HttpClient final : public Http {
 public:
  /// `trusted_certificate` is a file with certificates to trust beside the system's own, or empty.
  explicit HttpClient(std::filesystem::path trusted_certificate = {});
  /// Cancels what is still on its way.
  ~HttpClient() override;

  HttpCall Send(HttpRequest request) override;

 private:
  class Transfers;

  const std::shared_ptr<Transfers> _transfers;
  std::jthread _thread;
};

}  // namespace Engine
