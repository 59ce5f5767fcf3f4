/*
 * Registers facts about the graphics card as functions, so OpenGL is asked when a fact is read and
 * not when it is added. Each answer comes from the current OpenGL context, and without one the
 * texts are empty.
 */
#include "framework/display/graphics_facts.h"

#include <SDL.h>
#include <string>

namespace Qtr::Utils {

using Engine::DeviceFact;

namespace {

// OpenGL's numbers for the texts that describe the graphics card.
constexpr unsigned Vendor = 0x1F00;
constexpr unsigned Renderer = 0x1F01;
constexpr unsigned Version = 0x1F02;
constexpr unsigned ShadingLanguageVersion = 0x8B8C;

std::string Ask(unsigned name) {
  using GetString = const char*(unsigned);
  // OpenGL can't be asked without a current context, and its functions may not be loadable either.
  if (!SDL_GL_GetCurrentContext()) return {};
  const auto get = reinterpret_cast<GetString*>(SDL_GL_GetProcAddress("glGetString"));
  const char* text = get ? get(name) : nullptr;
  // The driver may return null, from which a std::string must not be built.
  return text ? text : "";
}

/// "Mesa 22.3.6" of "OpenGL ES 3.2 Mesa 22.3.6".
std::string DriverVersion() {
  const std::string version = Ask(Version);
  const auto number = version.find_first_of("0123456789");
  // Finds the space after the version number: in the example the number starts at 10 and the space
  // is at 13, so the rest starts at 14. Without a digit or a later space the result is empty.
  const auto driver = version.find(' ', number);
  return driver == std::string::npos ? "" : version.substr(driver + 1);
}

}  // namespace

void AddGraphicsFacts(Engine::LocalDevice& device) {
  const auto add = [&device](const char* fact, unsigned name) {
    device.Add(fact, [name] { return Ask(name); });
  };
  add("GPUManufacturer", Vendor);
  add("GPUName", Renderer);
  add("GraphicsApiVersion", Version);
  add("GraphicsApiFeatureLevel", ShadingLanguageVersion);
  device.Add("GPUDriverVersion", DriverVersion);
  device.Add("GPUDriverList", DriverVersion);
  // An empty version means that there is no context yet, so the fact stays unset instead of
  // claiming an API.
  device.Add("GraphicsApiName",
             []() -> DeviceFact { return Ask(Version).empty() ? DeviceFact() : "open_gl"; });
}

}  // namespace Qtr::Utils
