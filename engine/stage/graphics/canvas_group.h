#pragma once

#include "engine/stage/objects/component.h"

namespace Engine {

/// Fades its object with all children, or keeps touches from them.
class CanvasGroup final : public Component {
 public:
  float Alpha() const { return _alpha; }
  void SetAlpha(float alpha) { _alpha = alpha; }

  bool IsTouchable() const { return _is_touchable; }
  void SetTouchable(bool is_touchable) { _is_touchable = is_touchable; }

 protected:
  void Bind(Fields& fields) override;

 private:
  float _alpha = 1;
  bool _is_touchable = true;
};

}  // namespace Engine
