/*
 * Compares the size that layouts give to a picture with the proportions of its SVG drawing, so
 * that nothing looks stretched or squashed.
 */
#include <filesystem>
#include <gtest/gtest.h>
#include <pugixml.hpp>
#include <sstream>
#include <string>

#include "engine/stage/geometry/geometry.h"
#include "engine/storage/folders.h"

namespace Glintara {
namespace {

using namespace Engine;

Vector2 TwoNumbers(const char* text) {
  Vector2 numbers;
  std::istringstream(text) >> numbers.x >> numbers.y;
  return numbers;
}

/// Soft light and shadows may have any shape, and so may what has slices for that.
bool HasAShape(const std::string& picture, const pugi::xml_node& drawing) {
  return !picture.starts_with("fx_") && !picture.starts_with("glow_") && picture != "fly_shadow" &&
         picture != "wire" && !drawing.attribute("data-slices");
}

TEST(Layouts, KeepTheShapeOfPictures) {
  int count = 0;
  for (const auto& file : std::filesystem::directory_iterator(AssetsFolder() / "layouts")) {
    pugi::xml_document layout;
    ASSERT_TRUE(layout.load_file(file.path().c_str()));
    for (const pugi::xpath_node& found : layout.select_nodes("//*[@picture and @size]")) {
      const std::string picture = found.node().attribute("picture").value();
      const Vector2 size = TwoNumbers(found.node().attribute("size").value());
      pugi::xml_document drawing;
      // Pictures without an SVG of that name have nothing to compare with, and are passed over.
      if (!drawing.load_file((AssetsFolder() / "pictures" / (picture + ".svg")).c_str())) continue;
      const pugi::xml_node root = drawing.document_element();
      if (!HasAShape(picture, root) || size.y == 0) continue;
      ++count;
      const float drawn = root.attribute("width").as_float() / root.attribute("height").as_float();
      // A drawing of 200 x 100 shown at 120 x 60 gives 2 / 2 = 1. At 120 x 50 it gives 2.4 / 2 =
      // 1.2, which is too far off.
      EXPECT_NEAR(size.x / size.y / drawn, 1, 0.15) << picture << " in " << file.path().stem();
    }
  }
  // Without this, the test would also pass if the search found no pictures.
  EXPECT_GT(count, 100);
}

}  // namespace
}  // namespace Glintara
