/*
 * Checks that the graphics facts have texts once a screen exists, with an in-memory screen in
 * place of a window.
 */
#include "framework/display/graphics_facts.h"

#include <gtest/gtest.h>

#include "engine/stage/pixels/screen.h"

namespace Qtr::Utils {
namespace {

TEST(GraphicsFacts, AreKnownOnceThereIsAScreen) {
  // Has to live through the whole test, because the facts are asked for when they are read.
  const Engine::Screen screen = Engine::Screen::InMemory(16, 16);
  Engine::LocalDevice device;
  AddGraphicsFacts(device);
  EXPECT_EQ(device.Get("GraphicsApiName"), Engine::DeviceFact("open_gl"));
  for (const char* name : {"GPUManufacturer", "GPUName", "GPUDriverVersion", "GraphicsApiVersion",
                           "GraphicsApiFeatureLevel"}) {
    const auto fact = device.Get(name);
    // Points into `fact`, and is null when the fact holds something other than a text.
    const auto* text = std::get_if<std::string>(&fact);
    EXPECT_TRUE(text && !text->empty()) << name;
  }
}

}  // namespace
}  // namespace Qtr::Utils
