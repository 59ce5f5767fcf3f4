/*
 * Turns lists of measured transfer sizes into a text report and into JSON records. Labels and key
 * names come from `Words`, so the same code can report different kinds of traffic. `ToString`
 * shows the total, the places in code and the targets, while `GetSummary` leaves the places out.
 * `Total` is used as it was filled in and isn't added up from the targets.
 */
#include "core/files/transfer_profile.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <numeric>

#include "core/text/text.h"
#include "core/values/utc_offset.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Core::Util {

using JsonUtil::JsonObject;

namespace {

using Sizes = std::vector<std::uint64_t>;

// The type of the start value is the type of the sum: a plain 0 would add up in an int.
std::uint64_t Sum(const Sizes& sizes) {
  return std::accumulate(sizes.begin(), sizes.end(), std::uint64_t{0});
}

double Mean(const Sizes& sizes) {
  return sizes.empty() ? 0 : static_cast<double>(Sum(sizes)) / static_cast<double>(sizes.size());
}

// Takes a copy, since sorting would change the order of the caller's list. For 3, 1, 123456789, 2
// the middle pair after sorting is 2 and 3, which gives 2.5.
double Median(Sizes sizes) {
  if (sizes.empty()) return 0;
  std::ranges::sort(sizes);
  const std::size_t middle = sizes.size() / 2;
  return sizes.size() % 2 == 1 ? static_cast<double>(sizes[middle])
                               : Mean({sizes[middle - 1], sizes[middle]});
}

/// To 6 significant digits.
double Rounded(double number) {
  // The logarithm of 0 is minus infinity, so 0 is handled first. For 30864198.75 the logarithm
  // rounds down to 7, the unit is 10^2, and the result is 30864200.
  if (number == 0) return 0;
  const double unit = std::pow(10, std::floor(std::log10(number)) - 5);
  return std::nearbyint(number / unit) * unit;
}

/// As the device's clock shows it, with its distance from UTC.
std::string LocalTimeText(Engine::UtcTime time) {
  // The fraction is split off so that the seconds are printed whole. It gets six digits and a
  // fixed 0 as the seventh: 1 ms is ".0010000".
  const auto whole = std::chrono::floor<std::chrono::seconds>(time);
  return Engine::TimeText(whole + UtcOffset(time), "%FT%T") +
         Format(".{0:000000}0{1}", (time - whole).count(), UtcOffsetText(time));
}

void AddSizes(JsonObject& record, const std::string& direction, const Sizes& sizes) {
  // An empty list has no element to dereference, so its extremes are 0.
  const auto extreme = [&](auto find) { return sizes.empty() ? 0 : *find(sizes); };
  record[direction + "BytesTotal"] = Sum(sizes);
  record[direction + "BytesMin"] = extreme(std::ranges::min_element);
  record[direction + "BytesMax"] = extreme(std::ranges::max_element);
  record[direction + "BytesMean"] = Rounded(Mean(sizes));
  record[direction + "BytesMedian"] = Rounded(Median(sizes));
}

std::string TextOf(const TransferInfo& transfers, const TransferWords& words) {
  // The averages aren't rounded here, unlike those of `GetSummary`.
  const Sizes& output = transfers.OutputBytesList;
  const Sizes& input = transfers.InputBytesList;
  return Format("{0}={1} bytes ({2} transfers), {3}={4} bytes ({5} transfers), ", words.Output,
                Sum(output), output.size(), words.Input, Sum(input), input.size()) +
         Format("{0}_average={1} bytes, {2}_average={3} bytes", words.Output, Mean(output),
                words.Input, Mean(input));
}

}  // namespace

const TransferProfile::Scope* TransferProfile::GetStorageScopeInfo(std::string_view name) const {
  // The pointer leads into `Scopes` and is valid only as long as that vector isn't changed.
  const auto found = std::ranges::find(Scopes, name, &Scope::ScopeName);
  return found == Scopes.end() ? nullptr : &*found;
}

std::string TransferProfile::ToString() const {
  std::string text = Format("\n{0}:\nTotal: {1}\n------------\n{2} per places in code:\n",
                            Words.Title, TextOf(Total, Words), Words.Traffic);
  for (const auto& [name, calls, transfers] : Scopes) {
    text += Format("Place: \"{0}\" {1}, calls={2}\n", name, TextOf(transfers, Words), calls);
  }
  text += Format("\n------------\n{0} per {1}:\n", Words.Traffic, Words.Targets);
  for (const auto& [name, transfers] : Targets) {
    text += Format("{0}: \"{1}\" {2}\n", Words.Target, name, TextOf(transfers, Words));
  }
  return text;
}

std::vector<JsonObject> TransferProfile::GetSummary(std::string_view run_id) const {
  const std::string input(Words.Input);
  const std::string output(Words.Output);
  const std::string key(Words.TargetKey);
  const std::string type(Words.RecordType);
  // The time is read once, when the lambda is made, so the records of one summary share the same
  // "dateTime".
  const auto start_record =
      [&, time = LocalTimeText(Engine::Clock::Current().UtcNow())](const std::string& record_type) {
        return JsonObject{{"dateTime", time}, {"runId", run_id}, {"profilingType", record_type}};
      };

  std::vector<JsonObject> summary;
  for (const auto& [name, transfers] : Targets) {
    // The reference holds only until the next `emplace_back`, which may move the records.
    JsonObject& record = summary.emplace_back(start_record(type));
    record[key] = name;
    AddSizes(record, input, transfers.InputBytesList);
    AddSizes(record, output, transfers.OutputBytesList);
    record[input + "Transfers"] = transfers.InputBytesList.size();
    record[output + "Transfers"] = transfers.OutputBytesList.size();
    record[key + "Callers"] = Engine::Joined(transfers.TransferCallers, ", ");
  }
  // This record is added even without targets, so the summary is never empty.
  JsonObject& total = summary.emplace_back(start_record(type + "Summary"));
  total[input + "BytesSummary"] = Sum(Total.InputBytesList);
  total[output + "BytesSummary"] = Sum(Total.OutputBytesList);
  total[input + "TransfersSummary"] = Total.InputBytesList.size();
  total[output + "TransfersSummary"] = Total.OutputBytesList.size();
  return summary;
}

}  // namespace Qorvel::Core::Util
