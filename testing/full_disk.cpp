/*
 * Lowers this process's limit on file sizes, and puts the old one back at the end.
 */
#include "testing/full_disk.h"

#include <csignal>

namespace Testing {

FullDisk::FullDisk(rlim_t room) {
  std::signal(SIGXFSZ, SIG_IGN);  // writing just fails then
  ::getrlimit(RLIMIT_FSIZE, &_before);
  // The hard limit stays, as an ordinary process could not raise it again.
  const rlimit full{room, _before.rlim_max};
  ::setrlimit(RLIMIT_FSIZE, &full);
}

FullDisk::~FullDisk() {
  ::setrlimit(RLIMIT_FSIZE, &_before);
}

}  // namespace Testing
