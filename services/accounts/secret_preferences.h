#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "core/files/preferences.h"

namespace Qorvel::Authentication {

/// Preferences that nobody else can read or change: encrypted and authenticated with a random key,
/// which is in a file of its own. For the main thread.
class SecretPreferences {
 public:
  SecretPreferences(std::shared_ptr<Core::Util::Preferences> preferences,
                    std::filesystem::path key_file)
      : _preferences(std::move(preferences)), _key_file(std::move(key_file)) {}

  /// Also what an older version has left in the clear: that is encrypted at once. What can't be
  /// read is kept under another name.
  std::optional<std::string> Get(const std::string& key);
  /// Lasts when this returns. A failure is logged, and leaves what was there before.
  void Set(const std::string& key, std::string_view text);
  void Delete(const std::string& key);

  /// For text that turned out to make no sense: moves it out of the way, so that nothing is lost.
  void KeepAside(const std::string& key);

 private:
  /// None when there is no way to it; then nothing is read or written.
  const std::optional<std::string>& Key();

  const std::shared_ptr<Core::Util::Preferences> _preferences;
  const std::filesystem::path _key_file;
  std::optional<std::string> _key;
};

}  // namespace Qorvel::Authentication
