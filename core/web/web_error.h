#pragma once

namespace Qorvel::Core::Net {

enum class WebMethod { Get, Post, Put, Delete, Patch };

enum class WebError {
  None = 1,
  UnknownError = -1,
  NoInternet = -2,
  NoDns = -3,
  Timeout = -4,
  ConnectionLost = -5,
  /// The server answered with a status of 400 or more.
  Status = -6,
  /// No data was sent or received for too long.
  ProgressTimeout = -7,
  BadRequest = -8,
  SslError = -9,
  /// The connection was lost during the exchange.
  NetworkingError = -10,
  Canceled = -11
};

}  // namespace Qorvel::Core::Net
