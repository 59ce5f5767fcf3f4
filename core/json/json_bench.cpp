// Reads an answer of 1 MB, with a list of records, into the records themselves and into values. Two
// other libraries do the same for comparison.

#include <benchmark/benchmark.h>
#include <nlohmann/json.hpp>
#include <rapidjson/document.h>
#include <rapidjson/writer.h>
#include <string>
#include <vector>

#include "core/json/json.h"
#include "core/json/record_json.h"

namespace Qorvel::Core::JsonUtil {
namespace {

// The order of the fields matters: `RecordsWithNlohmann` fills them by position.
struct Record {
  std::int64_t Id = 0;
  std::string Name;
  double Score = 0;
  bool IsActive = false;
  std::vector<int> Boosters;

  // `r` may be constant or not, so one list of keys can serve both reading and writing.
  static void Members(auto& r, auto&& member) {
    member("id", r.Id);
    member("name", r.Name);
    member("score", r.Score);
    member("active", r.IsActive);
    member("boosters", r.Boosters);
  }
};

// The outer object of the answer. Its "status" isn't listed, nor are "message" and "club" of the
// players, so the answer holds more than the records take.
struct Records {
  std::vector<Record> Players;

  static void Members(auto& r, auto&& member) { member("players", r.Players); }
};

// The text is built on the first call and then shared, so all benchmarks work with the same bytes.
const std::string& Answer() {
  static const std::string answer = [] {
    std::string json = R"({"status":200,"players":[)";
    // The size is tested before each record, so the last one is complete and the text ends
    // slightly above 1,000,000 bytes.
    for (int i = 0; json.size() < 1'000'000; ++i) {
      // These ids exceed the range of a signed 32-bit integer and need a 64-bit one.
      const std::string id = std::to_string(4'000'000'000 + i);
      if (i > 0) json += ',';
      json +=
          R"({"id":)" + id + R"(,"name":"Player )" + id + R"(","score":)" +
          std::to_string(i * 0.37) + R"(,"active":)" + (i % 3 ? "true" : "false") +
          R"(,"boosters":[3,14,159],"message":"\"Well played\", said the king\u2026","club":null})";
    }
    return json + "]}";
  }();
  return answer;
}

// Called after the loop, when the number of iterations is final. The benchmarks that write also
// count the size of the answer and not of their own, shorter text, so their rates compare with
// each other.
void CountBytes(benchmark::State& state) {
  state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * Answer().size()));
}

void RecordsWithCodec(benchmark::State& state) {
  // `DoNotOptimize` keeps the compiler from dropping work whose result isn't used.
  for (auto _ : state) benchmark::DoNotOptimize(FromJson<Records>(Answer()));
  CountBytes(state);
}
BENCHMARK(RecordsWithCodec);

void RecordsWithNlohmann(benchmark::State& state) {
  for (auto _ : state) {
    std::vector<Record> records;
    for (const auto& player : nlohmann::json::parse(Answer())["players"]) {
      records.push_back(
          {player["id"], player["name"], player["score"], player["active"], player["boosters"]});
    }
    benchmark::DoNotOptimize(records);
  }
  CountBytes(state);
}
BENCHMARK(RecordsWithNlohmann);

void RecordsWithRapidJson(benchmark::State& state) {
  for (auto _ : state) {
    std::vector<Record> records;
    // The document is made anew in each round, so building and freeing it is part of the
    // measurement, as is copying its values into records.
    rapidjson::Document answer;
    answer.Parse(Answer().data(), Answer().size());
    for (const auto& player : answer["players"].GetArray()) {
      Record& record = records.emplace_back();
      record.Id = player["id"].GetInt64();
      record.Name = player["name"].GetString();
      record.Score = player["score"].GetDouble();
      record.IsActive = player["active"].GetBool();
      for (const auto& booster : player["boosters"].GetArray()) {
        record.Boosters.push_back(booster.GetInt());
      }
    }
    benchmark::DoNotOptimize(records);
  }
  CountBytes(state);
}
BENCHMARK(RecordsWithRapidJson);

void WriteRecordsWithCodec(benchmark::State& state) {
  // The records are read before the loop, so that only writing is measured. `value()` throws if
  // that reading failed.
  const auto records = FromJson<Records>(Answer()).value();
  for (auto _ : state) benchmark::DoNotOptimize(ToJson(records));
  CountBytes(state);
}
BENCHMARK(WriteRecordsWithCodec);

void WriteRecordsWithRapidJson(benchmark::State& state) {
  const auto records = FromJson<Records>(Answer()).value();
  for (auto _ : state) {
    // A new buffer in each round includes the cost of its growth.
    rapidjson::StringBuffer text;
    rapidjson::Writer<rapidjson::StringBuffer> json(text);
    json.StartObject();
    json.Key("players");
    json.StartArray();
    for (const Record& record : records.Players) {
      json.StartObject();
      json.Key("id");
      json.Int64(record.Id);
      json.Key("name");
      // With the length given, the name needn't be scanned for its end.
      json.String(record.Name.data(), static_cast<rapidjson::SizeType>(record.Name.size()));
      json.Key("score");
      json.Double(record.Score);
      json.Key("active");
      json.Bool(record.IsActive);
      json.Key("boosters");
      json.StartArray();
      for (const int booster : record.Boosters) json.Int(booster);
      json.EndArray();
      json.EndObject();
    }
    json.EndArray();
    json.EndObject();
    benchmark::DoNotOptimize(text.GetString());
  }
  CountBytes(state);
}
BENCHMARK(WriteRecordsWithRapidJson);

void ValuesWithCodec(benchmark::State& state) {
  // Unlike the benchmarks with records, this one and the two below keep every member, including
  // "message" and "club".
  for (auto _ : state) benchmark::DoNotOptimize(Json::Deserialize(Answer()));
  CountBytes(state);
}
BENCHMARK(ValuesWithCodec);

void ValuesWithNlohmann(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(nlohmann::json::parse(Answer()));
  CountBytes(state);
}
BENCHMARK(ValuesWithNlohmann);

void ValuesWithRapidJson(benchmark::State& state) {
  for (auto _ : state) {
    rapidjson::Document answer;
    answer.Parse(Answer().data(), Answer().size());
    benchmark::DoNotOptimize(answer);
  }
  CountBytes(state);
}
BENCHMARK(ValuesWithRapidJson);

}  // namespace
}  // namespace Qorvel::Core::JsonUtil
