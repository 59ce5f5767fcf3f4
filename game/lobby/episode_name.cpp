#include "game/lobby/episode_name.h"

#include "core/text/text.h"
#include "engine/storage/texts.h"

namespace Glintara::Views::Lobby {

std::string EpisodeName(const Data::Episode& episode) {
  if (episode.EpisodeNumber == 0) return episode.EpisodeTitle;
  return Qorvel::Core::Format(Engine::Texts::Current().Get("Lobby/episode_title"),
                              episode.EpisodeNumber, episode.EpisodeTitle);
}

}  // namespace Glintara::Views::Lobby
