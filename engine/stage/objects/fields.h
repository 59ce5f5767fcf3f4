#pragma once

#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"
#include "engine/runtime/plain_text.h"
#include "engine/stage/geometry/color.h"
#include "engine/stage/geometry/ease.h"
#include "engine/stage/geometry/geometry.h"
#include "engine/stage/objects/layout_file.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/objects/template.h"

namespace Engine {

/// What a layout gives to a component. `Bind` asks for each field by name:
///
///     void Spin::Bind(Fields& fields) { fields.Value("period", _period); }
///
/// Children that are always there need no `Bind`: see `Component::Child`.
/// Whatever doesn't fit ends the loading, and the message names the file and the line.
class Fields {
 public:
  // Attributes. A missing one leaves the value as it is. Several numbers stand between spaces.
  void Value(std::string_view name, std::string& value);
  void Value(std::string_view name, bool& value);
  void Value(std::string_view name, int& value);
  void Value(std::string_view name, float& value);
  void Value(std::string_view name, Seconds& value);
  /// One number counts for both.
  void Value(std::string_view name, Vector2& value);
  /// Left, top, right, bottom; one number counts for all.
  void Value(std::string_view name, Edges& value);
  /// Words between spaces.
  void Value(std::string_view name, std::vector<std::string>& words);
  /// "#FFD84A", or "#FFD84A80" with alpha.
  void Value(std::string_view name, Color& value);
  /// "out-back", or the points of a free curve: "0 0  0.4 1.1  1 1".
  void Value(std::string_view name, Ease& value);

  template <class T>
  struct Choice {
    std::string_view name;
    T value;
  };
  /// `fields.Value("from", _from, {{"left", Side::Left}, {"right", Side::Right}});`
  template <class T>
  void Value(std::string_view name, T& value,
             std::initializer_list<Choice<std::type_identity_t<T>>> choices);

  // What the component works with: objects below its own, found as `Object::Child` finds them, or a
  // component that they have.
  template <class T>
  void Child(std::string_view path, Ref<T>& child);
  template <class T>
  void OptionalChild(std::string_view path, Ref<T>& child);
  /// Everything directly below the object at `path` that has a `T`.
  template <class T>
  void Child(std::string_view path, std::vector<Ref<T>>& children);
  /// What `<Template name="...">` holds. It isn't made with the rest.
  void Child(std::string_view name, Template& child);

  /// The attribute as it is written, for values that only the component understands.
  std::optional<std::string> Text(std::string_view name);
  /// Ends the loading because the attribute isn't `expected`.
  [[noreturn]] void Refuse(std::string_view name, std::string_view expected) const;

 private:
  friend class Template;
  friend struct WantedChild;

  /// The element, and below it the root of the layout that it stands for, if it does.
  struct Layer {
    std::shared_ptr<const LayoutFile> file;
    pugi::xml_node node;
  };

  struct Attribute {
    std::string_view name;
    pugi::xml_attribute written;
    Layer where;
    bool is_read = false;
  };

  /// The attribute with this name that counts; null when there is none.
  const Attribute* Find(std::string_view name) const;
  [[noreturn]] void Fail(const std::string& reason) const;
  [[noreturn]] void FailChild(std::string_view path, const std::type_info& type) const;
  /// False when there is no such attribute.
  bool Numbers(std::string_view name, std::span<float> values, std::string_view expected);
  void RefuseUnread() const;

  std::vector<Layer> _layers;
  std::vector<Attribute> _attributes;  // of several with one name, the last one counts
  Object* _object = nullptr;
  const Component* _component = nullptr;  // that is asking
};

template <class T>
void Fields::Value(std::string_view name, T& value,
                   std::initializer_list<Choice<std::type_identity_t<T>>> choices) {
  const auto text = Text(name);
  if (!text) return;
  for (const auto& choice : choices) {
    if (choice.name != *text) continue;
    value = choice.value;
    return;
  }
  Refuse(name, "one of " + Joined(choices, ", ", &Choice<T>::name));
}

template <class T>
void Fields::OptionalChild(std::string_view path, Ref<T>& child) {
  Object* object = _object->Child(path);
  if (!object) return;
  if constexpr (std::is_same_v<T, Object>) {
    child = object;
  } else {
    child = object->Get<T>();
    if (!child) FailChild(path, typeid(T));
  }
}

template <class T>
void Fields::Child(std::string_view path, Ref<T>& child) {
  OptionalChild(path, child);
  if (!child) FailChild(path, typeid(T));
}

template <class T>
void Fields::Child(std::string_view path, std::vector<Ref<T>>& children) {
  Ref<Object> parent;
  Child(path, parent);
  for (Object* child : parent->Children()) {
    if (T* component = child->Get<T>()) children.push_back(component);
  }
}

template <class Member>
WantedChild::operator Member() const {
  Member child;
  if (Fields* fields = current<Fields>) {
    fields->_component = &component;
    fields->Child(path, child);
  }
  return child;
}

}  // namespace Engine
