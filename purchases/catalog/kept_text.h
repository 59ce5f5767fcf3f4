#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "core/files/preferences.h"
#include "core/results/result.h"
#include "engine/runtime/task.h"

namespace Qorvel::Payments {

/// A text that is kept when the program ends. For the main thread.
class KeptText {
 public:
  static std::shared_ptr<KeptText> InFile(std::filesystem::path file);
  static std::shared_ptr<KeptText> InPreferences(
      std::shared_ptr<Core::Util::Preferences> preferences, std::string key);

  virtual ~KeptText() = default;

  /// None when no text was kept, or it can't be read.
  virtual std::optional<std::string> Read() const = 0;
  /// When it fails, the last text is still there.
  virtual Core::Util::Result<> Write(const std::string& text) = 0;
  /// The same, but no frame waits for the disk.
  virtual Engine::Task<Core::Util::Result<>> WriteLater(std::string text) = 0;
  virtual void Remove() = 0;
};

}  // namespace Qorvel::Payments
