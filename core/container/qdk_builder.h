#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <utility>
#include <vector>

#include "core/container/qdk.h"
#include "engine/runtime/lifetime.h"

namespace Qorvel::Core {

/// Two modules that belong together, by their full names ("Qorvel.Core.Net.QdkDependencyCoreNet"):
/// when the first is registered, the second has to be registered, too.
struct DependencyUnionExpected {
  std::string_view IfPresent;
  std::string_view ThenRequired;
  bool IsRequired = true;
};

/// Base of a module, which registers the services of one package. The modules that it requires are
/// registered first.
///
///     struct QdkDependencyCoreNet : Qdk::Dependency<QdkDependencyCoreUtil> {
///       static void Init(Qdk::Builder& builder);
///     };
///
/// A module can name pairs of modules that belong together in a static array `DependencyUnions`.
template <class... Required>
struct Qdk::Dependency {
  static constexpr std::array<DependencyUnionExpected, 0> DependencyUnions{};
  static void RegisterRequired(Builder& builder);
};

/// Gives factories the services they need. Lives only while the container is built.
class Qdk::Initializer {
 public:
  using TypeListener = std::function<void(const std::string&)>;

  /// If the service isn't there yet, it is made now.
  template <class T>
  std::shared_ptr<T> Get() {
    return std::static_pointer_cast<T>(Get(typeid(T)));
  }

  /// Runs before the service is disposed; the last action first.
  template <class T>
  void OnDispose(std::function<void()> action) {
    _disposal_actions[typeid(T)].push_back(std::move(action));
  }

  /// Both listeners are called with the type's full name, for every container that is built.
  static Engine::Handle OnTypeConstructionStarted(TypeListener listener);
  static Engine::Handle OnTypeConstructionFinished(TypeListener listener);

 private:
  friend class Builder;

  explicit Initializer(const Builder& builder);
  Initializer(const Initializer&) = delete;
  ~Initializer();

  std::shared_ptr<void> Get(std::type_index type);
  std::string CycleAt(std::type_index type) const;

  const Builder& _builder;
  std::vector<Service> _services;
  Actions _disposal_actions;
  std::vector<std::type_index> _being_made;  // the factory of each one asked for the next
};

/// Collects how services are made, then makes them all.
///
/// A factory or decorator takes the `Initializer` and returns a pointer to the service, or a value.
class Qdk::Builder {
 public:
  explicit Builder(QdkSettings settings) { Set<QdkSettings>(std::move(settings)); }

  /// A module that is registered again is skipped.
  template <class Module>
  void Register() {
    if (std::ranges::find(_modules, typeid(Module), &RegisteredModule::type) != _modules.end()) {
      return;
    }
    _modules.push_back({typeid(Module), Module::DependencyUnions});
    Module::RegisterRequired(*this);
    Module::Init(*this);
  }

  template <class T, class Instance>
  void Set(Instance instance) {
    SetFactory<T>([shared = Share<T>(std::move(instance))](Initializer&) { return shared; });
  }

  /// Replaces an earlier factory of this type, and keeps its place in the order.
  template <class T, std::invocable<Initializer&> MakeService>
  void SetFactory(MakeService make) {
    SetRecipe({typeid(T),
               [make = std::move(make)](Initializer& services) -> std::shared_ptr<void> {
                 return Share<T>(make(services));
               },
               [](void* instance) {
                 if constexpr (requires(T& service) { service.Dispose(); }) {
                   static_cast<T*>(instance)->Dispose();
                 }
               }});
  }

  /// Changes or replaces the service that the factory has made. Decorators run in the order in
  /// which they were added.
  template <class T, std::invocable<Initializer&, std::shared_ptr<T>> Decorate>
  void AddDecorator(Decorate decorate) {
    _decorators[typeid(T)].push_back(
        [decorate = std::move(decorate)](Initializer& services,
                                         std::shared_ptr<void> instance) -> std::shared_ptr<void> {
          return Share<T>(decorate(services, std::static_pointer_cast<T>(std::move(instance))));
        });
  }
  /// Returns whether the service had any.
  template <class T>
  bool RemoveDecorators() {
    return _decorators.erase(typeid(T)) > 0;
  }

  /// Runs before the service is disposed; the last action first.
  template <class T>
  void OnDispose(std::function<void()> action) {
    _disposal_actions[typeid(T)].push_back(std::move(action));
  }

  /// Makes every service, in the order of the factories, but each after those that it asks for.
  /// Throws when one can't be made, or when a module misses another that belongs to it; the latter
  /// only if `validate_dependency_unions`.
  Qdk Build(bool validate_dependency_unions = true) const;

 private:
  friend class Initializer;

  struct RegisteredModule {
    std::type_index type;
    std::span<const DependencyUnionExpected> unions;
  };
  struct Recipe {
    std::type_index type;
    std::function<std::shared_ptr<void>(Initializer&)> make;
    void (*dispose)(void* instance);
  };
  using Decorator =
      std::function<std::shared_ptr<void>(Initializer&, std::shared_ptr<void> instance)>;

  template <class T, class Made>
  static std::shared_ptr<T> Share(Made&& made) {
    if constexpr (std::convertible_to<Made, std::shared_ptr<T>>) {
      return std::forward<Made>(made);
    } else {
      return std::make_shared<T>(std::forward<Made>(made));
    }
  }

  void SetRecipe(Recipe recipe);
  std::shared_ptr<void> Make(const Recipe& recipe, Initializer& services) const;
  void CheckUnions() const;
  bool HasModule(std::string_view name) const;

  std::vector<RegisteredModule> _modules;
  std::vector<Recipe> _recipes;
  std::unordered_map<std::type_index, std::vector<Decorator>> _decorators;
  Actions _disposal_actions;
};

template <class... Required>
void Qdk::Dependency<Required...>::RegisterRequired(Builder& builder) {
  (builder.template Register<Required>(), ...);
}

}  // namespace Qorvel::Core
