/*
 * Turns the attributes and templates of a layout into the values of a component. The Value
 * overloads get the written text from Text, which also marks the attribute as read, and change the
 * value only when the attribute is there and fits. Numbers go through ReadNumbers, which answers
 * anything malformed with an empty list, and the callers refuse that by its size. Refuse and the
 * Fail methods throw a LayoutError that points into the file. RefuseUnread has to come after all
 * fields have been asked for, as it fails on what nobody read.
 */
#include "engine/stage/objects/fields.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <iterator>
#include <sstream>

#include "engine/runtime/readable_name.h"

namespace Engine {

namespace {

std::string Quoted(std::string_view text) {
  return '"' + std::string(text) + '"';
}

/// The name of a type without its namespaces.
std::string TypeName(const std::type_info& type) {
  const std::string name = ReadableName(type.name());
  // Without a colon, rfind gives npos, and adding one wraps it to 0: the whole name stays.
  return name.substr(name.rfind(':') + 1);
}

/// The numbers that stand between spaces, or nothing when there is anything else.
template <class T>
std::vector<T> ReadNumbers(std::string_view text) {
  std::vector<T> numbers;
  for (text = Trimmed(text); !text.empty(); text = Trimmed(text)) {
    const auto number = ToNumber<T>(TakeUntil(text, " "));
    // One bad part drops all numbers, so "1 x" gives an empty list rather than a shorter one.
    if (!number || !std::isfinite(*number)) return {};
    numbers.push_back(*number);
  }
  return numbers;
}

}  // namespace

const Fields::Attribute* Fields::Find(std::string_view name) const {
  const auto found = std::find_if(_attributes.rbegin(), _attributes.rend(),
                                  [name](const Attribute& other) { return other.name == name; });
  return found == _attributes.rend() ? nullptr : &*found;
}

std::optional<std::string> Fields::Text(std::string_view name) {
  // Marks every attribute of this name, also those that a later one overrides, or RefuseUnread
  // would complain about them.
  for (Attribute& attribute : _attributes) attribute.is_read |= attribute.name == name;
  const Attribute* attribute = Find(name);
  return attribute ? std::optional<std::string>(attribute->written.value()) : std::nullopt;
}

void Fields::Value(std::string_view name, std::string& value) {
  if (auto text = Text(name)) value = std::move(*text);
}

void Fields::Value(std::string_view name, std::vector<std::string>& words) {
  const auto text = Text(name);
  if (!text) return;
  std::istringstream rest(*text);
  words.assign(std::istream_iterator<std::string>(rest), {});
}

void Fields::Value(std::string_view name, bool& value) {
  Value(name, value, {{"true", true}, {"false", false}});
}

void Fields::Value(std::string_view name, int& value) {
  const auto text = Text(name);
  if (!text) return;
  const auto numbers = ReadNumbers<int>(*text);
  // Refuse never returns, so numbers[0] exists below.
  if (numbers.size() != 1) Refuse(name, "a whole number");
  value = numbers[0];
}

bool Fields::Numbers(std::string_view name, std::span<float> values, std::string_view expected) {
  const auto text = Text(name);
  if (!text) return false;
  const auto numbers = ReadNumbers<float>(*text);
  // A count that matches is tried first; otherwise a single number fills all: "8" for Edges gives
  // 8 on each side.
  if (numbers.size() == values.size()) {
    std::ranges::copy(numbers, values.begin());
  } else if (numbers.size() == 1) {
    std::ranges::fill(values, numbers[0]);
  } else {
    Refuse(name, expected);
  }
  return true;
}

void Fields::Value(std::string_view name, float& value) {
  Numbers(name, {&value, 1}, "a number");
}

void Fields::Value(std::string_view name, Seconds& value) {
  auto seconds = static_cast<float>(value.count());
  if (Numbers(name, {&seconds, 1}, "a number of seconds")) value = Seconds(seconds);
}

void Fields::Value(std::string_view name, Vector2& value) {
  std::array<float, 2> parts;
  if (Numbers(name, parts, "two numbers")) value = {parts[0], parts[1]};
}

void Fields::Value(std::string_view name, Edges& value) {
  std::array<float, 4> parts;
  if (Numbers(name, parts, "four numbers")) value = {parts[0], parts[1], parts[2], parts[3]};
}

void Fields::Value(std::string_view name, Color& value) {
  const auto text = Text(name);
  if (!text) return;
  std::uint32_t digits = 0;
  const char* end = text->data() + text->size();
  const bool has_alpha = text->size() == 9;
  // Seven characters are # and six digits, nine add two for alpha. The number has to reach the end
  // of the text, as from_chars stops quietly at the first character that is no hex digit.
  if (!text->starts_with('#') || (text->size() != 7 && !has_alpha) ||
      std::from_chars(text->data() + 1, end, digits, 16).ptr != end) {
    Refuse(name, "a colour like #FFD84A");
  }
  // "#FFD84A80" gives the colour FFD84A and the last byte 80, which is 128, so alpha is 128 / 255,
  // about 0.5.
  value = has_alpha ? Color::FromHex(digits >> 8, static_cast<float>(digits & 255) / 255)
                    : Color::FromHex(digits);
}

void Fields::Value(std::string_view name, Ease& value) {
  const auto text = Text(name);
  if (!text) return;
  if (const auto ease = Ease::Named(*text)) {
    value = *ease;
    return;
  }
  const auto numbers = ReadNumbers<float>(*text);
  // A curve needs two points or more, two numbers each. A word that is no known ease gives no
  // numbers and ends here too.
  if (numbers.size() < 4 || numbers.size() % 2 != 0) {
    Refuse(name, "an ease like out-back, or the points of a curve");
  }
  std::vector<Vector2> points;
  for (std::size_t i = 0; i < numbers.size(); i += 2) {
    points.push_back({numbers[i], numbers[i + 1]});
  }
  value = Ease::Through(points);
}

void Fields::Child(std::string_view name, Template& child) {
  const auto is_wanted = [name](pugi::xml_node node) {
    return node.name() == std::string_view("Template") && node.attribute("name").value() == name;
  };
  // The layers are searched in order, and the first that has the template decides.
  for (const Layer& layer : _layers) {
    if (const auto node = layer.node.find_node(is_wanted)) {
      const auto element = node.first_child();
      // Neither an empty template nor a second node beside the first is accepted.
      if (!element || element.next_sibling()) {
        layer.file->Fail(node, "A template holds one element");
      }
      child = Template(layer.file, element);
      return;
    }
  }
  Fail(TypeName(typeid(*_component)) + " needs a template " + Quoted(name));
}

void Fields::Refuse(std::string_view name, std::string_view expected) const {
  const std::string reason = " should be " + std::string(expected);
  // Names the place of the attribute itself, which may be in another layer than the first, where
  // Fail points.
  if (const Attribute* attribute = Find(name)) {
    attribute->where.file->Fail(
        attribute->where.node,
        Quoted(attribute->written.name()) + reason + ", not " + Quoted(attribute->written.value()));
  }
  Fail(Quoted(name) + reason);
}

void Fields::RefuseUnread() const {
  for (const Attribute& attribute : _attributes) {
    if (attribute.is_read) continue;
    attribute.where.file->Fail(attribute.where.node,
                               "Nothing here reads " + Quoted(attribute.written.name()));
  }
}

void Fields::Fail(const std::string& reason) const {
  _layers.front().file->Fail(_layers.front().node, reason);
}

void Fields::FailChild(std::string_view path, const std::type_info& type) const {
  std::string wanted = TypeName(typeid(*_component)) + " needs a child " + Quoted(path);
  if (type != typeid(Object)) wanted += " with the component " + TypeName(type);
  Fail(wanted);
}

}  // namespace Engine
