#include "game/board/view/board_debugger.h"

#include <string>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Game {

using namespace Engine;

const LayoutTag<BoardDebugger> Tag("BoardDebugger");

void BoardDebugger::Bind(Fields& fields) {
  fields.Child("Text", _text);
  _board = Owner().GetInParents<BoardAnimationController>();
}

void BoardDebugger::OnUpdate() {
  while (_texts.size() < Core::Match3::MatchGrid.TileCount()) {
    _texts.push_back(_text.Make(Owner()).Get<Text>());
  }
  for (const int tile : Core::Match3::MatchGrid.AllTiles()) {
    const auto item = static_cast<int>(_board->Model().GetItemAtIndex(tile));
    _texts[tile]->SetText(std::to_string(item));
  }
}

}  // namespace Glintara::Views::Game
