/*
 * Writes a web request as one shell command: the method first, then headers, body and address,
 * each quoted so that the shell takes it as it is. Masking comes before quoting.
 */
#include "services/curl_call.h"

#include "core/logging/secrets.h"

namespace Qorvel::Qdk::Services::Common {

using Core::Net::MaskSecrets;

namespace {

/// One word for a shell, whatever it holds.
std::string Quoted(const std::string& text) {
  // Nothing but a single quote ends a text in single quotes, so each one closes the text, adds an
  // escaped quote and opens it again: it's becomes 'it'\''s'.
  std::string quoted = "'";
  for (const char letter : text) {
    if (letter == '\'') {
      quoted += R"('\'')";
    } else {
      quoted += letter;
    }
  }
  return quoted + '\'';
}

}  // namespace

std::string CurlCall(const Core::Net::WebRequestBase& request, bool include_curl_runtime) {
  std::string call =
      (include_curl_runtime ? "curl -i -X " : "-i -X ") + Core::Net::WireName(request.Method());
  for (const auto& [name, value] : request.Headers()) {
    call += " -H " + Quoted(name + ":" + (Core::Net::IsSecretName(name) ? "***" : value));
  }
  if (request.Bytes()) call += " -d " + Quoted(MaskSecrets(*request.Bytes()));
  return call + ' ' + Quoted(MaskSecrets(request.Url()));
}

}  // namespace Qorvel::Qdk::Services::Common
