#include "engine/device/local_device.h"

#include <cstdlib>
#include <gtest/gtest.h>

#include "engine/device/display.h"

namespace Engine {
namespace {

TEST(LocalDevice, KnowsThisMachine) {
  const LocalDevice device;
  const auto number = [&](const char* name) { return std::get<double>(device.Get(name)); };
  EXPECT_GT(number("DeviceMemoryMB"), number("CurrentMemoryMB"));
  EXPECT_GT(number("DeviceMemoryMB"), number("RemainingMemoryMB"));
  EXPECT_GT(number("CurrentMemoryMB"), 1);
  EXPECT_GE(number("CPUNumberOfLogicalCores"), 1);
  EXPECT_FALSE(std::get<std::string>(device.Get("CPUArchitectureName")).empty());
  EXPECT_EQ(device.Get("CarrierName"), DeviceFact());

  Display::Current() = {.width = 1080, .height = 1920};
  EXPECT_EQ(device.Get("MainDisplaySize"), DeviceFact("1080:1920"));
  EXPECT_EQ(number("ScreenHeight"), 1920);
  Display::Current() = {};
}

TEST(LocalDevice, TakesLanguageAndTimeZoneFromTheSystem) {
  const char* const names[] = {"LC_ALL", "TZ"};
  std::optional<std::string> before[2];
  for (int i = 0; i < 2; ++i) {
    if (const char* value = std::getenv(names[i])) before[i] = value;
  }
  ::setenv("LC_ALL", "de_AT.UTF-8", 1);
  ::setenv("TZ", "Europe/Vienna", 1);
  EXPECT_EQ(LocalDevice().Get("LocaleCode"), DeviceFact("de-AT"));
  EXPECT_EQ(LocalDevice().Get("TimeZone"), DeviceFact("Europe/Vienna"));
  ::setenv("LC_ALL", "C.UTF-8", 1);
  EXPECT_EQ(LocalDevice().Get("LocaleCode"), DeviceFact("en-US"));
  for (int i = 0; i < 2; ++i) {
    before[i] ? ::setenv(names[i], before[i]->c_str(), 1) : ::unsetenv(names[i]);
  }
}

}  // namespace
}  // namespace Engine
