#pragma once

#include <string>

namespace Glintara::Servers {

/// Carries bytes to a client.
class Line {
 public:
  virtual ~Line() = default;
  virtual void Write(std::string bytes) = 0;
  /// When all that was written is on its way.
  virtual void Close() = 0;
};

}  // namespace Glintara::Servers
