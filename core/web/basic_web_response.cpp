/*
 * Looks up headers and writes an answer as text for logs. The content type decides how the body is
 * written: a picture as a few hexadecimal bytes, anything else as text with its secrets masked.
 */
#include "core/web/basic_web_response.h"

#include <ranges>
#include <utility>

#include "core/logging/secrets.h"
#include "core/text/text.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Core::Net {

using Engine::InLowerCase;

namespace {

/// The first 512 bytes, as "0A-FF-3C".
std::string Hexadecimal(std::string_view bytes) {
  constexpr std::size_t Most = 512;
  constexpr std::string_view Digits = "0123456789ABCDEF";
  std::string text;
  for (const char letter : bytes.substr(0, Most)) {
    // A plain `char` can be negative above 127, which would give a wrong index.
    const auto byte = static_cast<unsigned char>(letter);
    if (!text.empty()) text += '-';
    text += Digits[byte >> 4];
    text += Digits[byte & 15];
  }
  // The dots show that bytes were left out; exactly 512 bytes are written without them.
  return bytes.size() > Most ? text + " . . . " : text;
}

}  // namespace

BasicWebResponse::BasicWebResponse(int status, std::optional<std::string> body, HeaderMap headers)
    : _status(status), _body(std::move(body)), _headers(std::move(headers)) {}

std::optional<std::string> BasicWebResponse::GetHeader(std::string_view name) const {
  for (const auto& [known, value] : _headers | std::views::reverse) {
    // The map tells "ETag" from "etag", so its own search wouldn't do.
    if (InLowerCase(known) == InLowerCase(name)) return value;
  }
  return std::nullopt;
}

std::string BasicWebResponse::ToString() const {
  std::string text;
  for (const auto& [name, value] : _headers) {
    text += Format("response.header: {0} = {1}\n", name, IsSecretName(name) ? "***" : value);
  }
  text += Format("response.Status = {0}\n", _status);
  // An answer without a content type is treated as text, and an absent body as an empty one.
  const bool is_image = InLowerCase(GetHeader("Content-Type").value_or("")).starts_with("image");
  if (!is_image) return text + Format("response.Text = {0}\n", MaskSecrets(_body.value_or("")));
  if (Bytes().empty()) return text + "response.BytesCount = 0";
  return text + Format("response.BytesCount = {0}\nresponse.Bytes = [{1}]", Bytes().size(),
                       Hexadecimal(Bytes()));
}

}  // namespace Qorvel::Core::Net
