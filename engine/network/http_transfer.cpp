/*
 * Turns an HttpRequest into a curl handle, and what curl reports into an HttpResponse. Start
 * prepares the handle; while curl runs, OnHeader, OnBody and OnProgress fill the response and the
 * progress. Then either TakeRedirect rewrites the request for another Start, or End completes the
 * task. Curl holds plain pointers to this object, its request body, headers and error buffer, so
 * none of them may move or change while the transfer runs.
 */
#include "engine/network/http_transfer.h"

#include <algorithm>
#include <cerrno>
#include <openssl/ssl.h>
#include <string_view>
#include <utility>

#include "engine/runtime/plain_text.h"

namespace Engine {

namespace {

// Refuses blanks, control characters and separators; a colon or line break would let a name bring
// in another header. Bytes from 0x80 fail, whether char is signed (not above ' ') or not (not
// below 0x7f).
bool IsHeaderName(std::string_view name) {
  constexpr std::string_view Separators = "()<>@,;:\\\"/[]?={}";
  return !name.empty() && std::ranges::all_of(name, [&](char letter) {
    return letter > ' ' && letter < '\x7f' && Separators.find(letter) == std::string_view::npos;
  });
}

bool IsHeaderValue(std::string_view value) {
  return std::ranges::none_of(value, [](char letter) {
    // Without the cast, the bytes of UTF-8 text would be negative where char is signed, and be
    // refused as control characters.
    return (static_cast<unsigned char>(letter) < ' ' && letter != '\t') || letter == '\x7f';
  });
}

/// A share of the whole, or, when nobody knows how much will come, a value that never reaches 1.
float Share(curl_off_t done, curl_off_t total) {
  // With an unknown total, 65536 bytes count as 0.5 and 196608 as 0.75.
  constexpr double Typical = 65536;
  if (done <= 0) return 0;
  const auto bytes = static_cast<double>(done);
  return static_cast<float>(total > 0 ? bytes / static_cast<double>(total)
                                      : bytes / (bytes + Typical));
}

/// A part of an address in small letters; empty when it is missing. The usual port of a scheme
/// counts as missing.
std::string PartOf(const char* url, CURLUPart part) {
  const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> address(curl_url(), &curl_url_cleanup);
  char* text = nullptr;
  curl_url_set(address.get(), CURLUPART_URL, url, CURLU_NON_SUPPORT_SCHEME);
  curl_url_get(address.get(), part, &text, CURLU_NO_DEFAULT_PORT);
  const std::unique_ptr<char, decltype(&curl_free)> owner(text, &curl_free);
  return text ? InLowerCase(text) : "";
}

bool IsSameServer(const char* one, const char* other) {
  return PartOf(one, CURLUPART_HOST) == PartOf(other, CURLUPART_HOST) &&
         PartOf(one, CURLUPART_PORT) == PartOf(other, CURLUPART_PORT);
}

// https is open to all, http only to those who don't come from https. Other schemes, such as file,
// are refused.
bool IsSafeRedirect(const char* from, const char* to) {
  const std::string scheme = PartOf(to, CURLUPART_SCHEME);
  return scheme == "https" || (scheme == "http" && PartOf(from, CURLUPART_SCHEME) != "https");
}

// Curl calls this for a new TLS context. The file's certificates join those already in it; an
// error code ends the connection attempt.
CURLcode TrustCertificate(CURL*, void* context, void* file) {
  return SSL_CTX_load_verify_file(static_cast<SSL_CTX*>(context), static_cast<const char*>(file))
             ? CURLE_OK
             : CURLE_SSL_CACERT_BADFILE;
}

}  // namespace

// Runs once for the request and again after each redirect, with a new handle and an empty
// response. Null means that the task has already ended with an error, and the caller has nothing
// to run.
CURL* HttpTransfer::Start(const std::string& trusted_certificate) {
  _easy.reset(curl_easy_init());
  _response = {};
  CURL* easy = _easy.get();
  if (!SetHeaders()) {
    EndWith("A header of the request is malformed.");
    return nullptr;
  }
  SetMethod();
  SetSecurity(trusted_certificate);
  curl_easy_setopt(easy, CURLOPT_URL, _request.url.c_str());
  // Keeps curl from using signals for its timeouts, which would disturb a program with several
  // threads.
  curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // nobody waits for a slow name server
  curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, _error_details.data());
  curl_easy_setopt(easy, CURLOPT_PRIVATE, this);
  curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, &OnHeader);
  curl_easy_setopt(easy, CURLOPT_HEADERDATA, this);
  curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &OnBody);
  curl_easy_setopt(easy, CURLOPT_WRITEDATA, this);
  curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, &OnProgress);
  curl_easy_setopt(easy, CURLOPT_XFERINFODATA, this);
  // Curl leaves progress reports off by default; without this, OnProgress is never called.
  curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
  return easy;
}

