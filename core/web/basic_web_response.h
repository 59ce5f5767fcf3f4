#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace Qorvel::Core::Net {

/// What a server answered.
class BasicWebResponse {
 public:
  using HeaderMap = std::map<std::string, std::string>;

  BasicWebResponse(int status, std::optional<std::string> body, HeaderMap headers);

  /// 0 when no answer came.
  int Status() const { return _status; }
  /// The body; absent when it couldn't be read.
  const std::optional<std::string>& Text() const { return _body; }
  std::string_view Bytes() const { return _body ? std::string_view(*_body) : std::string_view(); }

  /// With their names as the server wrote them.
  const HeaderMap& Headers() const { return _headers; }
  /// Finds the header whatever the case of its name. When it was sent several times, the last one
  /// counts. Absent when it wasn't sent.
  std::optional<std::string> GetHeader(std::string_view name) const;

  /// For logs: without secrets, and with only the first bytes of a picture.
  std::string ToString() const;

 private:
  int _status;
  std::optional<std::string> _body;
  HeaderMap _headers;
};

}  // namespace Qorvel::Core::Net
