/*
 * Joins an address and its parameters, which keep the order in which they were added.
 */
#include "framework/web/web_url_builder.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "core/text/http_utility.h"

namespace Qtr::Web {

bool WebUrlBuilder::HasParameter(std::string_view key) const {
  return std::ranges::find(_parameters, key, &WebParameters::value_type::first) !=
         _parameters.end();
}

WebUrlBuilder& WebUrlBuilder::AddParameter(std::string key, std::string value) {
  if (HasParameter(key)) throw std::invalid_argument("The address has a parameter " + key + ".");
  _parameters.emplace_back(std::move(key), std::move(value));
  return *this;
}

WebUrlBuilder& WebUrlBuilder::AddParameterList(const WebParameters& parameters) {
  // The first value of a key wins, also when the list itself has the key twice, since added keys
  // are found by the next check.
  for (const auto& [key, value] : parameters) {
    if (!HasParameter(key)) AddParameter(key, value);
  }
  return *this;
}

std::string WebUrlBuilder::Build() const {
  std::string url = _url;
  while (url.ends_with('/')) url.pop_back();
  char separator = '?';
  for (const auto& [key, value] : _parameters) {
    // The value is encoded but the key is not, so a key must already be fit for an address.
    url += separator + key + '=' + Qorvel::Core::Util::HttpUtility::UrlEncode(value);
    separator = '&';
  }
  return url;
}

}  // namespace Qtr::Web
