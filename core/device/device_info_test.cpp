#include "core/device/device_info.h"

#include <gtest/gtest.h>
#include <map>

#include "core/device/device_info_engine_android.h"
#include "engine/device/local_device.h"
#include "engine/storage/folders.h"
#include "engine/storage/key_value_store.h"
#include "engine/storage/temporary_folder.h"

namespace Qorvel::Core::Platform {
namespace {

using Engine::DeviceFact;
using Engine::Task;

class FakeDevice final : public Engine::NativeDevice {
 public:
  DeviceFact Get(std::string_view name) const override {
    ++questions[std::string(name)];
    const auto found = facts.find(name);
    return found == facts.end() ? DeviceFact() : found->second;
  }
  std::vector<Engine::InputDevice> InputDevices() const override { return input_devices; }
  Task<std::optional<AdvertisingId>> RequestAdvertisingId() override {
    return advertising_id.Task();
  }
  Task<std::optional<std::string>> RequestAppSetId() override { return app_set_id.Task(); }

  std::map<std::string, DeviceFact, std::less<>> facts;
  std::vector<Engine::InputDevice> input_devices;
  mutable std::map<std::string, int> questions;
  Engine::TaskCompletionSource<std::optional<AdvertisingId>> advertising_id;
  Engine::TaskCompletionSource<std::optional<std::string>> app_set_id;
};

class DeviceInfoTest : public testing::Test {
 protected:
  const Engine::TemporaryDataFolder data;
  const std::shared_ptr<FakeDevice> device = std::make_shared<FakeDevice>();
  Engine::KeyValueStore store;
  const std::shared_ptr<Util::Preferences> preferences = std::make_shared<Util::Preferences>(store);
  DeviceInfoEngineAndroid info{device, preferences, "Glintara/1.0"};
};

TEST_F(DeviceInfoTest, UnderstandsTheFormsInWhichTheDeviceAnswers) {
  EXPECT_EQ(info.CarrierName(), "Unknown");
  EXPECT_EQ(info.MainDisplaySize().Width, 0);
  EXPECT_EQ(info.ThermalState(), ThermalState::Unknown);
  EXPECT_EQ(info.AreRemoteNotificationsEnabled(), TriState::Unknown);
  EXPECT_TRUE(info.AudioDevices().empty());

  device->facts = {
      {"CarrierName", ""},
      {"MainDisplaySize", "1080:2400"},
      {"MainDisplayNotchFrame", "1:2.5:3:4"},
      {"ThermalState", 3.0},
      {"OperatingSystem", "Android OS 14"},
      {"DeviceModel", "Lantern"},
      {"AreRemoteNotificationsEnabled", false},
      {"AreNotificationsDisplayed", "TRUE"},
      {"ChargingMode", 0.0},
      {"IsPowerSaveMode", 2.0},
      {"AudioDeviceNames", "a;b"},
      {"CPUMaxClockSpeedInMhz", 1e20},
      {"GetDeviceStorageInfos",
       R"([{"IsExternal":true,"TotalSizeInBytes":"64000000000","FreeSizeInBytes":5}])"}};
  EXPECT_EQ(info.CarrierName(), "Unknown");
  EXPECT_EQ(info.MainDisplaySize().Height, 2400);
  EXPECT_EQ(info.MainDisplayNotchFrame().Y, 2.5f);
  EXPECT_EQ(info.ThermalState(), ThermalState::AndroidSevere);
  EXPECT_EQ(info.OperatingSystemVersion()->ToString(), "14.0");
  EXPECT_EQ(info.UserAgent(), "Glintara/1.0 @Android; U; Android OS 14; Lantern_");
  EXPECT_EQ(info.AreRemoteNotificationsEnabled(), TriState::False);
  EXPECT_EQ(info.AreNotificationsDisplayed(), TriState::True);
  EXPECT_EQ(info.DeviceBatteryChargingStatus(), BatteryChargingStatus::Discharging);
  EXPECT_EQ(info.DevicePowerMode(), PowerMode::Balanced);
  EXPECT_EQ(info.AudioDevices(), (std::vector<std::string>{"a", "b"}));
  EXPECT_EQ(info.CPUMaxClockSpeedInMhz(), std::numeric_limits<int>::max());
  ASSERT_EQ(info.DeviceStorageInfos().size(), 1u);
  EXPECT_EQ(info.DeviceStorageInfos()[0].TotalSizeInBytes, "64000000000");

  device->facts = {{"MainDisplaySize", "1080:24.5"}, {"ThermalState", 9.0}};
  EXPECT_EQ(info.MainDisplaySize().Width, 0);
  EXPECT_EQ(info.ThermalState(), ThermalState::Other);
}

TEST_F(DeviceInfoTest, TellsPhonesTabletsAndAmazonDevicesApart) {
  EXPECT_EQ(info.Platform(), Platform::Android);
  EXPECT_EQ(info.ClientId(), Util::ClientId::AndroidPhone);
  device->facts["IsTablet"] = true;
  EXPECT_EQ(info.FormFactor(), FormFactor::Tablet);
  EXPECT_EQ(info.ClientId(), Util::ClientId::AndroidTablet);
  device->facts["Manufacturer"] = "Amazon";
  EXPECT_EQ(info.Platform(), Platform::Amazon);
  EXPECT_EQ(info.ClientId(), Util::ClientId::Kindle);
}

TEST_F(DeviceInfoTest, AdvertisingIdsComeWhenTheSystemHasAnswered) {
  EXPECT_EQ(info.IsAdTrackingEnabled(), TriState::False);
  EXPECT_EQ(info.GoogleAdvertisingId(), "Unknown");
  EXPECT_EQ(info.GoogleAppSetId(), "Unknown");
  device->advertising_id.SetResult({{.id = "abc", .is_tracking_limited = false}});
  device->app_set_id.SetResult("def");
  EXPECT_EQ(info.IsAdTrackingEnabled(), TriState::True);
  EXPECT_EQ(info.GoogleAdvertisingId(), "abc");
  EXPECT_EQ(info.GoogleAppSetId(), "def");
  device->facts["Manufacturer"] = "Amazon";
  EXPECT_EQ(info.IsAdTrackingEnabled(), TriState::False);
  EXPECT_EQ(info.GoogleAdvertisingId(), "Unknown");
}

TEST_F(DeviceInfoTest, AsksOnceForWhatCannotChange) {
  EXPECT_EQ(info.GPUName(), "Unknown");  // there is no screen yet
  device->facts = {{"GPUName", "Ember 5"}, {"ConnectionType", "wifi"}};
  EXPECT_EQ(info.GPUName(), "Ember 5");
  device->facts = {{"GPUName", "?"}, {"ConnectionType", "mobile"}};
  device->questions.clear();
  EXPECT_EQ(info.GPUName(), "Ember 5");
  EXPECT_EQ(device->questions["GPUName"], 0);
  EXPECT_EQ(info.ConnectionType(), "mobile");
}

TEST_F(DeviceInfoTest, NamesControllers) {
  device->input_devices = {{Engine::InputDevice::Kind::GameController, "Pad", "evdev"}};
  ASSERT_EQ(info.DeviceControllerInfos().size(), 1u);
  EXPECT_EQ(info.DeviceControllerInfos()[0].Type, DeviceControllerType::GameController);
  EXPECT_EQ(info.DeviceControllerInfos()[0].DeviceControllerName, "Pad");
}

TEST_F(DeviceInfoTest, KeepsDataWhereItCanWrite) {
  EXPECT_EQ(info.PersistentDataPath(), data.Path());
  EXPECT_TRUE(std::filesystem::is_empty(data.Path()));
  device->facts["FilesFolder"] = "/files";
  Engine::SetDataFolder("/nowhere");
  EXPECT_EQ(DeviceInfoEngineAndroid(device, preferences, "").PersistentDataPath(), "/files");
  Engine::SetDataFolder(data.Path());
}

TEST_F(DeviceInfoTest, TheUniqueIdentifierLasts) {
  EXPECT_EQ(info.DeviceUniqueIdentifier().size(), 36u);
  const DeviceInfoEngineAndroid next_launch(device, preferences, "Glintara/1.0");
  EXPECT_EQ(next_launch.DeviceUniqueIdentifier(), info.DeviceUniqueIdentifier());
}

TEST(DeviceInfo, AsksThisDeviceUntilItIsToldAnother) {
  EXPECT_NE(DeviceInfo::Instance()->OperatingSystem(), "Unknown");
  EXPECT_EQ(DeviceInfo::Instance()->DeviceUniqueIdentifier(),
            DeviceInfo::Instance()->DeviceUniqueIdentifier());
  Engine::KeyValueStore store;
  const auto known = std::make_shared<DeviceInfoEngineAndroid>(
      std::make_shared<Engine::LocalDevice>(), std::make_shared<Util::Preferences>(store),
      "Glintara/1.0");
  DeviceInfo::InitializeWithCustomImplementation(known);
  EXPECT_EQ(DeviceInfo::Instance(), known);
  DeviceInfo::Reset();
  const Engine::MakeCurrent<Engine::KeyValueStore> current(store);
  EXPECT_NE(DeviceInfo::Instance(), known);
  EXPECT_EQ(DeviceInfo::Instance()->DeviceUniqueIdentifier(), known->DeviceUniqueIdentifier());
  DeviceInfo::Reset();
}

}  // namespace
}  // namespace Qorvel::Core::Platform
