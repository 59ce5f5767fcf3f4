#pragma once

#include <concepts>
#include <memory>
#include <string_view>

#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"

namespace Engine {

using MakeComponent = std::unique_ptr<Component> (*)();
void AddLayoutTag(std::string_view name, MakeComponent make);
/// Null when no component has this name.
MakeComponent FindLayoutTag(std::string_view name);

/// Lets layouts use a component by its name. Once, in the component's .cpp file:
/// `const LayoutTag<InfoPopup> Tag("InfoPopup");`
template <std::derived_from<Component> T>
class LayoutTag {
 public:
  explicit LayoutTag(std::string_view name) {
    AddLayoutTag(name, []() -> std::unique_ptr<Component> { return std::make_unique<T>(); });
  }
};

}  // namespace Engine
