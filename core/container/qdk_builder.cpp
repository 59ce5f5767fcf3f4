/*
 * Builds a container in one pass: Build checks the module pairs, then asks a short-lived
 * Initializer for the type of every recipe. Get returns what has been made already or runs the
 * recipe, whose factory may call Get again for what it needs. A service joins the list only after
 * its factory has returned, so the list ends up with dependencies first, the order that Qdk later
 * reverses.
 */
#include "core/container/qdk_builder.h"

#include <ranges>
#include <stdexcept>

#include "core/text/text.h"
#include "core/text/type_name.h"
#include "engine/runtime/console.h"
#include "engine/runtime/listeners.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Core {

namespace {

using TypeListeners = Engine::Listeners<const std::string&>;

TypeListeners construction_started;
TypeListeners construction_finished;

void Tell(const TypeListeners& listeners, std::type_index type) {
  if (!listeners.IsEmpty()) listeners.Call(FullName(type));
}

/// "Qorvel.Core.Net" and "QdkDependencyCoreNet".
std::pair<std::string_view, std::string_view> SplitName(std::string_view full_name) {
  // Without a dot, both halves are the whole name: rfind gives npos, and npos + 1 wraps to 0.
  const auto dot = full_name.rfind('.');
  return {full_name.substr(0, dot), full_name.substr(dot + 1)};
}

}  // namespace

Engine::Handle Qdk::Initializer::OnTypeConstructionStarted(TypeListener listener) {
  return construction_started.Add(std::move(listener));
}

Engine::Handle Qdk::Initializer::OnTypeConstructionFinished(TypeListener listener) {
  return construction_finished.Add(std::move(listener));
}

// Works on a copy of the disposal actions, so what factories add during one build doesn't show up
// in the next.
Qdk::Initializer::Initializer(const Builder& builder)
    : _builder(builder), _disposal_actions(builder._disposal_actions) {}

Qdk::Initializer::~Initializer() {
  while (!_services.empty()) _services.pop_back();  // newest first, when building has failed
}

std::shared_ptr<void> Qdk::Initializer::Get(std::type_index type) {
  const auto made = std::ranges::find(_services, type, &Service::type);
  if (made != _services.end()) return made->instance;

  const auto recipe = std::ranges::find(_builder._recipes, type, &Builder::Recipe::type);
  if (recipe == _builder._recipes.end()) throw NotRegistered(type);
  // Checked before Make, or two factories that ask for each other would recurse without end.
  if (std::ranges::find(_being_made, type) != _being_made.end()) {
    throw std::runtime_error(CycleAt(type));
  }

  Tell(construction_started, type);
  auto instance = _builder.Make(*recipe, *this);
  _services.push_back({type, instance, recipe->dispose});
  Tell(construction_finished, type);
  return instance;
}

std::string Qdk::Initializer::CycleAt(std::type_index type) const {
  std::string path;
  // The whole chain of waiting types, newest first. If A's factory asks for B and B's asks for A,
  // _being_made holds A, B, the path is "B -> A -> " and the last line of the message reads "B ->
  // A -> A".
  for (const auto& waiting : _being_made | std::views::reverse) path += ShortName(waiting) + " -> ";
  return Format("Cycle detected when executing factory for {0}\n{1}{0}", ShortName(type), path);
}

std::shared_ptr<void> Qdk::Builder::Make(const Recipe& recipe, Initializer& services) const {
  struct BeingMade {
    BeingMade(std::vector<std::type_index>& types_, std::type_index type) : types(types_) {
      types.push_back(type);
    }
    ~BeingMade() { types.pop_back(); }
    std::vector<std::type_index>& types;
  };
  // Stays until the decorators are done, so one that asks for its own type is reported as a cycle,
  // too. The destructor takes the type off even when a factory throws.
  const BeingMade being_made(services._being_made, recipe.type);

  auto instance = recipe.make(services);
  if (const auto decorators = _decorators.find(recipe.type); decorators != _decorators.end()) {
    for (const auto& decorate : decorators->second) {
      instance = decorate(services, std::move(instance));
    }
  }
  return instance;
}

Qdk Qdk::Builder::Build(bool validate_dependency_unions) const {
  if (validate_dependency_unions) CheckUnions();
  Initializer services(*this);
  for (const auto& recipe : _recipes) services.Get(recipe.type);
  return Qdk(std::exchange(services._services, {}), std::move(services._disposal_actions));
}

void Qdk::Builder::SetRecipe(Recipe recipe) {
  const auto known = std::ranges::find(_recipes, recipe.type, &Recipe::type);
  if (known == _recipes.end()) {
    _recipes.push_back(std::move(recipe));
  } else {
    *known = std::move(recipe);
  }
}

void Qdk::Builder::CheckUnions() const {
  for (const auto& module : _modules) {
    for (const auto& expected : module.unions) {
      const auto [if_package, if_class] = SplitName(expected.IfPresent);
      const auto [then_package, then_class] = SplitName(expected.ThenRequired);
      if (!expected.IsRequired || !HasModule(if_class) || HasModule(then_class)) continue;
      throw std::runtime_error(Format(
          "The class {0} requires {1} if {2} is registered. Please either register the package {3} "
          "containing {1} or remove the package {4} containing {2}",
          ShortName(module.type), then_class, if_class, then_package, if_package));
    }
  }
}

// Ignores case and package: "Shop.left" arrives here as "left" and matches a module Left.
bool Qdk::Builder::HasModule(std::string_view name) const {
  return std::ranges::any_of(_modules, [&](const RegisteredModule& module) {
    return Engine::InLowerCase(ShortName(module.type)) == Engine::InLowerCase(name);
  });
}

}  // namespace Qorvel::Core
