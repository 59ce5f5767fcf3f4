#pragma once

#include <memory>
#include <pugixml.hpp>
#include <string_view>

#include "engine/stage/objects/layout_file.h"

namespace Engine {

class Object;

/// A layout, or a part of one, that can be made any number of times.
///
/// A layout is an XML file under `assets/layouts/`; its address is its name without the extension.
/// Every element is an object with the component that the element is named after; `<Object>` is one
/// without. An element can also be named after another layout: that is made in its place, with the
/// attributes and children that the element adds. It can also say something of what is inside:
///
///     <BoosterButton name="Ice" Icon.picture="booster_ice" Count.text="3/3"/>
class Template {
 public:
  /// Empty until a layout fills it: see `Component::Child`.
  Template() = default;
  /// Throws LayoutError when there is none at this address, or when it can't be read.
  explicit Template(std::string_view address);

  /// Makes the object under a parent, with everything in it. Throws LayoutError.
  Object& Make(Object& parent) const;
  /// The same, not active yet: its components are created now, and enabled when it is first shown.
  Object& MakeHidden(Object& parent) const;

  /// Whether both stand for the same element of a layout.
  friend bool operator==(const Template& a, const Template& b) { return a._element == b._element; }

  /// Throws LayoutError when anything in it can't be made, and calls no component but for `Bind`.
  void Check() const;

 private:
  friend class Fields;
  class Maker;

  Template(std::shared_ptr<const LayoutFile> file, pugi::xml_node element)
      : _file(std::move(file)), _element(element) {}

  std::shared_ptr<const LayoutFile> _file;
  pugi::xml_node _element;
};

}  // namespace Engine
