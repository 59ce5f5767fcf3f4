#pragma once

#include <memory>
#include <pugixml.hpp>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

/// What is wrong in a layout: one line with the file, the line and the reason.
class LayoutError : public std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// The XML of a layout, and where in the file everything stands.
class LayoutFile {
 public:
  /// Null when there is none at this address. Throws LayoutError when it can't be read.
  static std::shared_ptr<const LayoutFile> Find(std::string_view address);

  pugi::xml_node Root() const { return _document.document_element(); }

  [[noreturn]] void Fail(pugi::xml_node where, const std::string& reason) const;

 private:
  [[noreturn]] void Fail(std::ptrdiff_t offset, const std::string& reason) const;

  std::string _path;
  std::string _text;
  pugi::xml_document _document;
};

}  // namespace Engine
