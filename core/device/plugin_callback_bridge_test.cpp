#include "core/device/plugin_callback_bridge.h"

#include <gtest/gtest.h>
#include <thread>
#include <vector>

namespace Qorvel::Core::EngineUtil {
namespace {

std::string Answer(const std::string& id, const std::string& data = "null") {
  return R"({"callbackId":")" + id + R"(","data":)" + data + "}";
}

TEST(PluginCallbackBridge, AnAnswerReachesItsCallbackOnce) {
  PluginCallbackBridge bridge;
  std::vector<PluginCallbackResult> heard;
  const auto hear = [&](const PluginCallbackResult& result) { heard.push_back(result); };
  const auto once = bridge.RegisterPluginCallback(hear, false);
  const auto kept = bridge.RegisterPluginCallback(hear, true);
  EXPECT_EQ(once, "1");
  EXPECT_EQ(kept, "2");

  bridge.InvokeCallback(Answer(once, R"({"a":1})"));
  bridge.InvokeCallback(Answer(once));
  bridge.InvokeCallback(R"({"callbackId":2,"data":"text","error":["x"]})");
  bridge.InvokeCallback(Answer(kept));
  ASSERT_EQ(heard.size(), 3u);
  EXPECT_EQ(heard[0].DataAsDictionary()->GetInt("a"), 1);
  EXPECT_EQ(heard[0].DataAsString(), std::nullopt);
  EXPECT_FALSE(heard[0].HasError());
  EXPECT_EQ(heard[1].DataAsString(), "text");
  EXPECT_EQ(heard[1].ErrorAsList()->size(), 1u);
  EXPECT_EQ(heard[1].AsJsonString(), R"({"callbackId":"2","data":"text","error":null})");

  EXPECT_TRUE(bridge.UnregisterCallback(kept));
  EXPECT_FALSE(bridge.UnregisterCallback(kept));
  for (const auto* nonsense :
       {"", "[1]", "{}", "{\"callbackId\":null}", "{\"callbackId\":\"9\"}"}) {
    bridge.InvokeCallback(nonsense);
  }
  EXPECT_EQ(heard.size(), 3u);
}

TEST(PluginCallbackBridge, TheOlderFormKnowsTextsAlone) {
  PluginCallbackBridge bridge;
  std::vector<std::optional<std::string>> heard;
  const auto hear = [&](const PluginCallbackData& data) {
    heard.push_back(data.DataAsString());
    heard.push_back(data.ToString());
  };
  bridge.InvokeCallback(Answer(bridge.RegisterCallback(hear, false), R"("text")"));
  bridge.InvokeCallback(Answer(bridge.RegisterCallback(hear, false), R"({"a":1})"));
  EXPECT_EQ(heard, (std::vector<std::optional<std::string>>{
                       "text", R"({"callbackId":"1","data":"text","error":null})", {}, {}}));
  EXPECT_EQ(bridge.RegisterCallback({}, false), "");
}

TEST(PluginCallbackBridge, ACallbackMayRegisterAndAnswerOthers) {
  PluginCallbackBridge bridge;
  std::string heard;
  std::string self;
  self = bridge.RegisterPluginCallback(
      [&](const auto&) {
        heard += "outer ";
        bridge.UnregisterCallback(self);
        const auto inner =
            bridge.RegisterPluginCallback([&](const auto&) { heard += "inner "; }, false);
        bridge.InvokeCallback(Answer(inner));
      },
      true);
  bridge.InvokeCallback(Answer(self));
  bridge.InvokeCallback(Answer(self));
  EXPECT_EQ(heard, "outer inner ");
}

TEST(PluginCallbackBridge, TooManyCallbacksGetAnIdAndNoCall) {
  PluginCallbackBridge bridge;
  int calls = 0;
  std::string last;
  for (std::size_t i = 0; i <= PluginCallbackBridge::MaxCallbacks; ++i) {
    last = bridge.RegisterPluginCallback([&](const auto&) { ++calls; }, false);
  }
  EXPECT_EQ(last, "1025");
  bridge.InvokeCallback(Answer("1025"));
  EXPECT_EQ(calls, 0);
  bridge.InvokeCallback(Answer("1024"));
  EXPECT_EQ(calls, 1);
}

TEST(PluginCallbackBridge, TakesCallbacksAndAnswersFromAnyThread) {
  PluginCallbackBridge bridge;
  int calls = 0;  // one callback runs at a time
  std::vector<std::jthread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&] {
      for (int j = 0; j < 100; ++j) {
        bridge.InvokeCallback(
            Answer(bridge.RegisterPluginCallback([&](const auto&) { ++calls; }, false)));
      }
    });
  }
  threads.clear();
  EXPECT_EQ(calls, 400);
}

}  // namespace
}  // namespace Qorvel::Core::EngineUtil
