/*
 * Checks two parts of the lobby on small layouts that each test writes itself: which page is in
 * view after the lobby is loaded again, and where the footer puts its tabs and separators. The
 * first test works through whole scenes and simulated time, since the page has to be carried from
 * the old scene to the new one. The second calls the footer directly and reads positions.
 */
#include <cmath>
#include <string>
#include <vector>

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/touch/pages.h"
#include "engine/stage/touch/touches.h"
#include "game/lobby/footer.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/systems/systems_fixture.h"

namespace Glintara::Views::Lobby {
namespace {

using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using testing::ElementsAre;

class LobbyPagesTest : public Systems::SystemsFixture {
 protected:
  Engine::Touches touches{main.loop};
  Engine::Drawing drawing{main.loop, screen};
};

TEST_F(LobbyPagesTest, ALostConnectionTurnsNoPage) {
  assets.Write("layouts/LobbyScene.xml", R"(
    <Canvas with="LobbyPages">
      <Image name="Veil"/>
      <Pages page="2" size="1000 1000"><Image/><Image/><Image/><Image/><Image/></Pages>
      <Object name="Footer" with="Footer">
        <Object name="Highlight"/><Object name="Tabs"/><Object name="Separators"/>
      </Object>
    </Canvas>)");
  assets.Write("layouts/GameEndScene.xml", "<Canvas/>");
  const auto page = [this] {
    return stage.ActiveScene().Child("Pages")->Get<Engine::Pages>()->Page();
  };
  const auto open = [this] {
    scenes.LoadAndShowScene("LobbyScene");
    main.Run(1s);
  };
  open();
  SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(Config::LobbyPage::Friends);
  main.Run(0.5s);
  // Loads the lobby over itself. LobbyPages reads the page of the old scene while that one is
  // still active and asks for it again in OnStart, so page 2 of the layout gives way to 4.
  open();
  EXPECT_EQ(page(), 4);

  scenes.LoadAndShowScene("GameEndScene");
  main.Run(1s);
  open();
  EXPECT_EQ(page(), 2) << "after a match, the next one can begin";
}

TEST_F(LobbyPagesTest, TheChosenTabPushesTheOthersAside) {
  assets.Write("layouts/Tabs.xml", R"(
    <Canvas>
      <Object with="Footer" size="1000 200">
        <Object name="Highlight"/>
        <Object name="Tabs"><Tab/><Tab/><Tab/><Tab/><Tab/></Object>
        <Object name="Separators"><Line/><Line/><Line/><Line/></Object>
      </Object>
    </Canvas>)");
  assets.Write("layouts/Tab.xml", R"(
    <Object with="FooterTab"><Object name="Icon"/><Text name="Label"/></Object>)");
  assets.Write("layouts/Line.xml", R"(<Object with="CanvasGroup"/>)");
  Engine::Object& footer = *stage.LoadScene("Tabs")->Children()[0];
  // Positions count from the middle of the footer, which is 1000 wide, so adding 500 turns them
  // into distances from its left edge.
  const auto places = [&footer](float page, const char* of = "Tabs") {
    footer.Get<Footer>()->Show(page);
    std::vector<float> from_left;
    for (const Engine::Object* one : footer.Child(of)->Children()) {
      from_left.push_back(std::round(one->AnchoredPosition().x + 500));
    }
    return from_left;
  };
  EXPECT_THAT(places(2, "Separators"), ElementsAre(166, 332, 664, 830));
  // The chosen tab takes about 332 and each other one 166, so its centre lies 250 from its
  // neighbours' centres, while the outer pairs are 166 apart.
  EXPECT_THAT(places(2), ElementsAre(84, 250, 500, 750, 916));
  EXPECT_THAT(places(0), ElementsAre(168, 418, 584, 750, 916));
  EXPECT_FLOAT_EQ(footer.Child("Highlight")->AnchoredPosition().x, 168 - 500);
}

}  // namespace
}  // namespace Glintara::Views::Lobby
