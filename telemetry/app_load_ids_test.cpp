#include "telemetry/app_load_ids.h"

#include "telemetry/track_fixture.h"

namespace Qorvel::Qdk::Services::Track {
namespace {

using Core::Platform::MemoryType;
using testing::ElementsAre;

/// A phone that knows everything about itself.
class KnownPhone final : public Core::Platform::DeviceInfoBase {
  using Version = Core::Version;
  std::string DeviceUniqueIdentifier() const override { return "phone 1"; }
  Core::Platform::Platform Platform() const override { return Core::Platform::Platform::Android; }
  std::string Manufacturer() const override { return "Orchard"; }
  std::string DeviceModel() const override { return "O7"; }
  std::string OperatingSystem() const override { return "Android OS 14"; }
  std::optional<Version> OperatingSystemVersion() const override { return Version(14, 0); }
  std::string PreferredLanguage() const override { return "pt-BR"; }
  std::string TimeZone() const override { return "Europe/Lisbon"; }
  std::string CarrierName() const override { return "Tel"; }
  std::string ConnectionType() const override { return "wifi"; }
  double DeviceMemoryMB() const override { return 4096; }
  double RemainingMemoryMB() const override { return 512.5; }
  std::vector<Core::Platform::PhysicalMemoryInfo> PhysicalMemoryInfos() const override {
    return {{"A", MemoryType::SynchronousDRAM, "r1", 2, 3}, {"B", MemoryType::DDR4, "r2", 4, 5}};
  }
  std::vector<Core::Platform::DeviceStorageInfo> DeviceStorageInfos() const override {
    return {{false, "64", "32"}, {true, "8", "4"}};
  }
  int DisplayCount() const override { return 1; }
  Core::Platform::Size VirtualScreenSize() const override { return {1080, 2400}; }
  Core::Platform::Size MainDisplaySize() const override { return {1080, 2400}; }
  Core::Platform::Size MainDisplayPhysicalSize() const override { return {3, 4}; }
  Core::Platform::Rect MainDisplayNotchFrame() const override { return {500.5, 0, 80, 60}; }
  float MainDisplayDpi() const override { return 400.9f; }
  int MainDisplayRefreshRate() const override { return 60; }
  std::string CPUManufacturerName() const override { return "cpu maker"; }
  std::string CPUArchitectureName() const override { return "cpu kind"; }
  std::string CPUProcessorName() const override { return "cpu name"; }
  int CPUMaxClockSpeedInMhz() const override { return 3000; }
  int CPUNumberOfPhysicalCores() const override { return 4; }
  int CPUNumberOfLogicalCores() const override { return 8; }
  std::string GPUManufacturer() const override { return "gpu maker"; }
  std::string GPUName() const override { return "gpu name"; }
  int GPUMemorySize() const override { return 256; }
  std::string GPUDriverVersion() const override { return "gpu version"; }
  std::string GPUDriverList() const override { return "gpu drivers"; }
  std::string GraphicsApiName() const override { return "api name"; }
  std::string GraphicsApiVersion() const override { return "api version"; }
  std::string GraphicsApiFeatureLevel() const override { return "api level"; }
  std::string AudioPrimaryInputDevice() const override { return "microphone"; }
  std::string AudioPrimaryOutputDevice() const override { return "speaker"; }
  std::string AudioPrimaryOutputChannels() const override { return "stereo"; }
  std::vector<std::string> AudioDevices() const override { return {"speaker", "phones"}; }
  std::vector<Core::Platform::DeviceControllerInfo> DeviceControllerInfos() const override {
    using enum Core::Platform::DeviceControllerType;
    return {{GameController, "pad", "usb"}, {Touch, "t1", ""}, {GameController, "pad2", "usb"}};
  }
};

class AppLoadIdsTest : public TrackFixture {
 protected:
  std::shared_ptr<AppLoadIds> Start() const {
    return std::make_shared<AppLoadIds>(preferences, client, std::make_shared<KnownPhone>(), hooks,
                                        settings);
  }
  AppLoadIds::Log Logging() {
    return [this](const TrackEvent& event) {
      std::string text = event.Name.substr(event.Name.find('.') + 1);
      const auto data = Core::JsonUtil::Json::Deserialize('{' + event.Data + '}');
      for (const auto& [key, value] : *data.As<JsonObject>()) {
        if (key != "clientDeviceTs" && key != "counter") text += ' ' + key + '=' + value.ToString();
      }
      logged.push_back(std::move(text));
      return is_logging;
    };
  }