void HttpTransfer::SetMethod() {
  CURL* easy = _easy.get();
  const bool is_post = _request.method == "POST";
  if (is_post || !_request.body.empty()) {
    curl_easy_setopt(easy, CURLOPT_POST, 1L);
    // Curl doesn't copy the body. It gets the size separately because the body may contain zero
    // bytes.
    curl_easy_setopt(easy, CURLOPT_POSTFIELDS, _request.body.data());
    curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE,
                     static_cast<curl_off_t>(_request.body.size()));
  }
  // Replaces only the word in the request line: a PUT with a body is sent the way a POST is, but
  // says "PUT".
  if (!is_post) curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, _request.method.c_str());
}

bool HttpTransfer::SetHeaders() {
  // Without these curl adds a content type of its own, and waits before it sends large bodies.
  std::vector<std::string> lines = {"Expect:", "Content-Type:"};
  for (const auto& [name, value] : _request.headers) {
    if (!IsHeaderName(name) || !IsHeaderValue(value)) return false;
    // Curl takes "X-Name:" as an order to leave the header out; "X-Name;" sends it with an empty
    // value.
    lines.push_back(value.empty() ? name + ";" : name + ": " + value);
  }
  _headers.reset();
  for (const auto& line : lines) {
    // Appending returns the head of the list, so ownership is released to curl and taken back with
    // each line.
    _headers.reset(curl_slist_append(_headers.release(), line.c_str()));
  }
  curl_easy_setopt(_easy.get(), CURLOPT_HTTPHEADER, _headers.get());
  return true;
}

void HttpTransfer::SetSecurity(const std::string& trusted_certificate) {
  CURL* easy = _easy.get();
  curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(easy, CURLOPT_SSL_VERIFYPEER, 1L);
  // 2 demands that the certificate is made out for the host in the address.
  curl_easy_setopt(easy, CURLOPT_SSL_VERIFYHOST, 2L);
  // Without the folder of the same certificates, curl reads their file only once.
  curl_easy_setopt(easy, CURLOPT_CAPATH, nullptr);
  if (trusted_certificate.empty()) return;
  curl_easy_setopt(easy, CURLOPT_SSL_CTX_FUNCTION, &TrustCertificate);
  // Curl keeps the pointer only, so the caller's string has to outlive the transfer.
  curl_easy_setopt(easy, CURLOPT_SSL_CTX_DATA, trusted_certificate.c_str());
}

// Rewrites the request for the next address, or returns false when there is none or it may not be
// followed. `target` belongs to the current handle, so it must be used before Start replaces that.
bool HttpTransfer::TakeRedirect() {
  const char* target = RedirectTarget();
  if (!target || !IsSafeRedirect(_request.url.c_str(), target)) return false;
  if (++_redirects > MaxRedirects) return false;
  const long status = Fact(CURLINFO_RESPONSE_CODE);
  // 303 turns every method into GET, 301 and 302 only POST; 307 and 308 keep method and body.
  if (status == 303 || (status < 303 && _request.method == "POST")) {
    _request.method = "GET";
    _request.body.clear();
  }
  // Must come before the address is overwritten, as it compares the old one with the new.
  if (!IsSameServer(_request.url.c_str(), target)) {
    _request.headers.clear();
    _request.body.clear();
  }
  _request.url = target;
  return true;
}

