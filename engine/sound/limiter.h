#pragma once

#include <span>

namespace Engine {

/// Makes a mix quieter where it is too loud for the device: many equal sounds that start together
/// would crackle otherwise. What is quiet passes unchanged.
class Limiter {
 public:
  /// `samples` of the left and the right side take turns; 1 is the loudest that a device can play.
  void Process(std::span<float> samples);

 private:
  float _gain = 1;
};

}  // namespace Engine
