#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"

namespace Engine {

struct HttpRequest {
  std::string method = "GET";
  std::string url;
  std::vector<std::pair<std::string, std::string>> headers;
  std::string body;
  /// Real time for the whole exchange; endless when 0.
  Seconds timeout{0};
};

struct HttpResponse {
  /// 0 when no answer came.
  int status = 0;
  std::map<std::string, std::string> headers;
  std::string body;
  /// What went wrong on the way, or the status line of an answer of 400 and more; else empty.
  ///
  /// "Request timeout", "Cannot connect to destination host", "Network is unreachable", "Could not
  /// resolve host: ..." and "The network connection was lost." always have these words. Trouble
  /// with a secure connection begins with "-1200,".
  std::string error;
};

/// A request on its way. Destroying this object gives the request up.
class HttpCall {
 public:
  /// From 0 to 1; grows with every byte.
  struct Progress {
    std::atomic<float> upload = 0;
    std::atomic<float> download = 0;
  };

  HttpCall(Task<HttpResponse> response, std::shared_ptr<const Progress> progress, Handle running)
      : _response(std::move(response)),
        _progress(std::move(progress)),
        _running(std::move(running)) {}

  /// Ends on a thread of the network. It doesn't fail when the connection does: the response says
  /// what went wrong.
  const Task<HttpResponse>& Response() const { return _response; }

  float UploadProgress() const { return _progress->upload; }
  float DownloadProgress() const { return _progress->download; }

 private:
  Task<HttpResponse> _response;
  std::shared_ptr<const Progress> _progress;
  Handle _running;
};

/// Sends requests to web servers. For any thread.
class Http {
 public:
  virtual ~Http() = default;

  virtual HttpCall Send(HttpRequest request) = 0;
};

}  // namespace Engine
