/*
 * Checks that stored lines of each known form are read as the right events, that damaged ones give
 * nothing, and that an event survives being written and read. ReadAs turns an event into one text,
 * so a table can set lines beside the results expected of them.
 */
#include "telemetry/track_job.h"

#include <gmock/gmock.h>

#include "core/text/text.h"

namespace Qorvel::Qdk::Services::Track {
namespace {

std::string ReadAs(const std::string& line) {
  // The place is an arbitrary number that has to come back in the event.
  const auto event = FromJob({line, 7});
  if (!event) return "nothing";
  EXPECT_EQ(event->Place, 7);
  return Core::Format("{0}|{1}|{2}|{3}|{4}/{5}{6}", event->Name, event->Version, event->Data,
                      event->IsHighPriority, event->BatchUuid, event->BatchIndex,
                      event->IsHeartbeat ? " heartbeat" : "");
}

TEST(TrackJob, ReadsTheLinesOfAllVersions) {
  // The second line has an id without an index, so both are dropped. In the third, tag 3 contains
  // the heartbeat's bit. The fourth has no version, and its high priority comes from the type
  // alone. The damaged ones include data that closes its object early, a wrong escape, a control
  // character and a byte that isn't UTF-8.
  const std::pair<std::string, std::string> lines[] = {
      {R"({"eventName":"a.b","eventVersion":"1.0","isHPEvent":true,"trackEvent":"\"k\":\"x,y\"",)"
       R"("bUuid":"u","bIndex":3},|v2)",
       R"(a.b|1.0|"k":"x,y"|True|u/3)"},
      {R"({"eventName":"a.b","eventVersion":"1.0","trackEvent":"\"k\":1","bUuid":"u"},|v2)",
       R"(a.b|1.0|"k":1|False|/-1)"},
      {R"({"trackCall":"\"k\":1","bUuid":"u","bIndex":0,"tag":3},count|v1)",
       R"(count||"k":1|False|u/0 heartbeat)"},
      {R"("k":1,economy)", R"(economy||"k":1|True|/-1)"},
      // Unknown or damaged
      {R"({"trackCall":"\"k\":1"},count|v3)", "nothing"},
      {R"({"trackCall":"\"k\":1"},count|x|v1)", "nothing"},
      {R"({"trackCall":"\"k\":1},{\"l\":2"},count|v1)", "nothing"},
      {R"({"trackCall":"\"k\":\"\\q\""},count|v1)", "nothing"},
      {R"({"trackCall":"\"k\":\"\u0001\""},count|v1)", "nothing"},
      {"{\"trackCall\":\"\\\"k\\\":\\\"\xE9\\\"\"},count|v1", "nothing"},
      {R"({"trackCall":"\"k\":)", "nothing"},
      {R"({"eventName":"a.b","trackEvent":"\"k\":1"},|v2)", "nothing"},
      {R"([1],|v2)", "nothing"},
      {R"("k",count)", "nothing"},
      {"", "nothing"}};
  for (const auto& [line, event] : lines) EXPECT_EQ(ReadAs(line), event) << line;
}

TEST(TrackJob, GivesBackWhatWasWritten) {
  // The escaped control character passes, where a raw one wouldn't. The three bytes at the end are
  // a real replacement character and mustn't be taken for damage.
  TrackEvent call{.Name = "count", .Data = "\"k\":\"é\\u000B\",\"l\":\"\xEF\xBF\xBD\""};
  EXPECT_EQ(
      ToJob(call),
      "{\"trackCall\":\"\\\"k\\\":\\\"é\\\\u000B\\\",\\\"l\\\":\\\"\xEF\xBF\xBD\\\"\"},count|v1");
  EXPECT_EQ(FromJob({ToJob(call), 0})->Data, call.Data);
  // The escape in the data has to come back as an escape, not as the letter it stands for. Index 0
  // is valid and has to be stored.
  TrackEvent event{
      .Name = "a.b", .Version = "1", .Data = R"("k":"\u00e9")", .BatchUuid = "u", .BatchIndex = 0};
  EXPECT_EQ(
      ToJob(event),
      R"({"eventName":"a.b","eventVersion":"1","isHPEvent":false,"trackEvent":"\"k\":\"\\u00e9\"","bUuid":"u","bIndex":0},|v2)");
  EXPECT_EQ(FromJob({ToJob(event), 0})->Data, event.Data);
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
