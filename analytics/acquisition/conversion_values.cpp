/*
 * Asks two experiments about conversion values and turns their variables, which come as text, into
 * typed results. Both requests first need the attributes made from the device's system version,
 * and neither is sent without them. The configuration is all or nothing, so one unreadable
 * variable leaves none. The value request tells its failures apart by an error instead.
 */
#include "analytics/acquisition/conversion_values.h"

#include <string>

#include "core/text/text.h"
#include "core/values/string_util.h"

namespace Qorvel::Metrics::UserAcquisition {

using Core::Util::Fail;
using Core::Util::Result;
using Core::Util::StringUtil::TryParseInvariant;
using Engine::Task;

namespace {

using Variables = std::map<std::string, std::string>;

/// False when there is such a variable, but it can't be read. A missing one changes nothing.
template <class T>
bool Read(const Variables& variables, const char* name, T& value) {
  const auto found = variables.find(name);
  if (found == variables.end()) return true;
  // `value` is written only after a successful parse, so the caller's default survives text that
  // can't be read.
  const auto read = TryParseInvariant<T>(found->second);
  if (read) value = *read;
  return read.has_value();
}
bool Read(const Variables& variables, const char* name, Engine::Seconds& value) {
  // Starts from the current value, so a missing variable writes the same seconds back. The text
  // "30" becomes 30 seconds.
  double seconds = value.count();
  const bool is_read = Read(variables, name, seconds);
  value = Engine::Seconds{seconds};
  return is_read;
}

Result<int, ConversionRequestError> ReadValue(const Variables& variables) {
  using enum ConversionRequestError;
  // When this variable is there, it decides alone and "code" isn't looked at: "42" gives 42,
  // "many" gives NotAvailable.
  if (variables.contains("conversion_value")) {
    int value = 0;
    if (Read(variables, "conversion_value", value)) return value;
    return Fail(NotAvailable);
  }
  const auto code = variables.find("code");
  if (code == variables.end()) return Fail(OtherError);
  if (code->second == "CONDITION_EVALUATION_ERROR_FROM_SEGMENTS_SERVICE") return Fail(ServiceError);
  return Fail(code->second == "INTERNAL_ERROR" ? InternalError : OtherError);
}

}  // namespace

Task<std::optional<ConversionConfiguration>> ConversionValues::GetConfiguration() const {
  constexpr auto Experiment = "all_games_ios_cv_initialize";
  const auto attributes = Attributes();
  if (!attributes) co_return std::nullopt;
  const auto answer =
      (co_await _experiments->Assignments({Experiment}, attributes)).SuccessOrDefault();
  // A failed request was turned into a default answer above, so it ends here like an answer
  // without the experiment.
  const auto found = answer.find(Experiment);
  if (found == answer.end() || !found->second.IsSuccessful()) co_return std::nullopt;

  const Variables& variables = found->second.SuccessValue().Variables;
  ConversionConfiguration configuration;
  // Stops at the first variable that can't be read. The half-filled configuration is dropped then,
  // never returned.
  const bool is_read =
      Read(variables, "use_qorvel_cv", configuration.UseQorvelCv) &&
      Read(variables, "max_cv_update_time_sec", configuration.MaxCvUpdateTimeSec) &&
      Read(variables, "cv_poll_interval_sec", configuration.CvPollIntervalSec) &&
      Read(variables, "reserved_error_value", configuration.ReservedErrorValue);
  co_return is_read ? std::optional(configuration) : std::nullopt;
}

Task<Result<int, ConversionRequestError>> ConversionValues::GetConversionValue() const {
  using enum ConversionRequestError;
  constexpr auto Experiment = "all_games_ios_cv_poll";
  const auto attributes = Attributes();
  if (!attributes) co_return Fail(NotAvailable);
  // A request that fails is NotAvailable, while an answer that lacks the experiment is OtherError.
  const auto answer =
      CO_TRY_AS(NotAvailable, co_await _experiments->Assignments({Experiment}, attributes));
  const auto found = answer.find(Experiment);
  if (found == answer.end()) co_return Fail(OtherError);
  co_return ReadValue(CO_TRY_AS(NotAvailable, found->second).Variables);
}

std::optional<Qdk::Services::KVQ::Attributes> ConversionValues::Attributes() const {
  const auto version = _device->OperatingSystemVersion();
  if (!version) return {};
  // Only the major version is sent, with two decimals: 17.4 goes out as "17.00".
  return {{{"request.client.os_major_version", Core::Format("{0:0.00}", version->Major())}}};
}

}  // namespace Qorvel::Metrics::UserAcquisition
