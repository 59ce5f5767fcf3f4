#pragma once

#include <string>

#include "core/results/preconditions.h"

namespace Qorvel::Core::ErrorHandling {

/// Several checks of one operation, with everything that was wrong in one text.
///
///     MultiPreconditions checks;
///     checks.False(_is_disposed, "disposed");
///     checks.NotNullOrEmpty(url, "url");
///     if (!checks.IsSuccessful()) return Fail(WebError::UnknownError, checks.ErrorMessage());
class MultiPreconditions {
 public:
  // The checks of `Preconditions`, with the same arguments.
  template <class... Arguments>
  PreconditionsResult True(const Arguments&... arguments) {
    return CheckForFailure(Preconditions::True(arguments...));
  }
  template <class... Arguments>
  PreconditionsResult False(const Arguments&... arguments) {
    return CheckForFailure(Preconditions::False(arguments...));
  }
  template <class... Arguments>
  PreconditionsResult Null(const Arguments&... arguments) {
    return CheckForFailure(Preconditions::Null(arguments...));
  }
  template <class... Arguments>
  PreconditionsResult NotNull(const Arguments&... arguments) {
    return CheckForFailure(Preconditions::NotNull(arguments...));
  }
  template <class... Arguments>
  PreconditionsResult NullStruct(const Arguments&... arguments) {
    return CheckForFailure(Preconditions::NullStruct(arguments...));
  }
  template <class... Arguments>
  PreconditionsResult NotNullStruct(const Arguments&... arguments) {
    return CheckForFailure(Preconditions::NotNullStruct(arguments...));
  }
  template <class... Arguments>
  PreconditionsResult NullOrEmpty(const Arguments&... arguments) {
    return CheckForFailure(Preconditions::NullOrEmpty(arguments...));
  }
  template <class... Arguments>
  PreconditionsResult NotNullOrEmpty(const Arguments&... arguments) {
    return CheckForFailure(Preconditions::NotNullOrEmpty(arguments...));
  }

  /// Adds the result of another check, and returns it.
  PreconditionsResult CheckForFailure(PreconditionsResult result);

  bool IsSuccessful() const { return _fail_count == 0; }
  /// The first messages, shortened for the log, and how many more there were.
  std::string ErrorMessage() const;
  PreconditionsResult AsPreconditionsResult() const;

 private:
  std::string _messages;
  int _fail_count = 0;
};

}  // namespace Qorvel::Core::ErrorHandling
