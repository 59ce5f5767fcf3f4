#include "core/data/storage_profiler.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <ctime>
#include <numeric>

#include "core/errors/text.h"
#include "engine/runtime/clock.h"

namespace Qorvel::Core::Util {

using JsonUtil::JsonObject;

namespace {

using Sizes = std::vector<std::uint64_t>;

std::uint64_t Sum(const Sizes& sizes) {
  return std::accumulate(sizes.begin(), sizes.end(), std::uint64_t{0});
}

double Mean(const Sizes& sizes) {
  return sizes.empty() ? 0 : static_cast<double>(Sum(sizes)) / static_cast<double>(sizes.size());
}

double Median(Sizes sizes) {
  if (sizes.empty()) return 0;
  std::ranges::sort(sizes);
  const std::size_t middle = sizes.size() / 2;
  return sizes.size() % 2 == 1 ? static_cast<double>(sizes[middle])
                               : Mean({sizes[middle - 1], sizes[middle]});
}

/// To 6 significant digits.
double Rounded(double number) {
  if (number == 0) return 0;
  const double unit = std::pow(10, std::floor(std::log10(number)) - 5);
  return std::nearbyint(number / unit) * unit;
}

std::string TimeText(Engine::UtcTime time) {
  const auto second = std::chrono::floor<std::chrono::seconds>(time);
  const std::time_t seconds = second.time_since_epoch().count();
  std::tm parts{};
  std::array<char, 32> text;
  const std::size_t length =
      std::strftime(text.data(), text.size(), "%FT%T", gmtime_r(&seconds, &parts));
  const std::string fraction = std::to_string(1'000'000 + (time - second).count()).substr(1);
  return std::string(text.data(), length) + '.' + fraction + "0Z";
}

void AddSizes(JsonObject& record, const std::string& direction, const Sizes& sizes) {
  const auto extreme = [&](auto find) { return sizes.empty() ? 0 : *find(sizes); };
  record[direction + "BytesTotal"] = Sum(sizes);
  record[direction + "BytesMin"] = extreme(std::ranges::min_element);
  record[direction + "BytesMax"] = extreme(std::ranges::max_element);
  record[direction + "BytesMean"] = Rounded(Mean(sizes));
  record[direction + "BytesMedian"] = Rounded(Median(sizes));
}

}  // namespace

std::string StorageTransferInfo::ToString() const {
  return Format(
      "output={0} bytes ({1} transfers), input={2} bytes ({3} transfers), "
      "output_average={4} bytes, input_average={5} bytes",
      Sum(OutputBytesList), OutputBytesList.size(), Sum(InputBytesList), InputBytesList.size(),
      Mean(OutputBytesList), Mean(InputBytesList));
}

std::string StorageProfilingResult::ToString() const {
  std::string text = Format(
      "\nStorage Profiling Results:\nTotal: {0}\n------------\n"
      "Storage transfer per places in code:\n",
      TotalTransferInfo);
  for (const auto& scope : StorageScopeInfos) {
    text += Format("Place: \"{0}\" {1}, calls={2}\n", scope.ScopeName, scope.TransferInfo,
                   scope.NumberOfCalls);
  }
  text += "\n------------\nStorage transfer per files:\n";
  for (const auto& file : FileTransferInfos) {
    text += Format("File: \"{0}\" {1}\n", file.FileName, file.TransferInfo);
  }
  return text;
}

std::vector<JsonObject> StorageProfilingResult::GetSummary(std::string_view run_id) const {
  const auto start_record = [&,
                             time = TimeText(Engine::Clock::Current().UtcNow())](const char* type) {
    return JsonObject{{"dateTime", time}, {"runId", run_id}, {"profilingType", type}};
  };
  std::vector<JsonObject> summary;
  for (const auto& [name, transfers] : FileTransferInfos) {
    JsonObject& record = summary.emplace_back(start_record("storageProfiling"));
    record["file"] = name;
    AddSizes(record, "input", transfers.InputBytesList);
    AddSizes(record, "output", transfers.OutputBytesList);
    record["inputTransfers"] = transfers.InputBytesList.size();
    record["outputTransfers"] = transfers.OutputBytesList.size();
    record["fileCallers"] =
        std::accumulate(transfers.TransferCallers.begin(), transfers.TransferCallers.end(),
                        std::string(), [](std::string all, const std::string& caller) {
                          return all.empty() ? caller : std::move(all) + ", " + caller;
                        });
  }
  JsonObject& total = summary.emplace_back(start_record("storageProfilingSummary"));
  total["inputBytesSummary"] = Sum(TotalTransferInfo.InputBytesList);
  total["outputBytesSummary"] = Sum(TotalTransferInfo.OutputBytesList);
  total["inputTransfersSummary"] = TotalTransferInfo.InputBytesList.size();
  total["outputTransfersSummary"] = TotalTransferInfo.OutputBytesList.size();
  return summary;
}

}  // namespace Qorvel::Core::Util
