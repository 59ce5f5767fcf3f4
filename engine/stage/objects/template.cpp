/*
 * Builds a tree of objects from a layout's XML in several passes over one list of elements. The
 * tree is filled first, with components added once the children are there; then dotted attributes
 * move to the child they speak of, objects are placed, and last the components read their fields.
 * Nothing begins until all of that has worked, so a mistake anywhere can still undo the whole
 * tree. A template itself is just a shared file and a node in it, which making an object doesn't
 * change.
 */
#include "engine/stage/objects/template.h"

#include <algorithm>
#include <deque>
#include <sstream>
#include <utility>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/objects/read_placement.h"
#include "engine/stage/objects/stage.h"

namespace Engine {

/// Turns elements into objects: first all of them, then what their attributes say, which may be
/// about anything below.
class Template::Maker {
 public:
  Object& Make(const Template& from, Object& parent) {
    if (!from._file) throw std::logic_error("The template is empty.");
    Object& top = parent.AddChild("");
    top.SetState(Object::State::InTheMaking);
    top.UpdateShown();
    try {
      Fill(top, {from._file, from._element});
      // Parents stand before their children in the list, so going backwards handles the inner ones
      // first. If an inner element says Ring.text="Somebody" and one around it says
      // Near.Ring.text="Ann", then "Ann" is appended later, and the later value is the one read.
      for (auto element = _elements.rbegin(); element != _elements.rend(); ++element) {
        PassOn(*element);  // the outermost comes last, and counts
      }
      // All are placed before any is bound, so a component's `Bind` finds ids and placements set,
      // wherever in the tree it looks.
      for (Fields& element : _elements) Place(element);
      for (Fields& element : _elements) Bind(element);
    } catch (...) {
      top.DestroyNow();
      throw;
    }
    return top;
  }

 private:
  void Fill(Object& object, Fields::Layer layer) {
    Fields& element = _elements.emplace_back();
    element._object = &object;
    element._layers.push_back(std::move(layer));
    const std::size_t open_layouts = _open_layouts.size();
    const MakeComponent make_own = FindOwnComponent(element);
    CollectAttributes(element);
    object._name = element.Text("name").value_or(element._layers.front().node.name());

    for (auto inner = element._layers.rbegin(); inner != element._layers.rend(); ++inner) {
      for (const auto child : inner->node.children()) {
        if (child.type() != pugi::node_element) {
          inner->file->Fail(child, "A text has to be an attribute");
        }
        if (child.name() != std::string_view("Template")) {
          Fill(object.AddChild(""), {inner->file, child});
        }
      }
    }
    // Closes the layouts that this element opened, so that a sibling may stand for the same one.
    _open_layouts.resize(open_layouts);
    AddComponents(element, make_own);  // their members may begin with a child
  }

  static void CollectAttributes(Fields& element) {
    for (auto layer = element._layers.rbegin(); layer != element._layers.rend(); ++layer) {
      for (const auto attribute : layer->node.attributes()) {
        element._attributes.push_back({attribute.name(), attribute, *layer});
      }
    }
  }

  static void AddComponents(Fields& element, MakeComponent make_own) {
    const MakeCurrent asked(element);
    if (make_own) element._object->Add(make_own());
    element.Text("with");  // counts as read; each layer adds its own
    for (const Fields::Layer& layer : element._layers) {
      std::istringstream more(layer.node.attribute("with").value());
      for (std::string tag; more >> tag;) {
        const auto make = FindLayoutTag(tag);
        if (!make) layer.file->Fail(layer.node, "There is no component \"" + tag + '"');
        element._object->Add(make());
      }
    }
  }

  /// The component that the element is named after; none for a plain object. Where the name is that
  /// of another layout, the element stands for that layout's root.
  MakeComponent FindOwnComponent(Fields& element) {
    // Goes from root to root until a name is "Object" or a component, adding a layer for each
    // layout on the way. Components are looked up first: where a component and a layout are both
    // called Street, the element is the component.
    for (;;) {
      const std::string tag = element._layers.back().node.name();
      if (tag == "Object") return nullptr;
      if (const auto make = FindLayoutTag(tag)) return make;

      auto file = LayoutFile::Find(tag);
      if (!file) element.Fail("There is no component and no layout \"" + tag + '"');
      if (std::ranges::count(_open_layouts, tag) > 0) element.Fail('"' + tag + "\" holds itself");
      _open_layouts.push_back(tag);
      // Taken before `file` is moved into the layer, as the pointer is null after that.
      const auto root = file->Root();
      element._layers.push_back({std::move(file), root});
    }
  }

  /// Gives `Icon.picture="ice"` to the child "Icon", in place of the picture that it has.
  void PassOn(Fields& element) {
    for (Fields::Attribute& attribute : element._attributes) {
      const std::size_t dot = attribute.name.rfind('.');
      if (dot == std::string_view::npos) continue;
      std::string path(attribute.name.substr(0, dot));
      std::ranges::replace(path, '.', '/');
      const auto child =
          std::ranges::find(_elements, element._object->Child(path), &Fields::_object);
      if (child == _elements.end()) {
        attribute.where.file->Fail(attribute.where.node, "There is no child \"" + path + '"');
      }
      attribute.is_read = true;
      // The new name has no dot left, so the child, whose own turn is already over, needs no
      // second visit. `written` and `where` stay those of the outer element, so a message can name
      // "Post.count" and the line where it stands.
      child->_attributes.push_back(
          {attribute.name.substr(dot + 1), attribute.written, attribute.where});
    }
  }

  static void Place(Fields& element) {
    Object& object = *element._object;
    if (const auto id = element.Text("id")) Stage::Current().SetId(*id, object);
    element.Value("active", object._is_active);
    object.SetPlacement(ReadPlacement(element));
  }

  static void Bind(Fields& element) {
    const auto& components = element._object->_components;
    for (std::size_t i = 0; i < components.size(); ++i) {  // one may add others
      element._component = components[i].get();
      components[i]->Bind(element);
    }
    // Comes after the last component, because an attribute that one doesn't read may be meant for
    // another.
    element.RefuseUnread();
  }

  // A deque, since `Fill` holds a reference to its element while the recursion appends more; a
  // growing vector would move them.
  std::deque<Fields> _elements;
  std::vector<std::string> _open_layouts;
};

Template::Template(std::string_view address) : _file(LayoutFile::Find(address)) {
  if (!_file) throw LayoutError("There is no layout \"" + std::string(address) + '"');
  _element = _file->Root();
}

Object& Template::Make(Object& parent) const {
  Object& object = Maker().Make(*this, parent);
  object.Begin();
  return object;
}

Object& Template::MakeHidden(Object& parent) const {
  Object& object = Maker().Make(*this, parent);
  // Has to come before `Begin`, so that the components are created there but not enabled.
  object.SetActive(false);
  object.Begin();
  return object;
}

void Template::Check() const {
  Object& parent = Stage::Current().Root();
  Maker().Make(*this, parent).DestroyNow();
  // `Fill` passes over Template elements, so what they hold is made here one by one, however deep
  // it is nested.
  for (const auto& inner : _element.select_nodes(".//Template/*")) {
    Maker().Make(Template(_file, inner.node()), parent).DestroyNow();
  }
}

}  // namespace Engine
