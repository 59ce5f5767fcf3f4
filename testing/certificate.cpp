#include "testing/certificate.h"

#include <system_error>

#include "engine/storage/files.h"

namespace Testing {

Certificate::Certificate()
    : Engine::Certificate(
          SelfSigned("IP:127.0.0.1", Engine::SystemClock().UtcNow() + std::chrono::days(1))) {
  if (const auto error = Engine::ReplaceFile(CertificateFile(), certificate)) {
    throw std::system_error(error);
  }
}

}  // namespace Testing
