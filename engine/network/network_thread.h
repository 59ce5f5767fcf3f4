#pragma once

#include <memory>
#include <thread>

namespace Engine {

/// Where the TCP streams read and write. Has to outlive them.
class NetworkThread {
 public:
  NetworkThread();
  ~NetworkThread();
  NetworkThread(const NetworkThread&) = delete;
  NetworkThread& operator=(const NetworkThread&) = delete;

 private:
  friend class TcpStream;
  struct Loop;

  const std::shared_ptr<Loop> _loop;
  std::jthread _thread;
};

}  // namespace Engine
