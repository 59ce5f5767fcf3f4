/*
 * Builds the label of an episode: the translated title alone for number 0, otherwise number and
 * title put into a translated pattern.
 */
#include "game/lobby/episode_name.h"

#include "core/text/text.h"
#include "engine/storage/texts.h"

namespace Glintara::Views::Lobby {

std::string EpisodeName(const Data::Episode& episode) {
  auto& texts = Engine::Texts::Current();
  const std::string title = texts.Translated(episode.EpisodeTitle);
  if (episode.EpisodeNumber == 0) return title;
  return Qorvel::Core::Format(texts.Get("Lobby/episode_title"), episode.EpisodeNumber, title);
}

}  // namespace Glintara::Views::Lobby
