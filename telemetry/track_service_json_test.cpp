/*
 * Sends telemetry events through the service and checks both the JSON that goes out and the
 * results read from what comes back. A test sets `answer`, calls the service and then looks at the
 * last request, so it must look before another call replaces that request. `counted` gathers what
 * the hook reports until a test clears it.
 */
#include "telemetry/track_service_json.h"

#include "telemetry/events/schema_events.h"
#include "telemetry/track_fixture.h"

namespace Qorvel::Qdk::Services::Track {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

class TrackServiceJsonTest : public TrackFixture {
 protected:
  static std::vector<TrackEvent> Counts() {
    return {TrackEvent{.Name = "count", .Data = R"("value":1)"},
            TrackEvent{.Name = "count", .Data = R"("value":2)"}};
  }
  /// The last request, without the address of the services and the id of its batch.
  std::string Asked() const {
    // Drops the 25 characters of the address, then puts U for the 36 characters of the id, which
    // starts 13 characters after the match, just past the opening quote. A shorter id, such as
    // "u", would lose the text behind it, too.
    std::string text = LastRequest().url.substr(25) + ' ' + last_body;
    const auto id = text.find(R"("batchUuid":")");
    return id == std::string::npos ? text : text.replace(id + 13, 36, "U");
  }

  const StandardProps sender{
      client, phone, std::make_shared<AppLoadIds>(preferences, client, phone, hooks, settings),
      StandardPropsStrategy::Draft5};
  TrackServiceJson service{client, sender, hooks};
  std::vector<std::string> counted;
  // Stays below `counted`: members are destroyed in reverse order, so the handle goes before the
  // list that its callback fills.
  const Engine::Handle counting =
      hooks->TrackCallsGenerated.Add([this](const std::string& type, int count) {
        counted.push_back(type + ' ' + Core::ToText(count));
      });
};

TEST_F(TrackServiceJsonTest, SendsCallsInFourForms) {
  EXPECT_EQ(service.LogEvents(Counts()).Result().ErrorValue(), LogEventsError::Retryable);
  SignIn();
  counted.clear();
  // Continues the object that the expected texts leave open, and closes it.
  const std::string end = R"(,"overrideSnid":"18","playerId":"3000","clientId":"3"})";
  const std::string batches = R"({"batches":[{"batchUuid":"U","records":[)"
                              R"({"value":1,"qtrackEvent":"count","index":0},)"
                              R"({"value":2,"qtrackEvent":"count","index":1}]}])";
  EXPECT_THAT(service.LogEvents(Counts()).Result().SuccessValue(), SizeIs(2));
  EXPECT_EQ(Asked(), "track/events " + batches + end);
  EXPECT_THAT(service.LogBatch(Counts()).Result().SuccessValue(), SizeIs(2));
  EXPECT_EQ(Asked(), "track/logBatch " + batches + end);
  EXPECT_THAT(counted, ElementsAre("count 1", "count 1", "count 1", "count 1"));
  counted.clear();

  // Entries belong to the calls by position. "x" isn't true, so the second call counts as failed
  // without spoiling the first.
  answer.body = R"([true,"x"])";
  EXPECT_THAT(service.LogMulti(Counts()).Result().SuccessValue(), ElementsAre(true, false));
  EXPECT_EQ(Asked(), R"(track/logMulti {"data":[{"value":1,"qtrackEvent":"count"},)"
                     R"({"value":2,"qtrackEvent":"count"}])" +
                         end);
  EXPECT_THAT(service.LogMultiCount(Counts()).Result().SuccessValue(), ElementsAre(true, false));
  EXPECT_EQ(Asked(), R"(track/logMultiCount {"logs":[{"value":1},{"value":2}])" + end);
  // LogMulti reports its two calls one by one; LogMultiCount reports the two of the same name
  // once, with a count of 2.
  EXPECT_THAT(counted, ElementsAre("count 1", "count 1", "count 2"));
  answer.body = "{}";
  EXPECT_FALSE(service.LogMulti(Counts()).Result().IsSuccessful());
}

TEST_F(TrackServiceJsonTest, SendsNothingWhenACallIsInvalid) {
  SignIn();
  auto calls = Counts();
  calls.insert(calls.begin(), TrackEvent());
  // Emptied so that the last check sees only what the refused calls would have sent.
  last_body.clear();
  EXPECT_EQ(service.LogEvents(calls).Result().ErrorValue(), LogEventsError::Refused);
  EXPECT_EQ(service.LogMulti(calls).Result().ErrorValue(), LogEventsError::Refused);
  EXPECT_EQ(service.LogMultiCount(calls).Result().ErrorValue(), LogEventsError::Refused);
  EXPECT_EQ(last_body, "");
}

TEST_F(TrackServiceJsonTest, SaysWhatTheServiceDoesNotLike) {
  SignIn();
  std::vector<TrackEvent> events = Counts();
  // A fixed id and the indexes 0 and 1 let the answers below point at single events.
  for (TrackEvent& event : events) event.BatchUuid = "u";
  events[0].BatchIndex = 0;
  events[1].BatchIndex = 1;
  const auto errors = [&](const std::string& results) {
    answer.body = R"({"batches":1,"batchResults":[)" + results + "]}";
    std::string text;
    // Both calls are made before the loop starts, so a text has the two events of LogEvents first,
    // then the two of LogBatch. "-" is no error, "!" an event that was not logged, "?" one that
    // was logged in spite of its error.
    for (const auto& sent :
         {service.LogEvents(events).Result(), service.LogBatch(events).Result()}) {
      if (!sent.IsSuccessful()) return sent.ErrorInfo()->InnerError()->Message();
      for (const auto& error : sent.SuccessValue()) {
        text += !error ? "- " : error->ErrorMsg + (error->EventHasBeenLogged ? "? " : "! ");
      }
    }
    return text;
  };
  EXPECT_EQ(errors(""), "- - - - ");
  EXPECT_EQ(errors(R"({"batchUuid":"u","httpCode":500,"errorMsg":"a"})"), "a! a! a! a! ");
  // Here the two differ: with 207, LogEvents passes over the batch's message, while LogBatch gives
  // it to both events.
  EXPECT_EQ(errors(R"({"batchUuid":"u","httpCode":207,"errorMsg":"a"})"), "- - a! a! ");
  EXPECT_EQ(errors(R"({"batchUuid":"u","httpCode":200,"records":[{"index":1,"errorMsg":"b"}]})"),
            "- b? - b! ");
  EXPECT_EQ(errors(R"({"batchUuid":"u"},{"batchUuid":"u"})"), "Unexpected response.");
  EXPECT_EQ(errors(R"({"batchUuid":"u","httpCode":200,"records":[{}]})"), "Unexpected response.");
  for (const char* unreadable : {"[]", "<html>Welcome to our hotel</html>", ""}) {
    answer.body = unreadable;
    EXPECT_EQ(service.LogEvents(events).Result().ErrorValue(), LogEventsError::Retryable);
  }

  // An answer without `batchResults` still counts as success.
  answer.body = R"({"batches":1})";
  const QTrackCount level{.EventName = "count.level", .Value = 5};
  EXPECT_TRUE(service.LogEvent(ToTrackEvent(level)).Result().IsSuccessful());
  EXPECT_THAT(Asked(), HasSubstr(R"("value":5,"qtrackEvent":"count.level.1.0.0","index":0})"));
  answer.status = 400;
  EXPECT_EQ(service.LogEvent(ToTrackEvent(level)).Result().ErrorValue().ErrorMsg, "unknown error");
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