  std::vector<std::string> logged;
  bool is_logging = true;
};

TEST_F(AppLoadIdsTest, AColdStartDescribesTheGameAndTheDevice) {
  const std::int64_t last = Start()->Initialize("before", true, [](const auto&) { return true; });
  settings.AppVersion = "1.3";
  const std::int64_t id = Start()->Initialize("OnAppStarted", true, Logging());
  EXPECT_THAT(
      logged,
      ElementsAre("cold_app_load_id kingdom=OnAppStarted value=" + Core::ToText(last),
                  "server_load_id value=" + Core::ToText(id - 1),
                  "package_version class=csharp family=qdk genus=track phylum=9.0.0",
                  "client_build_version kingdom=1.3",
                  "client_os_version kingdom=Android OS 14 phylum=14.0",
                  "client_platform kingdom=android", "device_id kingdom=phone 1",
                  "client_make kingdom=orchard", "client_model_version kingdom=O7",
                  "client_network_carrier kingdom=Tel", "client_network_connection kingdom=wifi",
                  "cold_app_load_counter value=2", "device_memory_capacity_bytes kingdom=4096",
                  "time_zone kingdom=Europe/Lisbon",
                  "device_locale kingdom=pt_BR phylum=device_platform_lang",
                  "device_cpu_profile attribute=cpu maker class=3000 genus=cpu name "
                  "kingdom=cpu kind value=8",
                  "device_ram_profile attribute=A class=2 family=3 genus=r1 kingdom=synchronous "
                  "value=1",
                  "device_ram_profile attribute=B class=4 family=5 genus=r2 kingdom=ddr4 value=2",
                  "device_display attribute=1 class=500_0_80_60 family=5.0 genus=400 "
                  "kingdom=1080x2400 phylum=1080x2400 value=60",
                  "client_memory kingdom=512.5", "client_model kingdom=O7",
                  "device_gpu_profile attribute=gpu maker class=unknown genus=gpu name "
                  "kingdom=unknown value=256",
                  "device_gpu_driver attribute=gpu maker genus=gpu drivers kingdom=gpu version",
                  "device_graphics_api attribute=api name genus=api level kingdom=api version",
                  "device_controller attribute=touch genus=t1",
                  "device_controller attribute=controller genus=pad_pad2 phylum=usb",
                  "device_audio class=stereo genus=speaker, phones kingdom=speaker "
                  "phylum=microphone",
                  "device_storage_profile attribute=2 class=64 kingdom=internal phylum=32 value=1",
                  "device_storage_profile attribute=2 class=8 kingdom=external phylum=4 value=2",
                  "google_aid kingdom=Unknown",
                  "player_demographics channel=5000001_appLoadId-metadata_internal"));
}

TEST_F(AppLoadIdsTest, ARefreshMakesANewIdAndSaysWhy) {
  const auto ids = Start();
  std::vector<std::int64_t> heard;
  const auto listening =
      hooks->AppLoadIdRefreshed.Add([&](std::int64_t id) { heard.push_back(id); });
  ids->Refresh("OnAppPaused", false, Logging());
  EXPECT_EQ(logged.front(),
            "cold_app_load_id phylum=OnRefreshAppLoadId value=" + Core::ToText(*ids->Cold()));
  logged.clear();
  const std::int64_t id = ids->Refresh("OnRenewSession", true, Logging());
  const std::string reason =
      "warm_app_load_id kingdom=OnRenewSession value=" + Core::ToText(*ids->Cold());
  EXPECT_THAT(logged, ElementsAre(reason, reason, "server_load_id value=" + Core::ToText(id - 1),
                                  "warm_app_load_counter value=2"));
  EXPECT_EQ(heard.back(), id);
  EXPECT_EQ(ids->Current(), id);
  EXPECT_NE(ids->Cold(), id);
  client->SimpleRequestString({.Uri = "x"});
  EXPECT_EQ(LastHeaders().at("Qx-App-Load-Id"), Core::ToText(id - 1));
}

TEST_F(AppLoadIdsTest, ARefreshThatWasNotTakenIsToldOnceMore) {
  const auto ids = Start();
  ids->Initialize("test", true, Logging());
  is_logging = false;
  ids->Refresh("OnAppPaused", true, Logging());
  EXPECT_TRUE(preferences->HasKey(AppLoadIds::WarmIdKey));
  logged.clear();
  is_logging = true;
  for (const std::size_t events : {4U, 3U}) {
    ids->Refresh("OnAppResumed", true, Logging());
    EXPECT_EQ(std::exchange(logged, {}).size(), events);
  }
}

TEST_F(AppLoadIdsTest, AreNegativeAndOddOrOnServersEven) {
  for (int i = 0; i < 100; ++i) {
    const auto id = static_cast<std::uint64_t>(AppLoadIds::Generate(i % 2 == 0));
    EXPECT_EQ(id >> 62, 2);
    EXPECT_EQ(id & 1, static_cast<std::uint64_t>(i % 2));
  }
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
