#pragma once

#include <filesystem>

#include "engine/storage/temporary_folder.h"

namespace Testing {

/// A fresh key and a certificate for 127.0.0.1 that nobody trusts unless told to.
class Certificate {
 public:
  Certificate();

  std::filesystem::path CertificateFile() const { return _folder.Path() / "certificate.pem"; }
  std::filesystem::path KeyFile() const { return _folder.Path() / "key.pem"; }

 private:
  const Engine::TemporaryFolder _folder;
};

}  // namespace Testing
