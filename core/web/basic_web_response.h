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
  /// The body; absent when it could not be had.
  const std::optional<std::string>& Text() const { return _body; }
  std::string_view Bytes() const { return _body ? std::string_view(*_body) : std::string_view(); }

  /// As they came, upper and lower case included.
  const HeaderMap& Headers() const { return _headers; }
  /// Of any case, the last where names differ in nothing else; absent when it was not sent.
  std::optional<std::string> GetHeader(std::string_view name) const;

  /// For logs: without secrets, and a picture's first bytes only.
  std::string ToString() const;

 private:
  int _status;
  std::optional<std::string> _body;
  HeaderMap _headers;
};

}  // namespace Qorvel::Core::Net
