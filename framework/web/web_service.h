#pragma once

#include <exception>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "core/json/record_json.h"
#include "core/results/result.h"
#include "core/web/web_client_base.h"
#include "engine/runtime/current.h"
#include "framework/log/qtr_logger.h"
#include "framework/web/web_url_builder.h"

namespace Qtr::Web {

using Qorvel::Core::Net::SharedRequest;
using Qorvel::Core::Net::WebClientBase;
using Qorvel::Core::Net::WebMethod;

struct WebServiceSettings {
  /// The address of the game's web API, without a slash at the end.
  std::string BaseUrl;
  std::string Version;
  std::string ClientId;
  /// Empty until the player has logged in.
  std::string WebToken;
  std::string UserId;
};

struct WebServiceResponse {
  /// 0 when no answer came.
  int HttpStatus = 0;
  std::optional<std::string> RawResponse;
  std::optional<std::string> ErrorMessage;
  bool IsTimeout = false;
  /// True only for a status of 200.
  bool IsSuccess = false;
};

/// Sends requests to the game's web API, in the name of the player who has logged in:
///
///     const auto episodes = co_await WebService::Current().Get<EpisodesResponse>("episode");
class WebService {
 public:
  /// The answer, or a number that says why there is none: the error code in the answer, or else the
  /// HTTP status, which is 0 when nothing came. Details are in the log. Cancelled when another
  /// player has logged in meanwhile.
  template <class Record>
  using Reply = Engine::Task<Qorvel::Core::Util::Result<Record, int>>;

  static WebService& Current() { return *Engine::current<WebService>; }

  WebService(WebServiceSettings settings, std::shared_ptr<WebClientBase> client)
      : _settings(std::move(settings)), _client(std::move(client)) {}

  const WebServiceSettings& Settings() const { return _settings; }
  /// For other kinds of requests.
  const std::shared_ptr<WebClientBase>& WebClient() const { return _client; }
  /// From now on, requests are sent in the name of this player.
  void Update(std::string user_id, std::string web_token);

  template <Qorvel::Record Record>
  Reply<Record> Get(std::string path) {
    return Read<Record>(path, CreateRequest(WebMethod::Get, path));
  }
  template <Qorvel::Record Record>
  Reply<Record> Post(std::string path, const Qorvel::Record auto& sent) {
    return Read<Record>(path, CreateRequest(WebMethod::Post, path, {}, Qorvel::ToJson(sent)));
  }

  // For requests that need more than that. Each returns null once the web client has been disposed.

  SharedRequest CreateRequest(WebMethod method, const std::string& path,
                              const WebParameters& url_parameters = {},
                              std::optional<std::string> payload = {});
  /// Posts a form.
  SharedRequest CreateFormRequest(const std::string& path, const WebParameters& url_parameters,
                                  std::optional<WebParameters> form);
  /// Posts to an address outside the API, which must not see the player's token.
  SharedRequest CreateExternalServiceRequest(const std::string& url, std::string payload);

  /// Never fails: what went wrong is in the response.
  Engine::Task<WebServiceResponse> SendRequestAsync(SharedRequest request);

 private:
  template <Qorvel::Record Record>
  struct Answer : Record {
    int Error = 0;

    static void Members(auto& r, auto&& member) {
      member("error", r.Error);
      Record::Members(r, member);
    }
  };

  template <Qorvel::Record Record>
  Reply<Record> Read(std::string path, SharedRequest request);

  std::string AddressOf(const std::string& path, const WebParameters& parameters) const;
  void AddClientHeaders(const SharedRequest& request) const;
  SharedRequest WithHeaders(SharedRequest request) const;

  WebServiceSettings _settings;
  const std::shared_ptr<WebClientBase> _client;
  Engine::MakeCurrent<WebService> _current{*this};
};

template <Qorvel::Record Record>
WebService::Reply<Record> WebService::Read(std::string path, SharedRequest request) {
  const std::string asker = _settings.UserId;
  const WebServiceResponse response = co_await SendRequestAsync(std::move(request));
  if (_settings.UserId != asker) throw Engine::TaskCancelled();
  std::optional<Answer<Record>> answer;
  std::string content = response.ErrorMessage.value_or("");
  if (response.IsSuccess) {
    try {
      answer = Qorvel::FromJson<Answer<Record>>(response.RawResponse.value_or(""));
      content = answer ? Qorvel::ToMaskedJson(*answer) : "no object";
    } catch (const std::exception& error) {
      content = error.what();
    }
  }
  Systems::Logging::QtrLogger::Info(
      Qorvel::Core::Format("[WebService] {0} >> {1} {2}", path, response.HttpStatus, content));
  if (!answer) co_return Qorvel::Core::Util::Fail(response.HttpStatus, content);
  if (answer->Error != 0) co_return Qorvel::Core::Util::Fail(answer->Error, content);
  co_return *std::move(answer);
}

}  // namespace Qtr::Web
