#pragma once

#include <exception>
#include <memory>

#include "engine/runtime/task.h"

namespace Qtr::Tasks::Chains {

/// A flow of the game that a signal starts, such as the login:
///
///     class LoginChain final : public TaskChainBase {
///      public:
///       explicit LoginChain(LoginChainData data) : _data(std::move(data)) {}
///
///      private:
///       Engine::Task<> Run() override {
///         co_await LogIn(_data.Method);
///         co_await FetchDailyBonus();
///       }
///       LoginChainData _data;
///     };
///
///     commands.Map<LoginSignal>().To<LoginChain>();
///
/// Each signal starts a new chain. It lives until its flow has ended, including `OnException`.
class TaskChainBase : public std::enable_shared_from_this<TaskChainBase> {
 public:
  virtual ~TaskChainBase() = default;

  /// Called once. The flow begins in the next frame.
  void Execute() { RunToTheEnd(shared_from_this()); }

 protected:
  virtual Engine::Task<> Run() = 0;
  /// Called when `Run` has thrown an exception, which is already in the log. Not called when the
  /// chain was cancelled, as all chains are at the end of the program.
  virtual Engine::Task<> OnException(std::exception_ptr) { return Engine::Task<>::Done(); }

 private:
  static Engine::Task<> RunToTheEnd(std::shared_ptr<TaskChainBase> chain);
};

}  // namespace Qtr::Tasks::Chains
