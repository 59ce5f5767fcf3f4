#pragma once

#include <string>
#include <string_view>

#include "core/web/web_request_base.h"

namespace Qtr::Web {

using Qorvel::Core::Net::WebParameters;

/// An address with parameters behind it.
class WebUrlBuilder {
 public:
  explicit WebUrlBuilder(std::string url) : _url(std::move(url)) {}

  /// Throws when the key is there already.
  WebUrlBuilder& AddParameter(std::string key, std::string value);
  /// Leaves out the keys that are there already.
  WebUrlBuilder& AddParameterList(const WebParameters& parameters);

  std::string Build() const;

 private:
  bool HasParameter(std::string_view key) const;

  std::string _url;
  WebParameters _parameters;
};

}  // namespace Qtr::Web
