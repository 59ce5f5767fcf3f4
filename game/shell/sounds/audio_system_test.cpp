/*
 * Tests sounds and vibration from the functions that screens call down to the names and impulses
 * that reach the devices. The fixture's tests ask through `AudioPlayer`, `HapticPlayer` or a
 * signal, and compare what `played` and `felt` have recorded. A sound without a delay starts
 * during the call, but an impulse waits for the end of the frame, so the haptic tests need
 * `main.Frame()` first.
 */
#include "game/shell/sounds/audio_system.h"

#include <gmock/gmock.h>
#include <set>
#include <string>
#include <vector>

#include "core/signals/signal_bus.h"
#include "core/text/enum_name.h"
#include "engine/device/local_haptics.h"
#include "game/shell/signals/application_signals.h"
#include "game/shell/sounds/audio_collection.h"
#include "game/shell/sounds/audio_player.h"
#include "game/shell/sounds/haptic_player.h"
#include "game/shell/sounds/haptic_system.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"

namespace Glintara::Systems::Audio {
namespace {

using namespace std::chrono_literals;
namespace HapticPlayer = Common::HapticPlayer;
using Engine::HapticPreset;
using testing::ElementsAre;
using testing::IsEmpty;

class AudioSystemTest : public testing::Test {
 protected:
  // The order of the members matters: `HapticSystem` registers with the current frame loop while
  // it is built, so `main` comes before it, and `audio` needs `sounds` and `config`.
  Testing::SteppedLoop main;
  Engine::Sounds sounds;
  Engine::LocalHaptics device;
  Data::UserConfigModel config;
  HapticSystem haptics;
  AudioSystem audio{sounds, config};

  std::vector<std::string> played;
  // Stands after the list that it fills, so it is destroyed first and its callback can't reach a
  // dead vector.
  Engine::Handle listening =
      sounds.OnStarted([this](std::string_view name) { played.emplace_back(name); });
  std::vector<Engine::Haptic> felt;
  Engine::Handle feeling =
      device.OnPlayed([this](const Engine::Haptic& haptic) { felt.push_back(haptic); });
};

TEST_F(AudioSystemTest, EverySoundHasItsFile) {
  const Testing::ConsoleTexts messages;
  for (const SoundType sound : Qorvel::Core::EnumValues<SoundType>) {
    if (Qorvel::Core::EnumName(sound).empty()) continue;
    // The name decides the way: `BackgroundMusic2` goes to `PlayMusic`, `Bomb` to `PlaySfx`.
    const bool is_music = Qorvel::Core::EnumName(sound).find("Music") != std::string_view::npos;
    is_music ? AudioPlayer::PlayMusic(sound) : AudioPlayer::PlaySfx(sound);
  }
  // All start although no frame passes, because the limit of one start in a frame holds for each
  // effect by itself.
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
  // The second call starts nothing, since that theme is already playing, but the board's music
  // begins again when asked for twice. Counted from 0, the lobby's starts are 0, 2 and 5: even
  // gives the first theme, odd the second.
  EXPECT_THAT(played, ElementsAre("background_music", "board_music", "background_music",
                                  "board_music", "board_music", "background_music2"));
}

TEST_F(AudioSystemTest, TheLobbysThemeBeginsAgainAfterSilence) {
  AudioPlayer::PlayMusic(SoundType::BackgroundMusic);
  Pennoro::Core::Signals::SignalBus::Get<Config::AudioStopMusicSignal>().Emit();
  AudioPlayer::PlayMusic(SoundType::BackgroundMusic);
  EXPECT_THAT(played, ElementsAre("background_music", "background_music2"));
}

TEST_F(AudioSystemTest, AnEffectIsHeardOnceInAFrame) {
  AudioPlayer::PlayOneShotSoundWithDelay(0.1s, SoundType::Win);
  for (int frame = 0; frame < 2; ++frame) {
    for (int bomb = 0; bomb < 11; ++bomb) AudioPlayer::PlaySfx(SoundType::Bomb);
    main.Frame();
  }
  main.Run(0.2s);
  // Of 22 bombs one is left for each of the two frames.
  EXPECT_THAT(played, ElementsAre("bomb", "bomb", "win"));
}

TEST_F(AudioSystemTest, OfAFrameTheStrongestImpulseIsFelt) {
  HapticPlayer::PlayButtonClick();
  HapticPlayer::PlayHaptic(HapticPreset::HeavyImpact);
  for (int blast = 0; blast < 100; ++blast) HapticPlayer::PlayHaptic(HapticPreset::RigidImpact);
  main.Frame();
  HapticPlayer::PlayButtonClick();
  main.Run(0.1s);
  // A hundred weaker impulses don't add up to a stronger one, and the last click has a frame to
  // itself.
  EXPECT_THAT(felt, ElementsAre(HapticPreset::HeavyImpact, HapticPreset::Selection));
}

TEST_F(AudioSystemTest, SwitchingVibrationOffIsNotFelt) {
  HapticPlayer::PlayButtonClick();
  // The click is already waiting, but the setting is read when the frame ends.
  config.Toggle(Data::UserConfigType::Vibration, false);
  main.Frame();
  HapticPlayer::PlayHaptic(HapticPreset::HeavyImpact);
  main.Frame();
  EXPECT_THAT(felt, IsEmpty());
}

TEST(AudioCollection, DrawsOneSoundOfABank) {
  const Testing::SteppedLoop main;
  const AudioCollection steps{.AudioClipBanks = {{{"step_1", "step_2"}}, {}}};
  std::set<std::string> drawn;
  for (int step = 0; step < 50; ++step) drawn.insert(steps.AudioClip());
  EXPECT_THAT(drawn, ElementsAre("step_1", "step_2"));
  // Bank 1 is empty, and 2 and -1 lie outside the two banks.
  EXPECT_EQ(steps.AudioClip(1) + steps.AudioClip(2) + steps.AudioClip(-1), "");
}

}  // namespace
}  // namespace Glintara::Systems::Audio
