/*
 * Checks responses, requests, results and the traffic profile without a network. Requests come
 * from `WebClientNoOp`, so each test sets the outcome itself and can look at the task right after.
 * Several tests compare whole printed texts, so a change of wording, order or masking in a
 * `ToString` shows up here.
 */
#include <gmock/gmock.h>

#include "core/web/network_profiler.h"
#include "core/web/web_client_no_op.h"

namespace Qorvel::Core::Net {
namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

TEST(BasicWebResponse, FindsHeadersOfAnyCase) {
  const BasicWebResponse response(200, "abc", {{"Content-Type", "text/plain"}});
  EXPECT_EQ(response.GetHeader("content-type"), "text/plain");
  EXPECT_EQ(response.GetHeader("CONTENT-TYPE"), "text/plain");
  // The whole name has to match; the start of one isn't enough.
  EXPECT_EQ(response.GetHeader("Content"), std::nullopt);
  // The map itself tells cases apart; `GetHeader` is what ignores them.
  EXPECT_FALSE(response.Headers().contains("content-type"));
  EXPECT_EQ(response.Bytes(), "abc");
  // Two spellings of one name can both be in the map; the value of the second, "2", is the one
  // found.
  EXPECT_EQ(BasicWebResponse(200, "", {{"Etag", "1"}, {"etag", "2"}}).GetHeader("ETag"), "2");
}

TEST(BasicWebResponse, PrintsTextsWholeAndOnlyTheStartOfPictures) {
  EXPECT_EQ(BasicWebResponse(404, "no", {{"A", "b"}}).ToString(),
            "response.header: A = b\nresponse.Status = 404\nresponse.Text = no\n");

  const auto picture = [](std::size_t size) {
    return BasicWebResponse(200, std::string(size, '\xAB'), {{"content-type", "IMAGE/png"}})
        .ToString();
  };
  // Each byte becomes two hex digits, joined by dashes.
  EXPECT_THAT(picture(2), EndsWith("response.BytesCount = 2\nresponse.Bytes = [AB-AB]"));
  // 600 bytes are more than is printed, so dots stand for the rest.
  EXPECT_THAT(picture(600), EndsWith("-AB . . . ]"));
  // An empty picture gets its size, but no line for its bytes.
  EXPECT_THAT(picture(0), EndsWith("response.BytesCount = 0"));
}

TEST(WebClientNoOp, ARequestEndsAsItIsTold) {
  WebClientNoOp client;
  std::string heard;
  const auto note = [&](std::string what) {
    return [&heard, what](const WebRequestEventArgs&) { heard += what; };
  };
  Engine::Lifetime listening;
  listening += client.Events().OnRequestStarted(note("started "));
  listening += client.Events().OnError(note("failed "));
  listening += client.Events().OnSuccess(note("succeeded "));

  // "u" can't be a `WebMethod`, so this picks the form overload, and {} means no parameters. The
  // cast holds because this client makes only `WebRequestManual`.
  const auto request = std::static_pointer_cast<WebRequestManual>(client.CreateRequest("u", {}));
  listening += request->Events().OnError(note("itself "));
  const auto sending = request->Send();
  EXPECT_FALSE(sending.IsCompleted());
  request->SetError(true, WebError::Timeout, "too late");
  const WebResult& result = sending.Result();
  EXPECT_EQ(result.ErrorValue().ErrorType, WebError::Timeout);
  EXPECT_EQ(result.ErrorInfo()->Message(), "too late");
  EXPECT_EQ(result.Request(), request);
  EXPECT_TRUE(result.IsRetryable());

  // The other order: the outcome is there before `Send`, so the task has ended as soon as it is
  // returned.
  const auto told_before =
      std::static_pointer_cast<WebRequestManual>(client.CreateRequest("u", {}));
  told_before->SetSuccess(
      std::make_shared<BasicWebResponse>(200, "", BasicWebResponse::HeaderMap()));
  EXPECT_TRUE(told_before->Send().Result().IsSuccessful());
  // The client's listeners hear of an event before the request's own, hence "failed" before
  // "itself". The second request has no listener of its own and adds just "started succeeded".
  EXPECT_EQ(heard, "started failed itself started succeeded ");

  // Nothing holds this request after the statement, as its task refers to it weakly. It dies with
  // its completion source, and that cancels the task.
  const auto abandoned = client.CreateRequest("u", {})->Send();
  EXPECT_TRUE(abandoned.IsCancelled());
}

TEST(WebRequest, PostsForms) {
  WebClientNoOp client;
  const auto request = client.CreateRequest("u", WebParameters{{"a", "x y"}, {"ü", "&=%"}});
  EXPECT_EQ(request->Method(), WebMethod::Post);
  // A space becomes a plus, and "ü" its two UTF-8 bytes, c3 and bc. The signs &, = and % are
  // escaped in values, or they would read as separators or escapes.
  EXPECT_EQ(request->Bytes(), "a=x+y&%c3%bc=%26%3d%25");
  EXPECT_EQ(request->Headers().at("Content-Type"), "application/x-www-form-urlencoded");
  // Without parameters the payload stays absent, which differs from an empty one.
  EXPECT_EQ(client.CreateRequest("u", std::nullopt)->Bytes(), std::nullopt);
}

TEST(WebRequest, PrintsNoSecrets) {
  WebClientNoOp client;
  const auto request =
      client.CreateRequest(WebMethod::Put, "https://a.b/?token=s3cret", R"({"password":"s3cret"})");
  request->Headers()["Authorization"] = "Bearer s3cret";
  request->Headers()["Accept"] = "text/*";
  // Names stay readable and values are masked. Headers are sorted by name, so Accept comes first
  // although it was set last.
  EXPECT_EQ(request->ToString(),
            "PUT https://a.b/?token=***  Payload: {\"password\":\"***\"}\n"
            "request.header: Accept = text/*\n"
            "request.header: Authorization = ***\n");
  // An encoded payload may not be readable text, so only its size is printed:
  // {"password":"s3cret"} has 21 bytes.
  request->Headers()["Content-Encoding"] = "gzip";
  EXPECT_THAT(request->ToString(), HasSubstr("  Encoded Payload: 21 bytes\n"));

  const WebResult failed(
      request,
      std::make_shared<BasicWebResponse>(403, R"({"sso_token":"s3cret"})",
                                         BasicWebResponse::HeaderMap{{"Set-Cookie", "s3cret"}}),
      false, WebError::Status, "HTTP/1.1 403 Forbidden");
  // The secret is in the URL, the payload, a request header, the answer's text and its header, and
  // must show up from none of them.
  EXPECT_THAT(failed.ToString(), AllOf(HasSubstr("ErrorType=Status"), Not(HasSubstr("s3cret"))));
  // Printing has read the error, yet the result still counts as unchecked.
  EXPECT_FALSE(failed.IsErrorChecked());
}

TEST(NetworkProfiler, SpeaksOfAddressesAndIsSwitchedOff) {
  NetworkProfiler::RegisterNetworkOutgoingTransfer("https://a.b/", 5);
  // Nothing has switched profiling on, so the transfer above leaves no result.
  EXPECT_FALSE(NetworkProfiler::GetNetworkProfilingResult());

  Util::TransferProfile result{.Words = NetworkProfiler::Words};
  result.Total.OutputBytesList = {5, 6};
  result.Targets = {{"https://a.b/", result.Total}};
  // 5 + 6 = 11 bytes in 2 transfers make an average of 5.5. With no incoming transfers the average
  // is 0.
  EXPECT_THAT(result.ToString(),
              EndsWith("Network traffic per URLs:\nURL: \"https://a.b/\" outgoing=11 bytes "
                       "(2 transfers), incoming=0 bytes (0 transfers), outgoing_average=5.5 bytes, "
                       "incoming_average=0 bytes\n"));
  const auto summary = result.GetSummary("run");
  // The entry of the URL comes first, the summary of all traffic after it.
  EXPECT_EQ(summary.at(0).GetString("url"), "https://a.b/");
  EXPECT_EQ(summary.at(1).GetInt("outgoingBytesSummary"), 11);
  EXPECT_EQ(summary.at(1).GetString("profilingType"), "networkProfilingSummary");
}

}  // namespace
}  // namespace Qorvel::Core::Net
