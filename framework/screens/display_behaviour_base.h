#pragma once

#include <string>

#include "engine/runtime/clock.h"
#include "engine/stage/geometry/ease.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/tweens/tween.h"

namespace Qtr::Popups::Behaviours {

struct AnimationInfo {
  Engine::Seconds Duration{0.369};
  float StartValue = 0;
  Engine::Ease Easing = Engine::Ease::OutBack;
};

/// An animation that a popup plays when it comes or goes, or only one of the parts right below it.
class DisplayBehaviourBase : public Engine::Component {
 public:
  virtual Engine::Tween Run() = 0;

 protected:
  /// `moment` is "show" or "hide": a popup has one animation for each.
  explicit DisplayBehaviourBase(std::string moment) : _moment(std::move(moment)) {}

  /// "show-duration", "show-from" and "show-ease".
  void Bind(Engine::Fields& fields) override;

  const AnimationInfo& Info() const { return _info; }

 private:
  const std::string _moment;
  AnimationInfo _info;
};

class ShowBehaviour : public DisplayBehaviourBase {
 protected:
  ShowBehaviour() : DisplayBehaviourBase("show") {}
};

class HideBehaviour : public DisplayBehaviourBase {
 protected:
  HideBehaviour() : DisplayBehaviourBase("hide") {}
};

}  // namespace Qtr::Popups::Behaviours
