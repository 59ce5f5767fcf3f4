#pragma once

#include <string>

namespace Glintara::Servers {

/// Carries bytes to a client.
class Line {
 public:
  virtual ~Line() = default;
  virtual void Write(std::string bytes) = 0;
  /// Behind what was written.
  virtual void Close() = 0;
};

}  // namespace Glintara::Servers
