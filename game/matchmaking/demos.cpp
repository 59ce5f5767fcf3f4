/*
 * Plays two short animations in a loop, one of a match and one of a propeller. A base class notes
 * where the layout has the stones. Each round it puts them back, lets the subclass arrange the
 * rest in `LayOut` and fill a sequence in `Tell`, and starts over a second after the last step.
 * Times in `Tell` count from the start of the round. Stones are picked by index, so the order of
 * the children in `Pieces` matters.
 */
#include <cstddef>
#include <vector>

#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/particles/particles.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara {

using namespace Engine;
using namespace std::chrono_literals;

namespace {

/// Shows something of the game again and again, for as long as it is seen. Its stones are in
/// `Pieces`, and each time they begin where the layout has them.
class Demo : public Component {
 protected:
  // The places are read here, before a round has moved a stone, and later rounds go back to them.
  // `_places[i]` belongs to `_pieces[i]`.
  void Bind(Fields& fields) override {
    std::vector<Ref<Image>> pieces;
    fields.Child("Pieces", pieces);
    for (const Ref<Image>& piece : pieces) {
      _pieces.emplace_back(piece->Owner());
      _places.push_back(piece->Owner().AnchoredPosition());
    }
  }

  void OnEnable() override { Play(); }
  // The handle is emptied to end the round, so that `Play` isn't called again while nobody sees
  // it.
  void OnDisable() override { _running = {}; }

  virtual void LayOut() {}
  virtual void Tell(const Sequence& demo) = 0;

  void Flash(const Object& place, Color color) {
    _effects->Emit(place.Position(), {.picture = "fx_ring",
                                      .color = color,
                                      .life = 0.35s,
                                      .fade = 0.25s,
                                      .size = 40,
                                      .end_size = 220,
                                      .growth = Ease::OutQuad});
    _effects->Emit(place.Position(), {.picture = "fx_spark",
                                      .count = 7,
                                      .life = 0.5s,
                                      .size = {36, 64},
                                      .end_size = 0,
                                      .distance = {60, 130}});
  }

  std::vector<Ref<Object>> _pieces;
  std::vector<Vector2> _places;
  Ref<Particles> _effects = Child("Effects");

 private:
  void Play() {
    for (std::size_t i = 0; i < _pieces.size(); ++i) {
      // The last round has moved and hidden stones. This comes before `LayOut`, which shifts some
      // of them from their places.
      _pieces[i]->SetAnchoredPosition(_places[i]);
      _pieces[i]->SetActive(true);
    }
    LayOut();
    const Sequence demo;
    Tell(demo);
    demo.Wait(1s);
    _running = demo.OnComplete([this] { Play(); });
  }

  Handle _running;
};

/// The third stone and the one below it change places. Three of a colour burst, and others fall in.
class MatchDemo final : public Demo {
  static constexpr float Above = 260;

  void Bind(Fields& fields) override {
    Demo::Bind(fields);
    _hand_place = _hand->AnchoredPosition();
  }

  void LayOut() override {
    for (const std::size_t falling : {4, 5, 6}) {
      _pieces[falling]->SetAnchoredPosition(_places[falling] + Vector2{0, Above});
    }
    _hand->SetAnchoredPosition(_hand_place);
  }

  void Tell(const Sequence& demo) override {
    // Positive when the third stone lies above the fourth. The hand goes up by it, along with the
    // fourth stone.
    const float row = _places[2].y - _places[3].y;
    demo.At(1s, Tween::MoveAnchored(*_pieces[2], _places[3], 0.45s).SetEase(Ease::OutBack))
        .At(1s, Tween::MoveAnchored(*_pieces[3], _places[2], 0.45s).SetEase(Ease::OutBack))
        .At(1s, Tween::MoveAnchoredY(*_hand, _hand_place.y + row, 0.45s).SetEase(Ease::OutBack))
        .At(1.5s, [this] {
          // The fourth stone has taken the third one's place by 1.45 s, so stones 0, 1 and 3 are
          // now the three of a colour.
          for (const std::size_t matched : {0, 1, 3}) {
            Flash(*_pieces[matched], Color::FromHex(0x4DBBFF));
            _pieces[matched]->SetActive(false);
          }
        });
    Seconds start{1.75};
    for (const std::size_t falling : {4, 5, 6}) {
      demo.At(
          start,
          Tween::MoveAnchored(*_pieces[falling], _places[falling], 0.45s).SetEase(Ease::OutBack));
      // The stones set off at 1.75, 1.8 and 1.85 s. The last lands at 2.3 s, which with the pause
      // makes a round of 3.3 s.
      start += 0.05s;
    }
  }

