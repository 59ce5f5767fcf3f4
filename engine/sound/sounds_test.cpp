/*
 * Checks what listeners are told, which needs no device, and then what SDL_mixer really plays. The
 * fixture steps the main loop itself, so the speaker can't arrive before a test waits on that
 * loop. `heard` collects starts as names and ends as "no " with the name.
 */
#include "engine/sound/sounds.h"

#include <SDL_mixer.h>
#include <filesystem>
#include <gmock/gmock.h>
#include <optional>
#include <string>
#include <vector>

#include "engine/runtime/waits.h"
#include "engine/sound/speaker.h"
#include "engine/storage/folders.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"
#include "testing/wait.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class SoundsTest : public testing::Test {
 protected:
  Testing::SteppedLoop main;
  Testing::ConsoleTexts messages;
  std::vector<std::string> heard;
  // Declared after what it and its listeners use, and before the two handles, which therefore end
  // first.
  Sounds sounds;
  const Handle starts = sounds.OnStarted([this](auto name) { heard.emplace_back(name); });
  const Handle ends =
      sounds.OnEnded([this](auto name) { heard.push_back("no " + std::string(name)); });
};

TEST_F(SoundsTest, TellWhatStartsAndWhatIsEndedWithoutAnyDevice) {
  Handle countdown = sounds.Start("turn_end_five_sec");
  sounds.Play("bomb");
  countdown.End();
  EXPECT_THAT(heard, ElementsAre("turn_end_five_sec", "bomb", "no turn_end_five_sec"));

  sounds.Play("no_such_sound");
  EXPECT_THAT(messages, ElementsAre(HasSubstr("no_such_sound.ogg")));
  // Still three: a sound without a file is reported on the console and not to the listeners.
  EXPECT_EQ(heard.size(), 3);
}

TEST_F(SoundsTest, PlayOnePieceOfMusicAtATime) {
  Handle music = sounds.StartMusic("background_music");
  music = sounds.StartMusic("board_music");  // the old handle ends after the new music has begun
  EXPECT_THAT(heard, ElementsAre("background_music", "no background_music", "board_music"));
  music.End();
  EXPECT_EQ(heard.back(), "no board_music");
}

TEST_F(SoundsTest, AreHeardOnceTheSpeakerIsOpenAndUntilTheirHandlesEnd) {
  // Its folder needn't exist; the speaker then simply has no effects.
  std::optional<Speaker> other("none");  // only an open device may be asked what it plays
  Handle music = sounds.StartMusic("background_music");
  Testing::Wait(Until([] { return Mix_PlayingMusic() != 0; }), main.loop);
  // The mixer counts how often it was opened, so the music goes on with the speaker of `sounds`.
  other.reset();
  EXPECT_TRUE(Mix_PlayingMusic());
  Handle countdown = sounds.Start("turn_end_five_sec");
  // Counts channels with effects; music isn't among them.
  EXPECT_EQ(Mix_Playing(-1), 1);
  countdown.End();
  EXPECT_EQ(Mix_Playing(-1), 0);

  music = sounds.StartMusic("board_music");
  EXPECT_EQ(Mix_FadingMusic(), MIX_FADING_OUT);
  // Music that fades out counts as playing, too. Only both conditions together mean that the new
  // piece has begun.
  Testing::Wait(Until([] { return !Mix_FadingMusic() && Mix_PlayingMusic(); }), main.loop);
  music.End();
  EXPECT_EQ(Mix_FadingMusic(), MIX_FADING_OUT);
  Testing::Wait(Until([] { return !Mix_PlayingMusic(); }), main.loop);
}

}  // namespace
}  // namespace Engine
