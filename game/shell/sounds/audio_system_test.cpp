#include "game/shell/sounds/audio_system.h"

#include <gmock/gmock.h>
#include <string>
#include <vector>

#include "core/text/enum_name.h"
#include "engine/device/local_haptics.h"
#include "game/shell/sounds/audio_player.h"
#include "game/shell/sounds/haptic_player.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"

namespace Glintara::Systems::Audio {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class AudioSystemTest : public testing::Test {
 protected:
  Testing::SteppedLoop main;
  Engine::Sounds sounds;
  Engine::LocalHaptics haptics;
  Data::UserConfigModel config;
  AudioSystem audio{sounds, config};

  std::vector<std::string> played;
  Engine::Handle listening =
      sounds.OnStarted([this](std::string_view name) { played.emplace_back(name); });
};

TEST_F(AudioSystemTest, EverySoundHasItsFile) {
  const Testing::ConsoleTexts messages;
  for (const SoundType sound : Qorvel::Core::EnumValues<SoundType>) {
    if (Qorvel::Core::EnumName(sound).empty()) continue;
    const bool is_music = Qorvel::Core::EnumName(sound).find("Music") != std::string_view::npos;
    is_music ? AudioPlayer::PlayMusic(sound) : AudioPlayer::PlaySfx(sound);
  }
  EXPECT_EQ(played.size(), 24U);
  EXPECT_THAT(messages, IsEmpty());
}

TEST_F(AudioSystemTest, TheLobbysThemesTakeTurnsByHowOftenMusicWasPlayed) {
  AudioPlayer::PlayMusic(SoundType::BackgroundMusic);
  AudioPlayer::PlayMusic(SoundType::BackgroundMusic);
  AudioPlayer::PlayMusic(SoundType::BoardMusic);
  AudioPlayer::PlayMusic(SoundType::BackgroundMusic);
  AudioPlayer::PlayMusic(SoundType::BoardMusic);
  AudioPlayer::PlayMusic(SoundType::BoardMusic);
  AudioPlayer::PlayMusic(SoundType::BackgroundMusic);
  EXPECT_THAT(played, ElementsAre("background_music", "board_music", "background_music",
                                  "board_music", "board_music", "background_music2"));
}

TEST_F(AudioSystemTest, NothingIsFeltWithoutVibration) {
  Common::HapticPlayer::PlayButtonClick();
  config.Toggle(Data::UserConfigType::Vibration, false);
  Common::HapticPlayer::PlayHaptic(Engine::HapticPreset::HeavyImpact);
  EXPECT_EQ(haptics.Count(), 1);
}

}  // namespace
}  // namespace Glintara::Systems::Audio