  Ref<Object> _hand = Child("Hand");
  Vector2 _hand_place;
};

/// Four stones become a propeller, and that flies to its target: the first two change places, then
/// all but the second one gather where the third lies.
class PropellerDemo final : public Demo {
  // Undoes what the last flight has left: the propeller is at its target with a scale of 0.8, and
  // the target itself is hidden.
  void LayOut() override {
    _propeller->SetActive(false);
    _propeller->SetAnchoredPosition(_places[2]);
    _propeller->SetScale(1);
    _shadow->SetActive(false);
    _target->SetActive(true);
    _mark->SetActive(false);
  }

  void Tell(const Sequence& demo) override {
    Gather(demo);
    Fly(demo);
  }

  void Gather(const Sequence& demo) {
    demo.At(0.8s, Tween::MoveAnchored(*_pieces[0], _places[1], 0.3s).SetEase(Ease::Linear))
        .At(0.8s, Tween::MoveAnchored(*_pieces[1], _places[0], 0.3s).SetEase(Ease::Linear));
    // Stone 2 lies there already and stone 1 has left the row, so three stones move but four are
    // hidden at 1.4 s.
    for (const std::size_t piece : {0, 3, 4}) {
      demo.At(1.1s, Tween::MoveAnchored(*_pieces[piece], _places[2], 0.3s).SetEase(Ease::InExpo));
    }
    demo.At(1.4s, [this] {
      for (const std::size_t piece : {0, 2, 3, 4}) _pieces[piece]->SetActive(false);
      _propeller->SetActive(true);
      Flash(*_propeller, Gilt);
    });
    // The shaking ends at 2.6 s, just when `Fly` starts to move the propeller.
    demo.At(1.4s, Tween::PunchScale(*_propeller, {0.25f, 0.25f}, 0.3s))
        .At(1.7s, Tween::ShakePosition(*_propeller, 5, 0.9s, {.fades_out = false}))
        .At(1.9s, [this] { _mark->SetActive(true); });
  }

  /// Up in an arc, and down on its target.
  void Fly(const Sequence& demo) {
    constexpr Seconds Start{2.6};
    constexpr Seconds Flight{1.25};
    const Vector2 goal = _target->AnchoredPosition();
    demo.At(Start, [this] {
      _shadow->SetAnchoredPosition(_propeller->AnchoredPosition());
      _shadow->SetActive(true);
    });
    // 1440 degrees are four whole turns, so the propeller ends as upright as it began and `LayOut`
    // needn't turn it back. `InBack` first moves a little away from its goal, which bends the
    // path. The shadow starts 0.1 s late but takes 0.1 s less, so both arrive at 3.85 s.
    demo.At(Start, Tween::RotateBy(*_propeller, 1440, Flight).SetEase(Ease::Linear))
        .At(Start, Tween::Scale(*_propeller, 1.3f, Flight / 2).SetEase(Ease::OutSine))
        .At(Start + Flight / 2, Tween::Scale(*_propeller, 0.8f, Flight / 2).SetEase(Ease::InSine))
        .At(Start, Tween::MoveAnchoredX(*_propeller, goal.x, Flight).SetEase(Ease::InOutSine))
        .At(Start, Tween::MoveAnchoredY(*_propeller, goal.y, Flight).SetEase(Ease::InBack))
        .At(Start + 0.1s,
            Tween::MoveAnchored(*_shadow, goal, Flight - 0.1s).SetEase(Ease::InOutSine))
        .At(Start + Flight, [this] {
          Flash(*_target, Gilt);
          for (const Ref<Object>& gone : {_propeller, _shadow, _target, _mark}) {
            gone->SetActive(false);
          }
        });
  }

  static constexpr Color Gilt = Color::FromHex(0xFFC95A);

  Ref<Object> _shadow = Child("Shadow");
  Ref<Object> _propeller = Child("Propeller");
  Ref<Object> _target = Child("Target");
  Ref<Object> _mark = Child("Mark");
};

// The classes can't be named outside this file; layouts ask for them by these tags, as in
// `<MatchDemo>`.
const LayoutTag<MatchDemo> MatchTag("MatchDemo");
const LayoutTag<PropellerDemo> PropellerTag("PropellerDemo");

}  // namespace

}  // namespace Glintara
