#pragma once

#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "engine/device/shared_tokens.h"

namespace Qorvel::Authentication {

/// A folder of this machine in the place of the phone's library: encrypted, the user's own, and
/// safe to be used by several games at once.
class LocalSharedTokens final : public Engine::SharedTokens {
 public:
  explicit LocalSharedTokens(std::filesystem::path folder) : _folder(std::move(folder)) {}

  std::vector<std::string> Get() override;
  void Save(const std::string& token) override;
  void Delete(std::int64_t person) override;
  void DeleteAll() override;

 private:
  /// Calls `use` with the records, while no other game changes them.
  void Open(auto use) const;

  const std::filesystem::path _folder;
};

}  // namespace Qorvel::Authentication
