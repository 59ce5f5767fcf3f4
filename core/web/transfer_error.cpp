/*
 * Maps error texts to a `WebError` and decides separately whether trying again at once makes
 * sense. Both functions first look for a number before the first comma. If there is a usable one
 * it decides alone, otherwise the text is compared with known messages, in full or by their
 * beginning. The two answers don't depend on each other: a lost connection reported as text is
 * worth another attempt, a timeout is not.
 */
#include "core/web/transfer_error.h"

#include <algorithm>
#include <array>
#include <initializer_list>
#include <optional>

#include "engine/runtime/plain_text.h"

namespace Qorvel::Core::Net::TransferError {

namespace {

using Texts = std::initializer_list<std::string_view>;

constexpr std::string_view ConnectionLost = "The network connection was lost.";

// A comma alone proves nothing, as plain messages may contain one too. The part before it has to
// be a number.
std::optional<int> CodeBeforeComma(std::string_view error) {
  const auto comma = error.find(',');
  if (comma == std::string_view::npos) return std::nullopt;
  return Engine::ToNumber<int>(error.substr(0, comma));
}

bool IsOneOf(std::string_view error, Texts texts) {
  return std::find(texts.begin(), texts.end(), error) != texts.end();
}

bool BeginsWithOneOf(std::string_view error, Texts beginnings) {
  return std::any_of(beginnings.begin(), beginnings.end(),
                     [&](std::string_view beginning) { return error.starts_with(beginning); });
}

WebError ClassifyCode(int code) {
  if (-1205 <= code && code <= -1200) return WebError::SslError;
  switch (code) {
    case -1009:
    case -1005:
    case -1004:
      return WebError::NoInternet;
    case -1006:
    case -1003:
      return WebError::NoDns;
    case -1002:
    case -1000:
      return WebError::BadRequest;
    case -1001:
      return WebError::Timeout;
    default:
      return WebError::UnknownError;
  }
}

}  // namespace

WebError Classify(std::string_view error) {
  if (error.empty()) return WebError::None;
  // -1 stands for no code. "-1,Request timeout" thus goes on to the texts, where it matches none
  // because the comparison includes the prefix, and ends as `UnknownError`.
  const int code = CodeBeforeComma(error).value_or(-1);
  if (code < -1) return ClassifyCode(code);

  if (error == "A server with the specified hostname could not be found." ||
      BeginsWithOneOf(error, {"Could not resolve host:", "Resolving host timed out:",
                              "java.net.UnknownHostException:"})) {
    return WebError::NoDns;
  }
  // These have to match in full, so a known message with anything added isn't recognised.
  if (IsOneOf(error,
              {"No internet connection found.", "The Internet connection appears to be offline.",
               "Network is unreachable", "Cannot resolve destination host"}) ||
      error.starts_with("java.net.NoRouteToHostException:")) {
    return WebError::NoInternet;
  }
  if (IsOneOf(error, {"timeout exceeded", "Request timeout"}) ||
      error.starts_with("java.net.SocketTimeoutException:")) {
    return WebError::Timeout;
  }
  return error == ConnectionLost ? WebError::NetworkingError : WebError::UnknownError;
}

bool IsWorthAnotherAttempt(std::string_view error) {
  const int code = CodeBeforeComma(error).value_or(-1);
  if (code != -1) {
    // Leaves out -1001 and -1002, so a timeout or a bad address isn't tried again.
    constexpr std::array Codes = {-1013, -1012, -1009, -1008, -1006, -1005, -1004, -1003};
    return (-1205 <= code && code <= -1200) ||
           std::find(Codes.begin(), Codes.end(), code) != Codes.end();
  }
  return error == ConnectionLost ||
         error ==
             "An SSL error has occurred and a secure connection to the server cannot be made." ||
         BeginsWithOneOf(error, {"javax.net.ssl.SSLHandshakeException:",
                                 "javax.net.ssl.SSLException: SSL handshake"});
}

}  // namespace Qorvel::Core::Net::TransferError
