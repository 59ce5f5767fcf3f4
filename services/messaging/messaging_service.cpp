/*
 * Turns each call into one HTTP request to the messaging service and its answer into a Result. A
 * public method collects its preconditions, builds the request with Path and IdOf, and hands both
 * to Tell, Ask or AskWithStatus. Those three coroutines look at the checks first and send only if
 * they passed, so the request is built even for refused input. The session is read again on each
 * call, and which of the three helpers fits depends on whether the answer carries a status, data
 * or both.
 */
#include "services/messaging/messaging_service.h"

#include <algorithm>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/text/http_utility.h"
#include "engine/runtime/plain_text.h"
#include "services/service_utils.h"
#include "services/services_preconditions.h"

namespace Qorvel::Qdk::Services::Messaging {

using Common::Pid;
using Common::Qid;
using Common::ServiceClient;
using Common::ServiceRequest;
using Common::WebMethod;
using Core::Format;
using Core::ToText;
using Core::JsonUtil::JsonArray;
using Core::JsonUtil::JsonObject;
using Core::Util::Fail;
using Core::Util::Result;
using Core::Util::HttpUtility::UrlSegmentEncode;
namespace Json = Core::JsonUtil::Json;
namespace ServiceUtils = Common::ServiceUtils;
namespace ServicesPreconditions = Common::ServicesPreconditions;

namespace {

// Larger limits are lowered to this without an error: a limit of 500 is sent as 100.
constexpr int MostMessages = 100;

// The channel's part of the path. Whatever is neither PushNotification nor Email becomes "a2u", so
// a new enumerator would get that too until it has a case here.
constexpr const char* NameOf(Channel channel) {
  return channel == Channel::PushNotification ? "pn" : channel == Channel::Email ? "email" : "a2u";
}

/// The id of the given player, or else of the signed-in player.
std::string IdOf(const ServiceClient& client, std::optional<Qid> player) {
  // With neither a player nor a session this gives the text of a default Qid instead of failing,
  // because paths are built before the checks are looked at.
  const auto session = client.Session();
  return ToText(player ? *player : session ? session->Qid : Qid());
}
// The type of the optional picks the overload, and with it Qid or PlayerId of the session. A plain
// {} would be ambiguous, which is why some callers write std::optional<Qid>().
std::string IdOf(const ServiceClient& client, std::optional<Pid> player) {
  const auto session = client.Session();
  return ToText(player ? *player : session ? session->PlayerId : Pid());
}

// Both starts may be 0, but the limit must be at least 1. There is no upper bound here, since the
// callers cap the limit when they write the path.
Core::ErrorHandling::MultiPreconditions CheckRange(const ServiceClient& client, int start,
                                                   int start_global, int limit) {
  Core::ErrorHandling::MultiPreconditions checks;
  checks.CheckForFailure(ServicesPreconditions::HasUserOrInternalAuth(client));
  checks.True(start >= 0, "startMessageId >= 0");
  checks.True(start_global >= 0, "startGlobalMessageId >= 0");
  checks.True(limit > 0, "limit > 0");
  return checks;
}

// Needs "ask_consent", while a missing "ask_double_consent" counts as false: {"ask_consent":true}
// gives ShowConsent true and ShowDoubleOptInDialog false. The exception becomes an InternalError
// in AskWithStatus.
ShowOptInConsentResult ParseConsent(const JsonObject& reply) {
  const JsonObject& data = reply.GetDictionary("data");
  // This is a pointer, so an answer of false passes the next line and only a value that was not
  // found throws.
  const auto* asks = data.Find<bool>("ask_consent");
  if (!asks) throw std::runtime_error("unable to get ask_consent");
  return {.ShowConsent = *asks, .ShowDoubleOptInDialog = data.GetBool("ask_double_consent")};
}

IamContact ParseContact(const JsonObject& reply) {
  const auto& data = reply.GetObjectOrThrow<JsonObject>("data");
  return {.Id = Qid(data.GetOrThrow<std::int64_t>("qid")),
          .ChannelId = data.GetOrThrow<std::string>("id")};
}

// Keeps the order of the answer, as callers match results to messages by position. An element with
// an error becomes a failed entry, but one without "status_code" throws and so spoils the whole
// batch. Status codes 0, 4047 and 5 give a success, RequestThrottled and an error for an unlisted
// code.
std::vector<Result<MessagingError>> ParseOutcomes(const JsonObject& reply) {
  std::vector<Result<MessagingError>> outcomes;
  for (const JsonObject& element : reply.GetListOrThrow<JsonObject>("data")) {
    outcomes.push_back(element.GetOrThrow<int>("status_code") == 0
                           ? Result<MessagingError>::Success()
                           : ServiceUtils::GetErrorInfo(element, MessagingError::Unknown));
  }
  return outcomes;
}

/// An answer with "opt_out" of 1 or 0 for all games, and for each.
bool ParseOptIn(const JsonObject& reply, const std::string& app_id) {
  const JsonObject& data = reply.GetDictionary("data");
  // A missing "data" or "global" reads as an empty object, so both cases end in the error below.
  const auto everywhere = data.GetDictionary("global").Get<int>("opt_out");
  if (!everywhere) throw std::runtime_error("unable to parse opt_out inside global");
  // An opt-out from all games wins over the entry of this game, so the list is not even read.
  if (*everywhere == 1) return false;
  // Stops at the first entry for this game. Entries after it are not looked at, while one without
  // an id before it makes the parse fail.
  for (const JsonObject& app : data.GetList<JsonObject>("apps")) {
    const auto id = app.Get<std::string>("app_id");
    if (!id) throw std::runtime_error("unable to parse  in apps");
    if (*id != app_id) continue;
    // Only 1 means opted out; an "opt_out" of 2 still returns true.
    if (const auto here = app.Get<int>("opt_out")) return *here != 1;
    throw std::runtime_error("unable to parse opt_out inside app_id : " + app_id);
  }
  // A game that is not listed is an error and does not count as either choice.
  throw std::runtime_error("Didn't find app_id : " + app_id + " in the response.");
}

}  // namespace

// Puts rest in as it is, so callers must encode free text themselves. For app 5000001,
// "email/consent" becomes "messaging/v1/app/5000001/channel/email/consent".
std::string MessagingService::Path(const std::string& rest) const {
  return Format("messaging/v1/app/{0}/channel/{1}", _client->Settings().QorvelAppId, rest);
}

// The parameters are taken by value because a coroutine can outlive the caller's temporaries. The
// service itself is not copied, so it must live at least until RequestJson has been called.
MessagingOutcome MessagingService::Tell(Checks checks, ServiceRequest request) const {
  if (!checks.IsSuccessful()) {
    co_return Fail(MessagingError::PreconditionFailure, checks.ErrorMessage());
  }
  co_return ServiceUtils::CheckIfResponseSuccessful(
      co_await _client->RequestJson(std::move(request)), MessagingError::Unknown,
      MessagingError::InternalError);
}

// The header only declares this template and the next one, so they can be used only where these
// definitions are visible. The parser is kept by value, as it runs after the answer has come.
template <class T>
MessagingReply<T> MessagingService::Ask(Checks checks, ServiceRequest request,
                                        Parse<T> parse) const {
  if (!checks.IsSuccessful()) {
    co_return Fail(MessagingError::PreconditionFailure, checks.ErrorMessage());
  }
  co_return ServiceUtils::ExtractResponse(co_await _client->RequestJson(std::move(request)),
                                          MessagingError::Unknown, MessagingError::InternalError,
                                          parse);
}

// Looks at the status before the data, so parse never sees an answer that reports a failure.
template <class T>
MessagingReply<T> MessagingService::AskWithStatus(Checks checks, ServiceRequest request,
                                                  Parse<T> parse) const {
  if (!checks.IsSuccessful()) {
    co_return Fail(MessagingError::PreconditionFailure, checks.ErrorMessage());
  }
  const auto reply = co_await _client->RequestJson(std::move(request));
  const auto status = ServiceUtils::CheckIfResponseSuccessful(reply, MessagingError::Unknown,
                                                              MessagingError::InternalError);
  // Every failure becomes InternalError here, whatever code the service gave; only the message is
  // kept. Tell does not narrow its errors this way.
  if (!status.IsSuccessful()) {
    co_return Fail(MessagingError::InternalError, status.ErrorInfo()->Message());
  }
  // Parsers passed here have to report bad data as std::runtime_error or a type derived from it,
  // since nothing else is caught. The text of the exception becomes the error message.
  try {
    co_return parse(reply.ResponseValue());
  } catch (const std::runtime_error& error) {
    co_return Fail(MessagingError::InternalError, error.what());
  }
}

MessagingOutcome MessagingService::SavePushNotificationContact(PushContact contact,
                                                               std::optional<Qid> player) const {
  Checks checks;
  // Unknown is the zero value of the enum, so a contact whose platform was never set is refused as
  // well.
  checks.True(contact.Platform != PushNotificationPlatform::Unknown,
              "Unknown push notification platform");
  checks.NotNullOrEmpty(contact.ProductId, "productId");
  checks.NotNullOrEmpty(contact.Token, "token");
  checks.NotNullOrEmpty(contact.Locale, "locale");
  checks.CheckForFailure(ServicesPreconditions::HasUserOrInternalAuth(*_client, player));
  const auto session = _client->Session();
  // Only a call for the signed-in player takes the credential from the session, replacing what the
  // caller put there. For a named player the caller's value stays.
  if (!player && session) contact.DeviceCredential = session->DeviceIdentifier;
  // These two replace the caller's values and must be set before ToJson below writes the contact.
  contact.ClientId = _device_info->ClientId();
  contact.DeviceId = _device_info->DeviceUniqueIdentifier();
  return Tell(std::move(checks), {.Method = WebMethod::Put,
                                  .Uri = Path("pn/id/" + IdOf(*_client, player)),
                                  .Body = ToJson(contact)});
}

// The address only has to be non-empty; its form is not checked, so "a@b" is sent. An empty
// OptedIn leaves "opt_out" out of the body, and false is written as 1.
MessagingOutcome MessagingService::SaveEmailContact(EmailContact contact,
                                                    std::optional<Qid> player) const {
  Checks checks;
  checks.NotNullOrEmpty(contact.Email, "emailAddress");
  checks.NotNullOrEmpty(contact.Locale, "locale");
  checks.CheckForFailure(ServicesPreconditions::HasUserOrInternalAuth(*_client, player));
  return Tell(std::move(checks), {.Method = WebMethod::Put,
                                  .Uri = Path("email/id/" + IdOf(*_client, player)),
                                  .Body = ToJson(contact)});
}

MessagingReply<IamContact> MessagingService::SaveIamContact(std::string locale,
                                                            std::optional<Qid> player) const {
  Checks checks;
  checks.NotNullOrEmpty(locale, "locale");
  checks.CheckForFailure(ServicesPreconditions::HasUserOrInternalAuth(*_client, player));
  // Ask fits because the answer is {"data":{"qid":7,"id":"c"}}, with no status beside it.
  // ParseContact needs both values.
  return Ask<IamContact>(std::move(checks),
                         {.Method = WebMethod::Put,
                          .Uri = Path("iam/id/" + IdOf(*_client, player)),
                          .Body = Json::Serialize(JsonObject{{"locale", locale}})},
                         ParseContact);
}

MessagingOutcome MessagingService::Send(Channel channel, Pid recipient,
                                        NotificationParameters parameters) const {
  Checks checks;
  checks.CheckForFailure(ServicesPreconditions::HasUserOrInternalAuth(*_client));
  // The recipient goes into the path, so parameters.Recipient can stay empty. No method is given,
  // and the default of ServiceRequest is a POST, as the tests show.
  return Tell(std::move(checks),
              {.Uri = Path(Format("{0}/id/{1}/send", NameOf(channel), recipient)),
               .Body = ToJson(parameters)});
}

MessagingReply<std::vector<Result<MessagingError>>> MessagingService::SendBatch(
    Channel channel, std::vector<NotificationParameters> parameters) const {
  Checks checks;
  checks.CheckForFailure(ServicesPreconditions::HasUserOrInternalAuth(*_client));
  // Joins finished JSON objects into one array. No messages give "[]", which is still sent. The
  // path names no recipient, so each message has to bring its own.
  const std::string messages = Engine::Joined(parameters, ",", ToJson<NotificationParameters>);
  return Ask<std::vector<Result<MessagingError>>>(
      std::move(checks),
      {.Uri = Path(Format("{0}/batchsend", NameOf(channel))), .Body = '[' + messages + ']'},
      ParseOutcomes);
}

MessagingReply<ShowOptInConsentResult> MessagingService::ShouldShowConsentPrompt(
    std::string address, std::optional<std::string> ip_address, bool checks_double_opt_in) const {
  Checks checks;
  checks.NotNullOrEmpty(address, "emailAddress");
  checks.CheckForFailure(ServicesPreconditions::HasUserOrInternalAuth(*_client));
  JsonObject body{{"email", address}};
  // Without an address of the player's device the key is left out rather than sent empty.
  if (ip_address) body["player_ip"] = *ip_address;
  return AskWithStatus<ShowOptInConsentResult>(
      std::move(checks),
      {.Uri = Path(checks_double_opt_in ? "email/consent_v2" : "email/consent"),
       .Body = Json::Serialize(body)},
      ParseConsent);
}

MessagingOutcome MessagingService::SetConsentBackoff(std::string address) const {
  Checks checks;
  checks.NotNullOrEmpty(address, "emailAddress");
  checks.CheckForFailure(ServicesPreconditions::HasUserOrInternalAuth(*_client));
  // The address is free text inside the path, so it is encoded: "a/b" becomes "a%2fb" and stays
  // one segment. The request has no body.
  return Tell(std::move(checks),
              {.Uri = Path(Format("email/address/{0}/backoff", UrlSegmentEncode(address)))});
}

MessagingOutcome MessagingService::SetOptInStatus(bool opt_in, std::optional<Pid> player) const {
  Checks checks;
  checks.CheckForFailure(ServicesPreconditions::HasUserOrInternalAuth(*_client, player));
  // Opting out changes this game only: {"apps":[{"app_id":"5000001","opt_out":1}]}.
  JsonObject body{{"apps", JsonArray{JsonObject{{"app_id", _client->Settings().QorvelAppId},
                                                {"opt_out", opt_in ? 0 : 1}}}}};
  // Without this, an earlier opt-out from all games would still count.
  if (opt_in) body["global"] = JsonObject{{"opt_out", 0}};
  return Tell(std::move(checks),
              {.Uri = Path(Format("email/id/{0}/optouts", IdOf(*_client, player))),
               .Body = Json::Serialize(body)});
}

MessagingReply<bool> MessagingService::GetOptInStatus(std::optional<Pid> player) const {
  Checks checks;
  checks.CheckForFailure(ServicesPreconditions::HasUserOrInternalAuth(*_client, player));
  // The lambda owns a copy of the app id, because it runs after this method has returned.
  return AskWithStatus<bool>(std::move(checks),
                             {.Method = WebMethod::Get,
                              .Uri = Path(Format("email/id/{0}/optouts", IdOf(*_client, player)))},
                             [app_id = _client->Settings().QorvelAppId](const JsonObject& reply) {
                               return ParseOptIn(reply, app_id);
                             });
}

MessagingReply<GetIamMessagesResponse> MessagingService::GetIamMessages(
    int start, int start_global, int limit, IamFetchMessageType type) const {
  // Indexed by the value of IamFetchMessageType, so the order must match the enum and a new
  // enumerator needs an entry. Both is 0 and adds nothing to the query.
  constexpr std::array Types{"", "&type=iam", "&type=newsfeed"};
  // The limit is checked as the caller gave it and capped only in the path, so 0 is refused but
  // 500 is sent as 100.
  return Ask<GetIamMessagesResponse>(
      CheckRange(*_client, start, start_global, limit),
      {.Method = WebMethod::Get,
       .Uri = Path(Format("iam/id/{0}/messages?start={1}&startglobal={2}&limit={3}{4}",
                          IdOf(*_client, std::optional<Qid>()), start, start_global,
                          std::min(limit, MostMessages), Types[static_cast<std::size_t>(type)]))},
      [platform = _device_info->Platform()](const JsonObject& reply) {
        return ParseIamMessages(reply, platform);
      });
}

MessagingReply<std::vector<IamMetadataPayload>> MessagingService::GetIamMetadata(int start,
                                                                                 int start_global,
                                                                                 int limit) const {
  // Follows the same rules for range and cap as GetIamMessages, but has no filter by type.
  return Ask<std::vector<IamMetadataPayload>>(
      CheckRange(*_client, start, start_global, limit),
      {.Method = WebMethod::Get,
       .Uri = Path(Format("iam/id/{0}/metas?start={1}&startglobal={2}&limit={3}",
                          IdOf(*_client, std::optional<Qid>()), start, start_global,
                          std::min(limit, MostMessages)))},
      ParseIamMetadata);
}

MessagingOutcome MessagingService::UpdateIamMetadata(int message, bool is_global, int view_count,
                                                     Engine::UtcTime last_viewed) const {
  Checks checks;
  checks.CheckForFailure(ServicesPreconditions::HasUserOrInternalAuth(*_client));
  checks.True(message >= 0, "messageId >= 0");
  checks.True(view_count > 0, "viewCount > 0");
  // A time equal to now passes, a later one is refused.
  checks.True(last_viewed <= Core::Util::TimeUtil::CurrentDateTime(), "lastViewed <= now");
  // The "Z" is literal text in the pattern, so the time has to be in UTC. Fractions of a second
  // are not written: 60 seconds after the epoch gives "1970-01-01T00:01:00Z". Whether the message
  // is global is told only here, as the path looks the same for both kinds.
  const JsonObject body{{"global", is_global},
                        {"count", view_count},
                        {"lastread", Engine::TimeText(last_viewed, "%Y-%m-%dT%H:%M:%SZ")}};
  return Tell(std::move(checks),
              {.Method = WebMethod::Put,
               .Uri = Path(Format("iam/id/{0}/message/{1}/meta",
                                  IdOf(*_client, std::optional<Qid>()), message)),
               .Body = Json::Serialize(body)});
}

}  // namespace Qorvel::Qdk::Services::Messaging
