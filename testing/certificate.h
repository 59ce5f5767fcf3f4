#pragma once

#include <filesystem>

#include "engine/server/certificate.h"
#include "engine/storage/temporary_folder.h"

namespace Testing {

/// A fresh certificate, and a file with it for clients that are to trust it.
class Certificate : public Engine::Certificate {
 public:
  Certificate();

  std::filesystem::path CertificateFile() const { return _folder.Path() / "certificate.pem"; }

 private:
  const Engine::TemporaryFolder _folder;
};

}  // namespace Testing
