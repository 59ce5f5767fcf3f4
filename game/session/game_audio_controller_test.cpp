/*
 * Pins down when the effects of a match are felt. The helpers of the fixture put items on a fixed
 * board, let the generator make a log, play its first blast on the view and return the vibrations
 * as text. The listener of the fixture takes the impulses from GameAudioController::EffectOf, so a
 * change there or in the timing of the animations changes the expected strings.
 */
#include "game/session/game_audio_controller.h"

#include <cmath>
#include <initializer_list>
#include <string>
#include <variant>

#include "engine/device/local_haptics.h"
#include "game/board/effects/animations.h"
#include "game/board/view/board_fixture.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/match3/moves/booster_type.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/sounds/haptic_player.h"
#include "game/shell/sounds/haptic_system.h"

namespace Glintara::Views::Game {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

using enum EItemType;

class ImpulsesTest : public Testing::BoardTest {
 protected:
  std::string Tap(EItemType power_up) {
    Put({power_up});
    return Feel(moves.GetPlayData(27).Moves);
  }
  std::string Swipe(EItemType one, EItemType other) {
    Put({one, other});
    return Feel(moves.GetPlayData(SwipeData{27, 28}).Moves);
  }
  // Nothing is added to the board here, but it is still drawn anew, so an earlier use leaves no
  // trace.
  std::string Use(EBoosterType booster) {
    Put({});
    return Feel(moves.GetPlayData(booster, 27).Moves);
  }

 private:
  void Put(std::initializer_list<EItemType> items) {
    // No two neighbours in a row or column are alike, so the drawing holds no match of its own.
    model = DrawBoard({
        "RGBYPORG",
        "GBYPORGB",
        "RGBYPORG",
        "GBYPORGB",
        "RGBYPORG",
        "GBYPORGB",
        "RGBYPORG",
        "GBYPORGB",
    });
    // Items go to tile 27 and onwards, the same tiles that the helpers above tap, swipe or aim at.
    int tile = 27;
    for (const EItemType item : items) model.SetItemAtIndex(tile++, item);
    view.Show(model);
  }

  /// The vibrations of the first blast in a log, without the blasts that it sets off: the time of
  /// each in hundredths of a second, and "!" for a heavy one.
  std::string Feel(const std::vector<int>& log) {
    std::string impulses;
    const Seconds start = main.clock.Time();
    const Handle feeling = device.OnPlayed([&](const Haptic& haptic) {
      // Rounding removes the small errors of many added frames: 0.5999 s is written as 60, not 59.
      impulses += std::to_string(std::lround((main.clock.Time() - start) / 0.01s)) +
                  (haptic == Haptic(HapticPreset::HeavyImpact) ? "! " : " ");
    });
    const auto commands = ReadBoardCommands(log).SuccessValue();
    // Commands of other kinds are passed over until the first blast. Each branch then leaves the
    // loop, so blasts that follow from it add no impulses.
    for (const BoardCommand& command : commands) {
      if (const auto* match = std::get_if<MatchResult>(&command)) {
        view.PlayMatchAnimation(*match);
        break;
      }
      if (const auto* power_up = std::get_if<TriggerPowerUpCommand>(&command)) {
        PlayPowerUp(view, *power_up, [](int) {});
        break;
      }
      if (const auto* combo = std::get_if<TriggerComboCommand>(&command)) {
        PlayCombo(view, *combo, [](int) {});
        break;
      }
      if (const auto* booster = std::get_if<UseBoosterCommand>(&command)) {
        PlayBooster(view, *booster, [](int) {});
        break;
      }
    }
    // These frames make 6 s, enough for the latest impulse expected below, at 4 s. The handle
    // above lives until the return, so it hears them all.
    for (int frame = 0; frame < 600; ++frame) main.Frame(0.01s);
    return impulses;
  }

  LocalHaptics device;
  Data::UserConfigModel settings;
  Systems::HapticSystem haptics;
  Handle listening = view.OnAnimationStarted([](BoardAnimation animation) {
    const auto impulse = GameAudioController::EffectOf(animation).Impulse;
    if (impulse) Common::HapticPlayer::PlayHaptic(*impulse);
  });
  // Members are built in the order of their declaration, so this has to stand before the generator
  // that takes it.
  Random random{1};
  BoardCommandsGenerator moves{model, {.ColorWeights = AllColorsAlike}, main.clock, random};
};

TEST_F(ImpulsesTest, PowerUpsAreFeltWhenTheyBeginAtEachTileAndAtTheirEnds) {
  EXPECT_EQ(Tap(Bomb), "1 10! ");
  EXPECT_EQ(Tap(HorizontalRocket), "1 12 22 32 42 52 62 ");
  EXPECT_EQ(Tap(Propeller), "1 10 60 ");
  EXPECT_EQ(Tap(SuperStone), "1 130 ");
}

// The swipe itself has no impulse in EffectOf, so the one that is felt belongs to the match.
TEST_F(ImpulsesTest, AMatchIsFeltOnce) {
  EXPECT_EQ(Swipe(Yellow, Pink), "1 ");
}

// Two bombs are the one pair here with heavy impulses, at 0.01, 0.6 and 1.5 s.
TEST_F(ImpulsesTest, CombosAreFeltWhenTheirPartsLand) {
  EXPECT_EQ(Swipe(Bomb, Bomb), "1! 60! 150! ");
  EXPECT_EQ(Swipe(Bomb, HorizontalRocket), "1 10 20 30 40 50 ");
  EXPECT_EQ(Swipe(VerticalRocket, HorizontalRocket), "1 16 26 36 46 56 66 ");
  EXPECT_EQ(Swipe(Propeller, Propeller), "1 10 21 32 68 70 112 268 270 312 ");
  EXPECT_EQ(Swipe(Propeller, Bomb), "1 10 65 265 ");
  EXPECT_EQ(Swipe(SuperStone, Bomb), "1 180 ");
  EXPECT_EQ(Swipe(SuperStone, SuperStone), "1 300 320 400 ");
}

// Apart from Triceratops, nothing is felt at the start: the earliest impulse of the others is that
// of the Meteor, at 0.75 s.
TEST_F(ImpulsesTest, BoostersAreFeltAtWhatTheyBlast) {
  EXPECT_EQ(Use(EBoosterType::Hammer), "105 ");
  EXPECT_EQ(Use(EBoosterType::Lightning), "80 ");
  EXPECT_EQ(Use(EBoosterType::LineBomb), "102 117 132 147 ");
  EXPECT_EQ(Use(EBoosterType::Meteor), "75 105 135 ");
  EXPECT_EQ(Use(EBoosterType::SlingShot), "161 282 ");
  EXPECT_EQ(Use(EBoosterType::Triceratops), "1 25 50 75 100 125 150 175 ");
}

TEST_F(ImpulsesTest, AttacksAreOnlyHeard) {
  for (const Core::Match3::BoosterFacts& booster : Core::Match3::AllBoosters) {
    if (booster.Class != Core::Match3::BoosterClass::Attack || !booster.IsBuilt()) continue;
    int heard = 0;
    // Counts the animations as well, since an empty string alone would also come from an attack
    // that plays nothing.
    const Handle hearing = view.OnAnimationStarted([&](auto) { ++heard; });
    EXPECT_EQ(Use(booster.Type), "");
    EXPECT_GT(heard, 0) << Qorvel::Core::ToText(booster.Type);
  }
}

}  // namespace
}  // namespace Glintara::Views::Game
