/*
 * Turns a method, URL and payload, or a form, into a request that shares the client's events; the
 * form overload goes through the general one, so both refuse alike after disposal.
 */
#include "core/web/web_client_base.h"

#include <utility>

#include "core/results/preconditions.h"

namespace Qorvel::Core::Net {

using ErrorHandling::Preconditions;

SharedRequest WebClientBase::CreateRequest(WebMethod method, std::string url,
                                           std::optional<std::string> payload) {
  if (!Preconditions::False(_is_disposed, "disposed")) return nullptr;
  auto request = MakeRequest(_events);
  request->SetMethod(method);
  request->SetUrl(std::move(url));
  request->SetBytes(std::move(payload));
  // Copied once: switching the client's setting later doesn't reach this request.
  request->SetHoldCompletion(_hold_completion);
  return request;
}

SharedRequest WebClientBase::CreateRequest(std::string url,
                                           std::optional<WebParameters> parameters) {
  auto request = CreateRequest(WebMethod::Post, std::move(url));
  if (request) request->SetParameters(std::move(parameters));
  return request;
}

}  // namespace Qorvel::Core::Net
