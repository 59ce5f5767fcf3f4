/*
 * Plays conversations line by line through the speech bubbles, with one guide speaking at a time.
 * Hold calls Say for each line and waits long enough for it to be read. The counter _conversations
 * tells a waiting Hold that a newer Hold or a Hush has taken over.
 */
#include "game/lobby/table_talk.h"

#include <cstddef>
#include <string>

#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"
#include "engine/storage/texts.h"
#include "framework/display/text_utils.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<TableTalk> Tag("TableTalk");

namespace {

std::string WordsOf(const Line& line) {
  return Qorvel::Core::Format(
      Texts::Current().Get(line.Key),
      Qtr::Utils::TextUtils::GetNameForSentence(Data::UserDataModel::Current().Name()));
}

Seconds TimeToRead(const std::string& words) {
  // A text of 20 bytes stays for 0.9 + 0.8 = 1.7 seconds.
  return 0.9s + 0.04s * static_cast<double>(words.size());
}

}  // namespace

Task<> TableTalk::Hold(std::span<const Line> conversation) {
  const int number = ++_conversations;
  for (const Line& line : conversation) {
    Say(line);
    co_await Delay(TimeToRead(WordsOf(line)));
    // Leaves without Hush, which would silence the conversation that took over.
    if (number != _conversations) co_return;
  }
  Hush();
}

void TableTalk::Hush() {
  ++_conversations;
  for (const Guide guide : {Guide::Girl, Guide::Boy, Guide::Bird}) Close(guide);
}

void TableTalk::Say(const Line& line) {
  for (const Guide guide : {Guide::Girl, Guide::Boy, Guide::Bird}) {
    if (guide != line.Speaker) Close(guide);
  }
  // The order of _speakers has to match the values of Guide.
  const auto& [figure, bubble] = _speakers[static_cast<std::size_t>(line.Speaker)];
  bubble->Say(WordsOf(line));
  if (line.Speaker == Guide::Bird) {
    figure->SetActive(false);  // hidden at the table while it speaks at the front
  } else {
    Tween::PunchPosition(*figure, {0, 16}, 0.45s);
  }
}

void TableTalk::Close(Guide guide) {
  const auto& [figure, bubble] = _speakers[static_cast<std::size_t>(guide)];
  // Bubbles that are not open are skipped, so Say can call this for everyone who isn't speaking.
  if (!bubble->Owner().IsActive()) return;
  bubble->Hush();
  if (guide == Guide::Bird) figure->SetActive(true);
}

}  // namespace Glintara::Views::Lobby
