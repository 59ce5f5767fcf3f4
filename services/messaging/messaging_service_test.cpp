/*
 * Runs a MessagingService on the client and phone of ServicesFixture and compares the text of its
 * requests and the results it makes of prepared answers. A test sets answer, calls the service and
 * then reads Asked() or the Result. The answer stays in force until it is replaced, and Asked()
 * knows only the last request, so each expectation has to follow its call directly.
 */
#include "services/messaging/messaging_service.h"

#include "core/json/json.h"
#include "services/services_fixture.h"

namespace Qorvel::Qdk::Services::Messaging {
namespace {

using namespace std::chrono_literals;
using Common::Pid;
using Common::Qid;
using Core::JsonUtil::JsonObject;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

class MessagingServiceTest : public ServicesFixture {
 protected:
  // Player 7 is signed in for every test, which is why the expected paths contain 7. The default
  // answer is enough for the methods that need only a status.
  MessagingServiceTest() {
    client->SetSession(Player(7));
    answer.body = R"({"status":0})";
  }

  /// What was asked last, without what all requests have in common.
  std::string Asked() const {
    // The common beginning is cut off by its length and not compared. A request without a body
    // leaves a space at the end, which the expected texts contain too.
    return LastRequest().method + ' ' +
           LastRequest().url.substr(
               std::string("https://services.example/messaging/v1/app/5000001/channel/").size()) +
           ' ' + LastRequest().body;
  }

