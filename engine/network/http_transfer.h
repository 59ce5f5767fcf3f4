#pragma once

#include <curl/curl.h>
#include <memory>
#include <string>

#include "engine/network/http.h"

namespace Engine {

/// One exchange of the `HttpClient`: what curl has to know of the request, and what it reports of
/// the answer. Belongs to the client's thread from `Start` on.
class HttpTransfer {
 public:
  HttpTransfer(std::uint64_t id, HttpRequest request) : _id(id), _request(std::move(request)) {}
  HttpTransfer(const HttpTransfer&) = delete;
  HttpTransfer& operator=(const HttpTransfer&) = delete;

  std::uint64_t Id() const { return _id; }
  Task<HttpResponse> Response() const { return _source.Task(); }
  std::shared_ptr<const HttpCall::Progress> Progress() const { return _progress; }

  /// Ends the exchange when it takes too long.
  void SetTimer(Handle timer) { _timer = std::move(timer); }

  /// The handle to give to curl; null when the request can't be sent: then the exchange has ended.
  CURL* Start(const std::string& trusted_certificate);

  /// Whether the answer was a redirect that may be followed. Then the exchange has to be started
  /// again: another server gets neither the body nor the headers, and https is not left.
  bool TakeRedirect();
  void End(CURLcode outcome);
  void EndWith(std::string error);

 private:
  static constexpr std::size_t MaxBodySize = 64'000'000;
  static constexpr int MaxRedirects = 32;

  struct FreeEasy {
    void operator()(CURL* easy) const { curl_easy_cleanup(easy); }
  };
  struct FreeList {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
  };

  void SetMethod();
  bool SetHeaders();
  void SetSecurity(const std::string& trusted_certificate);
  std::string ErrorText(CURLcode outcome) const;
  /// What curl knows about the exchange.
  long Fact(CURLINFO which) const;
  /// The address that a redirect leads to, or null.
  const char* RedirectTarget() const;

  // What curl calls; `self` is the transfer.
  static std::size_t OnHeader(const char* data, std::size_t, std::size_t size, void* self);
  static std::size_t OnBody(const char* data, std::size_t, std::size_t size, void* self);
  static int OnProgress(void* self, curl_off_t download_size, curl_off_t downloaded,
                        curl_off_t upload_size, curl_off_t uploaded);

  const std::uint64_t _id;
  HttpRequest _request;
  const TaskCompletionSource<HttpResponse> _source;
  const std::shared_ptr<HttpCall::Progress> _progress = std::make_shared<HttpCall::Progress>();
  Handle _timer;

  std::unique_ptr<curl_slist, FreeList> _headers;
  std::string _error_details = std::string(CURL_ERROR_SIZE, '\0');
  std::string _status_line;
  HttpResponse _response;
  int _redirects = 0;
  std::unique_ptr<CURL, FreeEasy> _easy;
};

}  // namespace Engine
