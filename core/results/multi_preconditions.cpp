/*
 * Gathers the messages of failed checks in one text, limited both in the length of each message
 * and in how many are kept. CheckForFailure appends and counts; ErrorMessage and
 * AsPreconditionsResult build their answer from that text and count.
 */
#include "core/results/multi_preconditions.h"

#include <string_view>

namespace Qorvel::Core::ErrorHandling {

namespace {

constexpr std::size_t MaxErrorMessageLength = 8192;
constexpr int MaxNumberMessages = 16;

std::string Shortened(std::string_view text) {
  if (text.size() <= MaxErrorMessageLength) return std::string(text);
  constexpr std::string_view Ellipsis = "...";
  // Starts at byte 8189, so that the dots still fit into 8192. The loop only moves back, which
  // keeps the limit.
  auto end = MaxErrorMessageLength - Ellipsis.size();
  while (end > 0 && (text[end] & 0xC0) == 0x80) --end;  // never inside a character
  return std::string(text.substr(0, end)).append(Ellipsis);
}

}  // namespace

PreconditionsResult MultiPreconditions::CheckForFailure(PreconditionsResult result) {
  if (result) return result;
  if (_fail_count < MaxNumberMessages) {
    if (_fail_count > 0) _messages += ";\n";
    _messages += Shortened(*result.ErrorMessage);
  }
  // Goes on behind the limit, because ErrorMessage derives the number left out from it: 20
  // failures give 4.
  ++_fail_count;
  return result;
}

std::string MultiPreconditions::ErrorMessage() const {
  if (_fail_count <= MaxNumberMessages) return _messages;
  return Format("{0}\n{1} additional error messages not included", _messages,
                _fail_count - MaxNumberMessages);
}

PreconditionsResult MultiPreconditions::AsPreconditionsResult() const {
  if (IsSuccessful()) return {};
  return {ErrorMessage()};
}

}  // namespace Qorvel::Core::ErrorHandling
