/*
 * Checks both answers, the kind of error and whether to try again, against one table of texts. The
 * rows include neighbours of what is recognised, so that a range or comparison made too wide shows
 * up.
 */
#include "core/web/transfer_error.h"

#include <gtest/gtest.h>

namespace Qorvel::Core::Net {
namespace {

// Another attempt is the exception, so only rows that expect one mention it.
struct Case {
  std::string_view text;
  WebError error;
  bool is_worth_another_attempt = false;
};

// -1206 and -1199 lie just outside the range of SSL codes, -1205 and -1200 on its edges. "Really."
// after a known message makes it unknown, as that one has to match in full.
TEST(TransferError, MeansWhatTheDeviceSays) {
  const Case cases[] = {
      {"", WebError::None},
      {"Could not resolve host: example.org", WebError::NoDns},
      {"Cannot resolve destination host", WebError::NoInternet},
      {"Network is unreachable", WebError::NoInternet},
      {"Cannot connect to destination host", WebError::UnknownError},
      {"Request timeout", WebError::Timeout},
      {"java.net.SocketTimeoutException: timeout", WebError::Timeout},
      {"HTTP/1.1 404 Not Found, sorry", WebError::UnknownError},
      {"The network connection was lost.", WebError::NetworkingError, true},
      {"The network connection was lost. Really.", WebError::UnknownError},
      {"javax.net.ssl.SSLHandshakeException: no", WebError::UnknownError, true},
      {"javax.net.ssl.SSLException: SSL handshake aborted", WebError::UnknownError, true},
      {"-1206,beyond", WebError::UnknownError},
      {"-1205,certificate", WebError::SslError, true},
      {"-1200,certificate", WebError::SslError, true},
      {"-1199,beyond", WebError::UnknownError},
      {"-1009,offline", WebError::NoInternet, true},
      {"-1006,no such host", WebError::NoDns, true},
      {"-1005,lost", WebError::NoInternet, true},
      {"-1004,refused", WebError::NoInternet, true},
      {"-1003,no such host", WebError::NoDns, true},
      {"-1002,address", WebError::BadRequest},
      {"-1001,late", WebError::Timeout},
      {"-2500,strange", WebError::UnknownError},
      {"-1,Request timeout", WebError::UnknownError},
  };
  for (const auto& [text, error, is_worth_another_attempt] : cases) {
    // The text is added to the message because the rows share these two lines, and a failure
    // wouldn't tell which row it was.
    EXPECT_EQ(TransferError::Classify(text), error) << text;
    EXPECT_EQ(TransferError::IsWorthAnotherAttempt(text), is_worth_another_attempt) << text;
  }
}

}  // namespace
}  // namespace Qorvel::Core::Net
