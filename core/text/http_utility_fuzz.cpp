// Runs the functions that read addresses and pages from outside on any bytes.

#include <cstdint>
#include <cstdlib>

#include "core/text/http_utility.h"

using namespace Qorvel::Core::Util;

namespace {

void Check(bool holds) {
  // Ends the run in builds without assertions too.
  if (!holds) std::abort();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
  const std::string_view text(reinterpret_cast<const char*>(bytes), size);
  HttpUtility::UrlDecode(text);
  UriUtils::GetQueryInfoList(text);

  Check(HttpUtility::UrlDecode(HttpUtility::UrlEncode(text)) == text);
  // The input itself can't be compared, as "a" comes back as "=a". One round brings it into the
  // written form; another round, this time through HTML, must then change nothing.
  const std::string query = HttpUtility::ToQueryString(HttpUtility::ParseQueryString(text));
  const auto again = HttpUtility::ParseQueryString(HttpUtility::HtmlEncode(query));
  Check(HttpUtility::ToQueryString(again) == query);
  return 0;
}
