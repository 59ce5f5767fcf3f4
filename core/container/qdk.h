#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <typeindex>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Qorvel::Core {

struct QdkSettings {
  std::string AppId;
  std::string AppVersion;
};

/// The services of the program, one of each type, all made at once by a `Qdk::Builder`.
///
/// When the container is destroyed, its services are destroyed in reverse order: each before those
/// that it was made from.
class Qdk {
 public:
  class Builder;
  class Initializer;
  template <class... Required>
  struct Dependency;

  Qdk(Qdk&&) noexcept = default;
  Qdk& operator=(Qdk&&) = delete;
  ~Qdk() { Dispose(); }

  /// Throws for a type that nobody has registered. Null when the factory returned null.
  template <class T>
  std::shared_ptr<T> Get() const {
    return std::static_pointer_cast<T>(Find(typeid(T)));
  }

  /// Leaves the container empty.
  void Dispose();

 private:
  struct Service {
    std::type_index type;
    std::shared_ptr<void> instance;
    void (*dispose)(void* instance);
  };
  using Actions = std::unordered_map<std::type_index, std::vector<std::function<void()>>>;

  Qdk(std::vector<Service> services, Actions disposal_actions)
      : _services(std::move(services)), _disposal_actions(std::move(disposal_actions)) {}

  std::shared_ptr<void> Find(std::type_index type) const;
  static std::runtime_error NotRegistered(std::type_index type);

  std::vector<Service> _services;  // in the order they were made
  Actions _disposal_actions;
  bool _is_disposed = false;
};

}  // namespace Qorvel::Core