  // Made before the constructor's body signs the player in. That works because the service reads
  // the session on each call.
  const MessagingService service{client, phone};
  // What Ask returns for an answer that came but lacks something the parser needs.
  static constexpr auto Unreadable = MessagingError::Unknown;
};

TEST_F(MessagingServiceTest, SavesWhereThePlayerCanBeWrittenTo) {
  service.SavePushNotificationContact({.Platform = PushNotificationPlatform::ApnsSandbox,
                                       .ProductId = "p",
                                       .Token = "s3cret",
                                       .Locale = "en_US"});
  // "device_credential" is absent because an empty optional is left out. The token has to appear
  // in full here, although the member is marked as Masked.
  EXPECT_EQ(Asked(),
            R"(PUT pn/id/7 {"client_id":3,"device_id":"phone 1","platform":"APNS_SANDBOX",)"
            R"("product_id":"p","token":"s3cret","locale":"en_US"})");
  service.SaveEmailContact({.Email = "sam@example.org", .Locale = "en_US"});
  EXPECT_EQ(Asked(), R"(PUT email/id/7 {"email":"sam@example.org","locale":"en_US"})");
  // Only an explicit choice is written, and inverted: OptedIn false gives an "opt_out" of 1.
  service.SaveEmailContact({.Email = "sam@example.org", .Locale = "en_US", .OptedIn = false});
  EXPECT_THAT(Asked(), HasSubstr(R"("opt_out":1)"));

  // This answer has no status, as SaveIamContact reads only the data.
  answer.body = R"({"data":{"qid":7,"id":"c"}})";
  EXPECT_EQ(service.SaveIamContact("en_US").Result().SuccessValue().ChannelId, "c");
  EXPECT_EQ(Asked(), R"(PUT iam/id/7 {"locale":"en_US"})");
}

TEST_F(MessagingServiceTest, SendsToOnePlayerAndToMany) {
  service.Send(Channel::AppToUser, Pid(9), {.TemplateId = 4, .Locale = "en_US"});
  EXPECT_EQ(Asked(), R"(POST a2u/id/9/send {"template_id":4,"locale":"en_US"})");

  // The service reports positive codes and MessagingError holds them negated, so 4047 has to come
  // out as RequestThrottled, which is -4047.
  answer.body =
      R"({"data":[{"status_code":0},{"status_code":4047,"error":{"code":4047,"message":"m"}},)"
      R"({"status_code":5,"error":{"code":5,"message":"m"}}]})";
  const auto outcomes =
      service
          .SendBatch(Channel::PushNotification,
                     {{.TemplateId = 4, .Recipient = Pid(9), .IOSOptions = PnOptionsIOS{}},
                      {.TemplateId = 4, .Recipient = Pid(10)}})
          .Result()
          .SuccessValue();
  // The empty options inside "ios" are written as null, while the unset members of the message
  // itself, such as "android", are left out.
  EXPECT_EQ(
      Asked(),
      R"(POST pn/batchsend [{"template_id":4,"qid":"9","ios":{"action_loc_key":null,"badge":0,)"
      R"("category":null,"mutable":false,"silent":false,"sound":null}},)"
      R"({"template_id":4,"qid":"10"}])");
  EXPECT_TRUE(outcomes.at(0).IsSuccessful());
  EXPECT_EQ(outcomes.at(1).ErrorValue(), MessagingError::RequestThrottled);
  // Code 5 has no enumerator, so its negated number is kept in the message.
  EXPECT_EQ(outcomes.at(2).ErrorInfo()->Message(), "[Unknown Error Code: -5] m");
  // A batch without messages is still a request, with an empty array.
  service.SendBatch(Channel::Email, {});
  EXPECT_EQ(Asked(), "POST email/batchsend []");
}

// Each "/" and "?" is encoded, so the address remains a single segment before "/backoff"; "+" and
// "@" stay as they are.
TEST_F(MessagingServiceTest, AnAddressCannotLeaveItsPlaceInThePath) {
  service.SetConsentBackoff("a/../b?c+d@example.org");
  EXPECT_EQ(Asked(), "POST email/address/a%2f..%2fb%3fc+d@example.org/backoff ");
}

TEST_F(MessagingServiceTest, KnowsWhetherThePlayerWantsNews) {
  answer.body = R"({"status":0,"data":{"ask_consent":true}})";
  // The last argument selects "consent_v2". The answer has no "ask_double_consent", which must
  // read as false.
  const auto consent = service.ShouldShowConsentPrompt("sam@example.org", {}, true).Result();
  EXPECT_TRUE(consent.SuccessValue().ShowConsent);
  EXPECT_FALSE(consent.SuccessValue().ShowDoubleOptInDialog);
  EXPECT_EQ(Asked(), R"(POST email/consent_v2 {"email":"sam@example.org"})");

  service.SetOptInStatus(true);
  EXPECT_EQ(Asked(), R"(POST email/id/7/optouts {"apps":[{"app_id":"5000001","opt_out":0}],)"
                     R"("global":{"opt_out":0}})");
  // Opting out of this game must leave the choice for all games alone.
  service.SetOptInStatus(false);
  EXPECT_THAT(Asked(), Not(HasSubstr("global")));

  struct Case {
    std::string data;
    bool opt_in;
    std::string error;
  };
  // In turn: the global opt-out beats the game's own 0, a value of 2 is no opt-out, and a missing
  // global choice or a missing game is an error.
  for (const auto& [data, opt_in, error] : {
           Case{R"({"global":{"opt_out":1},"apps":[{"app_id":"5000001","opt_out":0}]})", false, ""},
           Case{R"({"global":{"opt_out":0},"apps":[{"app_id":"5000001","opt_out":2}]})", true, ""},
           Case{"{}", false, "unable to parse opt_out inside global"},
           Case{R"({"global":{"opt_out":0}})", false,
                "Didn't find app_id : 5000001 in the response."},
       }) {
    answer.body = R"({"status":0,"data":)" + data + '}';
    const auto status = service.GetOptInStatus().Result();
    // A failed result gives the default, false, so the error cases expect false here and are told
    // apart by their messages.
    EXPECT_EQ(status.SuccessOrDefault(), opt_in);
    if (!error.empty()) EXPECT_EQ(status.ErrorInfo()->Message(), error);
  }
}

TEST_F(MessagingServiceTest, ShowsOnlyMessagesForThisPlayersEyes) {
  // Doubled braces are literal ones for Format. Both "messageId" and "messageID" are present with
  // different values, and the id expected below is that of the second.
  const auto message = [](int id, const std::string& platforms, const std::string& more = "") {
    return Core::Format(
        R"({{"messageId":0,"messageID":{0},"creationTime":60,"meta":{{"channel":"iam","sendkey":"k",)"
        R"("read_status":{{"count":2}},"template":{{"platform":{1},"subject":"s","contents":"c",)"
        R"("endtime":"2026-12-24T00:00:00Z","cooldown":"3"{2}}}}}}})",
        id, platforms, more);
  };
  // Left out of message 4, which must then be dropped.
  const std::string views = R"(,"max_view_count":"5")";
  answer.body = R"({"data":{"iam":[)" + message(1, R"({"ios":{}})", views) + ',' +
                message(2, R"({"all":{"priority":4}})", views) + ',' +
                message(3, R"({"android":{"hide":true}})", views) + ',' +
                message(4, R"({"all":{}})") + R"(]}})";
  const auto messages =
      service.GetIamMessages(1, 2, 500, IamFetchMessageType::NewsFeedItem).Result().SuccessValue();
  EXPECT_EQ(Asked(), "GET iam/id/7/messages?start=1&startglobal=2&limit=100&type=newsfeed ");
  // Only message 2 remains: 1 has a template just for "ios", 3 is hidden, and 4 has no
  // "max_view_count".
  ASSERT_EQ(messages.InAppMessages.size(), 1);
  EXPECT_EQ(messages.InAppMessages[0].Id, 2);
  EXPECT_EQ(messages.InAppMessages[0].Priority, 4);
  EXPECT_EQ(messages.InAppMessages[0].Metadata->ReadCount, 2);

  // Entries with only an id and a count are not enough, so the whole answer is refused.
  answer.body = R"({"data":[{"message_id":2,"read_status":{"count":2}}]})";
  EXPECT_EQ(service.GetIamMetadata(0, 0, 1).Result().ErrorValue(), Unreadable);
  service.UpdateIamMetadata(2, true, 3, Engine::UtcTime{60s});
  EXPECT_EQ(
      Asked(),
      R"(PUT iam/id/7/message/2/meta {"global":true,"count":3,"lastread":"1970-01-01T00:01:00Z"})");
}

TEST_F(MessagingServiceTest, SaysWhenNothingCouldBeAsked) {
  // There is an error instead of a body. Tell, Ask and AskWithStatus must all report it as
  // InternalError.
  answer = {.error = "Could not resolve host: services.example"};
  // A generic lambda, since the replies have different types; the text names the call that failed.
  const auto check = [](const char* what, const auto& reply) {
    EXPECT_EQ(reply.Result().ErrorValue(), MessagingError::InternalError) << what;
  };
  check("contact", service.SaveEmailContact({.Email = "a@b", .Locale = "en_US"}));
  check("channel", service.SaveIamContact("en_US"));
  check("many", service.SendBatch(Channel::Email, {}));
  check("consent", service.ShouldShowConsentPrompt("a@b", {}, true));
  check("news", service.GetOptInStatus());
  check("messages", service.GetIamMessages(1, 2, 3, IamFetchMessageType::NewsFeedItem));
  check("what was read", service.GetIamMetadata(0, 0, 1));
}

TEST_F(MessagingServiceTest, SendsNothingThatMakesNoSense) {
  const auto now = Engine::Clock::Current().UtcNow();
  // Refused for a missing address, a named player while another is signed in, an empty address,
  // and a viewing time one minute ahead. The list needs a single type, so the call below is
  // checked apart from it.
  for (const auto& refused :
       {service.SaveEmailContact({.Locale = "en_US"}),
        service.SaveEmailContact({.Email = "a@b", .Locale = "en_US"}, Qid(8)),
        service.SetConsentBackoff(""), service.UpdateIamMetadata(1, false, 1, now + 60s)}) {
    EXPECT_EQ(refused.Result().ErrorValue(), MessagingError::PreconditionFailure);
  }
  EXPECT_EQ(service.GetIamMessages(0, 0, 0, {}).Result().ErrorValue(),
            MessagingError::PreconditionFailure);
  // The checks come before the sending, so not one request may have gone out.
  EXPECT_TRUE(http->Requests().empty());
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Messaging
