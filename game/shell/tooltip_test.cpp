/*
 * Steps a bubble built from a small layout through time, and checks that a second text is refused
 * while the first is up and taken once it has gone.
 */
#include "game/shell/tooltip.h"

#include <gtest/gtest.h>

#include "engine/stage/objects/stage.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/tweens/tweens.h"
#include "testing/stepped_loop.h"
#include "testing/temporary_assets.h"

namespace Glintara::UI {
namespace {

using namespace std::chrono_literals;

TEST(TooltipTest, SaysOneThingAtATimeAndGoesByItself) {
  const Testing::TemporaryAssets assets;
  assets.Write("layouts/Bubble.xml",
               R"(<Object with="Tooltip" active="false"><Text name="Text"/></Object>)");
  Testing::SteppedLoop main;
  const Engine::Tweens tweens(main.loop);
  const Engine::Stage stage(main.loop);
  const Engine::Object& bubble = Engine::Template("Bubble").Make(stage.Root());
  auto& tooltip = *bubble.Get<Tooltip>();
  const auto text = [&bubble] { return bubble.Child("Text")->Get<Engine::Text>()->GetText(); };

  tooltip.Show("Locked");
  // Opening takes 0.36 s and the wait 2.1 s, so shrinking starts at 2.46 s: the bubble is still at
  // full scale here.
  main.Run(2.4s);
  tooltip.Show("Sold out");
  EXPECT_EQ(text(), "Locked");
  EXPECT_EQ(bubble.Scale().x, 1);
  // Now at 2.9 s, past the end at 2.82 s.
  main.Run(0.5s);
  EXPECT_FALSE(bubble.IsActive());
  tooltip.Show("Sold out");
  EXPECT_EQ(text(), "Sold out");
}

}  // namespace
}  // namespace Glintara::UI
