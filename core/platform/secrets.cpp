#include "core/platform/secrets.h"

#include <re2/re2.h>

#define SECRET_NAME \
  "(?:[\\w-]*(?:token|password|secret|credential|authorization|auth_?code|cookie|jwt)[\\w-]*|pin)"

namespace Qorvel::Core::Net {

bool IsSecretName(std::string_view name) {
  static const RE2 secret_name("(?i)" SECRET_NAME);
  return RE2::FullMatch({name.data(), name.size()}, secret_name);
}

std::string MaskSecrets(std::string text) {
  // JSON may itself be a text inside JSON, with a backslash before each of its quotes.
  static const RE2 inner_json(R"re((?i)(\\"()re" SECRET_NAME
                              R"re()\\"\s*:\s*)(?:\\"(?:[^"\\]|\\\\\\?.)*\\"|[\w.+-]+))re");
  static const RE2 json(R"re((?i)("()re" SECRET_NAME
                        R"re()"\s*:\s*)(?:"(?:[^"\\]|\\.)*"?|[\w.+-]+))re");
  static const RE2 form("(?i)(^|[?&\\s])(" SECRET_NAME ")=[^&\\s]*");
  RE2::GlobalReplace(&text, inner_json, R"(\1\\"***\\")");
  RE2::GlobalReplace(&text, json, R"(\1"***")");
  RE2::GlobalReplace(&text, form, R"(\1\2=***)");
  return text;
}

}  // namespace Qorvel::Core::Net
