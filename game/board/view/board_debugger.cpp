#include <string>
#include <vector>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/template.h"
#include "game/board/view/board_animation_controller.h"

namespace Glintara::Views::Game {

using namespace Engine;
using Core::Match3::MatchGrid;

namespace {

/// For developers: writes on every tile which kind of item the model has there, as a number.
class BoardDebugger final : public Component {
 protected:
  void Bind(Fields&) override { _board = Owner().GetInParents<BoardAnimationController>(); }

  void OnUpdate() override {
    while (_texts.size() < MatchGrid.TileCount()) {
      _texts.push_back(_text.Make(Owner()).Get<Text>());
    }
    for (const int tile : MatchGrid.AllTiles()) {
      const auto item = static_cast<int>(_board->Model().GetItemAtIndex(tile));
      _texts[tile]->SetText(std::to_string(item));
    }
  }

 private:
  Template _text = Child("Text");
  Ref<BoardAnimationController> _board;
  std::vector<Ref<Text>> _texts;  // by tile
};

const LayoutTag<BoardDebugger> Tag("BoardDebugger");

}  // namespace

}  // namespace Glintara::Views::Game
