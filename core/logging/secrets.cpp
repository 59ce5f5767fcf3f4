#include "core/logging/secrets.h"

#include <algorithm>
#include <re2/re2.h>
#include <utility>

namespace Qorvel::Core::Net {

namespace {

const std::string SecretName =
    "(?i)(?:[\\w-]*(?:token|password|secret|credential|authorization|auth[_-]?code|linking_?code"
    "|api[_-]?key|cookie|jwt|nonce|signature|signed_?request)[\\w-]*|\\bpin|\\bsig)";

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

/// The length of the value behind `separator` in a header, a form or an address; the latter two may
/// themselves be encoded as a part of another one.
std::size_t PlainLength(std::string_view text, std::string_view separator) {
  if (separator.starts_with(':')) return std::min(text.find_first_of("\"\r\n"), text.size());
  const std::size_t end = std::min(text.find_first_of("&\" \t\r\n"), text.size());
  return separator == "=" ? end : std::min(text.substr(0, end).find("%26"), end);
}

/// "https://name:password@host" without name and password.
std::string MaskLogins(std::string_view text) {
  static const RE2 login(R"re(://[^\s/?#"]+@)re", RE2::Latin1);
  std::string masked(text);
  RE2::GlobalReplace(&masked, login, "://***@");
  return masked;
}

}  // namespace

bool IsSecretName(std::string_view name) {
  static const RE2 secret(SecretName, RE2::Latin1);
  return RE2::FullMatch({name.data(), name.size()}, secret);
}

std::string MaskSecrets(std::string_view text) {
  static const RE2 before_value(SecretName + R"re((?:(\\*)"\s*:\s*|(=|%3D|:[ \t]+)))re",
                                RE2::Latin1);
  const std::string without_logins = MaskLogins(text);
  std::string masked;
  const char* next = without_logins.data();
  re2::StringPiece rest(without_logins);
  re2::StringPiece backslashes;
  re2::StringPiece separator;
  while (RE2::FindAndConsume(&rest, before_value, &backslashes, &separator)) {
    masked.append(next, rest.data());
    const std::string_view value(rest.data(), rest.size());
    if (backslashes.data()) {
      const auto quote = std::string(backslashes) + '"';
      masked += quote + "***" + quote;
      rest.remove_prefix(JsonLength(value, backslashes.size()));
    } else {
      masked += "***";
      rest.remove_prefix(PlainLength(value, {separator.data(), separator.size()}));
    }
    next = rest.data();
  }
  return masked.append(next, without_logins.data() + without_logins.size());
}

}  // namespace Qorvel::Core::Net
