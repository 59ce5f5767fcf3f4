/*
 * Appends JSON to one string while tracking where it stands. `_open` is a stack of brackets,
 * `_needs_comma` tells that a value came before, and `_has_key` that a key awaits its value.
 * Values pass through `BeforeValue`, their text and `AfterValue`; brackets do the same in two
 * halves, `Open` and `Close`.
 */
#include "core/json/json_fragment.h"

#include <cmath>
#include <stdexcept>

#include "core/text/json_escapes.h"
#include "core/text/text.h"

namespace Qorvel::Core::JsonUtil {

namespace {

std::string NumberText(std::floating_point auto number) {
  return std::isfinite(number) ? ToText(number) : "null";
}

}  // namespace

void JsonFragment::ObjectEnd() {
  // `Close` removes the last bracket without a check, so there has to be one.
  if (_open.empty()) throw std::logic_error("Attempted to end an object while not in an object.");
  if (_open.back() != '{')
    throw std::logic_error("Attempted to end an object while inside an array.");
  Close('}');
}

void JsonFragment::ArrayEnd() {
  if (_open.empty()) throw std::logic_error("Attempted to end an array while not in an array.");
  if (_open.back() != '[')
    throw std::logic_error("Attempted to end an array while inside an object.");
  Close(']');
}

void JsonFragment::Write(std::string_view text) {
  BeforeValue();
  AppendQuoted(_json, text);
  AfterValue();
}

void JsonFragment::Write(double number) {
  WriteRaw(NumberText(number));
}

void JsonFragment::Write(float number) {
  WriteRaw(NumberText(number));
}

void JsonFragment::Write(const JsonFragment& fragment) {
  if (!BeforeSplice(fragment._json.empty())) return;
  _json += fragment._json;
  // Groups left open in the other fragment are now open here and have to be ended here.
  _open += fragment._open;
  _needs_comma = fragment._needs_comma;
  _has_key = fragment._has_key;
}

void JsonFragment::ObjectKey(std::string_view key) {
  // Set first, or `BeforeValue` would refuse the key inside an object. It stays set for the value.
  _has_key = true;
  BeforeValue();
  AppendQuoted(_json, key);
  _json += ':';
}

void JsonFragment::BeforeValue() {
  // Only the innermost group counts. Outside of any group no key is demanded, which allows loose
  // members.
  if (!_has_key && _open.ends_with('{')) {
    throw std::logic_error("Attempted to write a value when an object key was expected.");
  }
  if (!_needs_comma) return;
  _json += ',';
  StartLine();
  _needs_comma = false;
}

void JsonFragment::AfterValue() {
  _needs_comma = true;
  _has_key = false;
}

bool JsonFragment::BeforeSplice(bool is_empty) {
  if (is_empty) {
    // A key must not stay without a value; elsewhere an empty fragment leaves no trace, not even a
    // comma.
    if (_has_key) WriteNull();
    return false;
  }
  _has_key = true;  // the text may hold keys
  BeforeValue();
  return true;
}

void JsonFragment::WriteRaw(std::string_view json) {
  BeforeValue();
  _json += json;
  AfterValue();
}

void JsonFragment::Open(char bracket) {
  BeforeValue();
  _json += bracket;
  _open += bracket;
  // The bracket has used up the key, so a new object demands keys of its own.
  _has_key = false;
  StartLine();
}

void JsonFragment::Close(char bracket) {
  // Removed before the new line, so that the bracket is indented one level less than the contents.
  _open.pop_back();
  StartLine();
  _json += bracket;
  AfterValue();
}

void JsonFragment::StartLine() {
  if (!_tab) return;
  _json += '\n';
  for (std::size_t i = 0; i < _open.size(); ++i) _json += *_tab;
}

}  // namespace Qorvel::Core::JsonUtil
