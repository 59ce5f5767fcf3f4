#include "core/logging/secrets.h"

#include <algorithm>
#include <re2/re2.h>
#include <utility>

namespace Qorvel::Core::Net {

namespace {

const std::string SecretName =
    "(?i)(?:[\\w-]*(?:token|password|secret|credential|authorization|auth[_-]?code|linking_?code"
    "|cookie|jwt|nonce|signature|signed_?request)[\\w-]*|\\bpin|\\bsig)";

/// The length of the JSON value that `text` begins with, which may have been cut off. In JSON that
/// is itself a text in JSON, `backslashes` stand before each quote.
std::size_t JsonLength(std::string_view text, std::size_t backslashes) {
  int depth = 0;
  bool is_in_string = false;
  std::size_t backslashes_here = 0;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '\\') {
      ++backslashes_here;
      continue;
    }
    const std::size_t before = std::exchange(backslashes_here, 0);
    if (text[i] == '"') {
      if (before < backslashes) return i - before;  // the end of the text around it
      if (before % (2 * backslashes + 2) != backslashes) continue;
      is_in_string = !is_in_string;
      if (!is_in_string && depth == 0) return i + 1;
    } else if (is_in_string) {
      continue;
    } else if (text[i] == '[' || text[i] == '{') {
      ++depth;
    } else if (text[i] == ']' || text[i] == '}') {
      if (depth == 0) return i;
      if (--depth == 0) return i + 1;
    } else if (text[i] == ',' && depth == 0) {
      return i;
    }
  }
  return text.size();
}

}  // namespace

bool IsSecretName(std::string_view name) {
  static const RE2 secret(SecretName, RE2::Latin1);
  return RE2::FullMatch({name.data(), name.size()}, secret);
}

std::string MaskSecrets(std::string_view text) {
  static const RE2 before_value(SecretName + R"re((?:(\\*)"\s*:\s*|=))re", RE2::Latin1);
  std::string masked;
  const char* next = text.data();
  re2::StringPiece rest(text.data(), text.size());
  re2::StringPiece backslashes;
  while (RE2::FindAndConsume(&rest, before_value, &backslashes)) {
    masked.append(next, rest.data());
    const std::string_view value(rest.data(), rest.size());
    if (backslashes.data()) {
      const auto quote = std::string(backslashes) + '"';
      masked += quote + "***" + quote;
      rest.remove_prefix(JsonLength(value, backslashes.size()));
    } else {
      masked += "***";
      rest.remove_prefix(std::min(value.find_first_of("&\" \t\r\n"), value.size()));
    }
    next = rest.data();
  }
  return masked.append(next, text.data() + text.size());
}

}  // namespace Qorvel::Core::Net