void HttpTransfer::End(CURLcode outcome) {
  EndWith(ErrorText(outcome));
}

// Also serves transfers that are given up midway: the status is then whatever has arrived, or 0.
// The response is moved out, so this may happen only once.
void HttpTransfer::EndWith(std::string error) {
  _response.status = static_cast<int>(Fact(CURLINFO_RESPONSE_CODE));
  _response.error = std::move(error);
  _source.SetResult(std::move(_response));
}

std::string HttpTransfer::ErrorText(CURLcode outcome) const {
  const char* details = _error_details[0] ? _error_details.c_str() : curl_easy_strerror(outcome);
  switch (outcome) {
    case CURLE_OK:
      // TakeRedirect has been asked before, so a target that is still there was refused.
      if (RedirectTarget()) return "A redirect that can't be followed.";
      return Fact(CURLINFO_RESPONSE_CODE) < 400 ? "" : _status_line;
    // Comes from OnBody when it declines a piece.
    case CURLE_WRITE_ERROR:
      return "The answer is too large.";
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY:
      return details;  // "Could not resolve host: name"
    case CURLE_COULDNT_CONNECT:
      return Fact(CURLINFO_OS_ERRNO) == ENETUNREACH ? "Network is unreachable"
                                                    : "Cannot connect to destination host";
    case CURLE_OPERATION_TIMEDOUT:
      return "Request timeout";
    case CURLE_SEND_ERROR:
    case CURLE_RECV_ERROR:
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
    case CURLE_HTTP2:
    case CURLE_HTTP2_STREAM:
      return "The network connection was lost.";
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_SSL_CERTPROBLEM:
    case CURLE_SSL_CIPHER:
    case CURLE_SSL_CACERT_BADFILE:
    case CURLE_SSL_ISSUER_ERROR:
    case CURLE_SSL_INVALIDCERTSTATUS:
    case CURLE_PEER_FAILED_VERIFICATION:
      return std::string("-1200,") + details;
    default:
      return details;
  }
}

long HttpTransfer::Fact(CURLINFO which) const {
  long fact = 0;
  curl_easy_getinfo(_easy.get(), which, &fact);
  return fact;
}

// Curl makes the address absolute, even from "Location: /end". Null when the answer is no
// redirect.
const char* HttpTransfer::RedirectTarget() const {
  const char* target = nullptr;
  curl_easy_getinfo(_easy.get(), CURLINFO_REDIRECT_URL, &target);
  return target;
}

std::size_t HttpTransfer::OnHeader(const char* data, std::size_t, std::size_t size, void* self) {
  auto& transfer = *static_cast<HttpTransfer*>(self);
  const std::string_view line = Trimmed({data, size});
  const std::size_t colon = line.find(':');
  // A status line also comes with the answer after a redirect or an interim one, so the last one
  // counts.
  if (line.starts_with("HTTP/")) {  // the headers after a "100 Continue" begin anew
    transfer._status_line = line;
    transfer._response.headers.clear();
  } else if (colon != std::string_view::npos) {
    std::string& value = transfer._response.headers[std::string(line.substr(0, colon))];
    // A repeated header is joined: "a" and "b" become "a, b".
    if (!value.empty()) value += ", ";
    value += Trimmed(line.substr(colon + 1));
  }
  return size;
}

std::size_t HttpTransfer::OnBody(const char* data, std::size_t, std::size_t size, void* self) {
  std::string& body = static_cast<HttpTransfer*>(self)->_response.body;
  // Returning less than `size` makes curl stop with CURLE_WRITE_ERROR. Checking first keeps the
  // body within the limit.
  if (body.size() + size > MaxBodySize) return 0;
  body.append(data, size);
  return size;
}

int HttpTransfer::OnProgress(void* self, curl_off_t download_size, curl_off_t downloaded,
                             curl_off_t upload_size, curl_off_t uploaded) {
  auto& progress = *static_cast<HttpTransfer*>(self)->_progress;
  progress.upload = Share(uploaded, upload_size);
  progress.download = Share(downloaded, download_size);
  // Any other value would make curl abort the transfer.
  return 0;
}

}  // namespace Engine
