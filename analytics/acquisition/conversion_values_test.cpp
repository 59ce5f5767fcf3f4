/*
 * Checks what both requests make of prepared answers. Each case puts a JSON body into the
 * fixture's `answer`, waits for the task's result and compares it. The device is a fake one with a
 * fixed system version, so the attributes in the request can be compared as text.
 */
#include "analytics/acquisition/conversion_values.h"

#include "services/services_fixture.h"

namespace Qorvel::Metrics::UserAcquisition {
namespace {

using namespace std::chrono_literals;
using enum ConversionRequestError;

class ConversionValuesTest : public Qdk::Services::ServicesFixture {
 protected:
  struct NewPhone final : Core::Platform::DeviceInfoBase {
    std::optional<Core::Version> OperatingSystemVersion() const override {
      return Core::Version(17, 4);
    }
  };

  ConversionValuesTest() { client->SetSession(Player(3000)); }

  void AnswerWith(const std::string& experiment, const std::string& variables) {
    // The variables are pasted in as raw JSON members, so callers write the quotes and commas
    // themselves.
    answer.body = R"({"data":[{"experiment":")" + experiment + R"(","variant":"v","variables":{)" +
                  variables + "}}]}";
  }

  const std::shared_ptr<Qdk::Services::KVQ::KVQService> experiments =
      std::make_shared<Qdk::Services::KVQ::KVQService>(client, phone);
  const ConversionValues values{experiments, std::make_shared<NewPhone>()};
};

TEST_F(ConversionValuesTest, AreSetUpByAnExperiment) {
  constexpr auto Experiment = "all_games_ios_cv_initialize";
  // Two of the four variables are left out. The missing "max_cv_update_time_sec" has to keep its
  // default of 0 seconds.
  AnswerWith(Experiment, R"("use_qorvel_cv":"True","cv_poll_interval_sec":"30")");
  const auto configuration = values.GetConfiguration().Result().value();
  EXPECT_TRUE(configuration.UseQorvelCv);
  EXPECT_EQ(configuration.CvPollIntervalSec, 30s);
  EXPECT_EQ(configuration.MaxCvUpdateTimeSec, 0s);
  // The phone has version 17.4, but its minor part must not show up in the request.
  EXPECT_THAT(LastRequest().body,
              testing::HasSubstr(R"("attributes":{"request.client.os_major_version":"17.00"})"));
  // One unreadable number costs the whole configuration, not just its own field.
  AnswerWith(Experiment, R"("reserved_error_value":"many")");
  EXPECT_FALSE(values.GetConfiguration().Result());
  answer.body = "{}";
  EXPECT_FALSE(values.GetConfiguration().Result());
  EXPECT_FALSE(ConversionValues(experiments, phone).GetConfiguration().Result());
}

TEST_F(ConversionValuesTest, ComeFromAnotherOne) {
  constexpr auto Experiment = "all_games_ios_cv_poll";
  AnswerWith(Experiment, R"("conversion_value":"42")");
  EXPECT_EQ(values.GetConversionValue().Result().SuccessValue(), 42);
  // The first pair has a value that can't be parsed; the others have none, so that "code" picks
  // the error.
  for (const auto& [variables, error] :
       {std::pair(R"("conversion_value":"many")", NotAvailable),
        {R"("code":"CONDITION_EVALUATION_ERROR_FROM_SEGMENTS_SERVICE")", ServiceError},
        {R"("code":"INTERNAL_ERROR")", InternalError},
        {R"("code":"?")", OtherError},
        {"", OtherError}}) {
    AnswerWith(Experiment, variables);
    EXPECT_EQ(values.GetConversionValue().Result().ErrorValue(), error) << variables;
  }
  // An answer about some other experiment gives OtherError, whereas one without any "data" counts
  // as a failed request and gives NotAvailable.
  AnswerWith("another", "");
  EXPECT_EQ(values.GetConversionValue().Result().ErrorValue(), OtherError);
  answer.body = "{}";
  EXPECT_EQ(values.GetConversionValue().Result().ErrorValue(), NotAvailable);
  EXPECT_EQ(ConversionValues(experiments, phone).GetConversionValue().Result().ErrorValue(),
            NotAvailable);
}

}  // namespace
}  // namespace Qorvel::Metrics::UserAcquisition
