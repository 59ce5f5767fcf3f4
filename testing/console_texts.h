#pragma once

#include <string>
#include <vector>

#include "engine/runtime/console.h"

namespace Testing {

/// What the console says from here on, one text a message.
class ConsoleTexts : public std::vector<std::string> {
 private:
  const Engine::Handle _listening = Engine::Console::Listen(
      [this](const Engine::ConsoleMessage& message) { push_back(message.text); });
};

}  // namespace Testing
