#pragma once

#include <string>

namespace Glintara::Servers {

/// Carries bytes to a client.
class Line {
 public:
  virtual ~Line() = default;
  virtual void Write(std::string bytes) = 0;
  /// Ends the connection once everything written before has been sent.
  virtual void Close() = 0;
};

}  // namespace Glintara::Servers
