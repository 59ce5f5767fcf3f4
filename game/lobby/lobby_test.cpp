#include <cmath>
#include <vector>

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/touch/button.h"
#include "game/lobby/footer.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/shell/systems/challenge_system.h"
#include "game/shell/systems/systems_fixture.h"

namespace Glintara::Views::Lobby {
namespace {

using testing::ElementsAre;

class LobbyTest : public Systems::SystemsFixture {
 protected:
  LobbyTest() { drawing.SetWatched(false); }

  Engine::Drawing drawing{main.loop, screen};
  Systems::ChallengeSystem challenges;
};

TEST_F(LobbyTest, PlayAnswersOnceTheLobbyIsThere) {
  assets.Write("layouts/LobbyScene.xml", R"(
    <Canvas with="LobbyController"><Image name="Book"/><Button name="Play"/></Canvas>)");
  Note<Config::LobbyTasksCompleteSignal>("complete");
  scenes.LoadAndShowScene("LobbyScene");
  main.Run(Engine::Seconds(1));
  EXPECT_THAT(TakeNotes(), ElementsAre("complete"));
  const Engine::Object* play = stage.ActiveScene().Child("Play");
  ASSERT_TRUE(play);
  EXPECT_TRUE(play->Get<Engine::Button>()->IsInteractable());
}

TEST_F(LobbyTest, TheChosenTabPushesTheOthersAside) {
  assets.Write("layouts/Footer.xml", R"(
    <Canvas>
      <Object with="Footer" size="1000 200">
        <Object name="Highlight"/>
        <Object name="Tabs">
          <Tab/><Tab/><Tab/><Tab/><Tab/>
        </Object>
      </Object>
    </Canvas>)");
  assets.Write("layouts/Tab.xml", R"(
    <Button with="FooterTab"><Object name="Icon"/><Text name="Label"/></Button>)");
  Engine::Object& footer = *stage.LoadScene("Footer")->Children()[0];
  const auto places = [&footer](float page) {
    footer.Get<Footer>()->Show(page);
    std::vector<float> from_left;
    for (const Engine::Object* tab : footer.Child("Tabs")->Children()) {
      from_left.push_back(std::round(tab->AnchoredPosition().x + 500));
    }
    return from_left;
  };
  EXPECT_THAT(places(2), ElementsAre(84, 250, 500, 750, 916));
  EXPECT_THAT(places(0), ElementsAre(168, 418, 584, 750, 916));
  EXPECT_FLOAT_EQ(footer.Child("Highlight")->AnchoredPosition().x, 168 - 500);
}

TEST_F(LobbyTest, TheBarShowsTheWayToTheNextEpisode) {
  assets.Write("layouts/Panel.xml", R"(
    <Canvas with="PlayPanel">
      <Text name="Episode"/><Text name="Progress"/><Image name="Fill"/>
    </Canvas>)");
  const auto progress = [this] {
    return stage.LoadScene("Panel")->Child("Progress")->Get<Engine::Text>()->GetText();
  };
  episodes.SetEpisodes({{.TrophyUpper = 99}, {.TrophyUpper = 299}, {.TrophyUpper = 600}});
  EXPECT_EQ(progress(), "0/100");
  Network::Socket::Response::AuthenticateResponse last_episode;
  last_episode.EpisodeIndex = 2;
  user.Update(last_episode);
  EXPECT_EQ(progress(), "0/600");
}

}  // namespace
}  // namespace Glintara::Views::Lobby
