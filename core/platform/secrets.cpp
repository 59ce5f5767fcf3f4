#include "core/platform/secrets.h"

#include <re2/re2.h>

namespace Qorvel::Core::Net {

namespace {

const std::string Name =
    "(?i)((?:[\\w-]*(?:token|password|secret|credential|authorization|auth_?code|cookie|jwt)[\\w-]*"
    "|\\bpin)";

}  // namespace

bool IsSecretName(std::string_view name) {
  static const RE2 secret(Name + ")");
  return RE2::FullMatch({name.data(), name.size()}, secret);
}

std::string MaskSecrets(std::string text) {
  // Each begins with a name, so what stands before it (a quote, a "&") is left alone.
  static const RE2 json(Name + R"("\s*:\s*)(?:"(?:[^"\\]|\\.)*"?|\[[^\]]*\]?|[\w.+-]+))");
  static const RE2 json_in_json(Name +
                                R"(\\"\s*:\s*)(?:\\"(?:[^"\\]|\\\\\\?.)*(?:\\")?|[\w.+-]+))");
  static const RE2 form(Name + R"(=)[^&\s]*)");
  RE2::GlobalReplace(&text, json, R"(\1"***")");
  RE2::GlobalReplace(&text, json_in_json, R"(\1\\"***\\")");
  RE2::GlobalReplace(&text, form, R"(\1***)");
  return text;
}

}  // namespace Qorvel::Core::Net
