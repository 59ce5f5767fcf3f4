#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/touch/button.h"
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
