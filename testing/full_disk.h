#pragma once

#include <sys/resource.h>

namespace Testing {

/// While it lives, no file of this program can grow beyond `room` bytes.
class FullDisk {
 public:
  explicit FullDisk(rlim_t room);
  ~FullDisk();
  FullDisk(const FullDisk&) = delete;
  FullDisk& operator=(const FullDisk&) = delete;

 private:
  rlimit _before;
};

}  // namespace Testing
