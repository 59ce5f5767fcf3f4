#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "core/files/preferences.h"

namespace Qorvel::Authentication {

/// Encrypted preferences. Their key is random and has a file of its own. For the main thread.
class SecretPreferences {
 public:
  SecretPreferences(std::shared_ptr<Core::Util::Preferences> preferences,
                    std::filesystem::path key_file)
      : _preferences(std::move(preferences)), _key_file(std::move(key_file)) {}
  ~SecretPreferences() { KeepKey(); }
  SecretPreferences(const SecretPreferences&) = delete;
  SecretPreferences& operator=(const SecretPreferences&) = delete;

  /// Also reads plain texts of older versions, and encrypts them at once. A text that cannot be
  /// decrypted is kept under another name.
  std::optional<std::string> Get(const std::string& key);
  /// Saves at once, on a worker. A failure is logged.
  void Set(const std::string& key, std::string_view text);
  void Delete(const std::string& key);

  /// Whether there was a text that can't be read now, and perhaps never again.
  bool HasLost(const std::string& key);

  /// Renames an unreadable text, so that it is not overwritten.
  void KeepAside(const std::string& key);

  /// Writes a new key that the disk had no room for. Every other call tries it, too.
  void KeepKey();

 private:
  /// Empty when the file cannot be read. Then nothing is read or written.
  const std::optional<std::string>& Key();

  const std::shared_ptr<Core::Util::Preferences> _preferences;
  const std::filesystem::path _key_file;
  std::optional<std::string> _key;
  bool _is_key_kept = true;
};

}  // namespace Qorvel::Authentication
