/*
 * Runs `Browser` against a shell script named `xdg-open`, which each test writes into a temporary
 * folder at the front of `PATH`. `Open` returns what the browser made of the script's end: exit
 * code 0 counts as opened, 3 doesn't. Time moves in `Pass`, which waits 10 real milliseconds for
 * the child process and gives the main loop a frame of 100.
 */
#include "framework/adapters/browser.h"

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <string>
#include <sys/wait.h>
#include <thread>

#include "engine/storage/files.h"
#include "engine/storage/temporary_folder.h"
#include "testing/stepped_loop.h"

namespace Qtr::Web {
namespace {

using namespace std::chrono_literals;

/// The device opens pages with the program `opener`.
class BrowserTest : public testing::Test {
 protected:
  BrowserTest() { ::setenv("PATH", (folder.Path().string() + ':' + path).c_str(), 1); }
  // Runs before the members are destroyed, so `path` can still be read.
  ~BrowserTest() override { ::setenv("PATH", path.c_str(), 1); }

  bool Open(const std::string& opener) {
    const auto file = folder.Path() / "xdg-open";
    EXPECT_FALSE(Engine::ReplaceFile(file, "#!/bin/sh\n" + opener));
    std::filesystem::permissions(file, std::filesystem::perms::owner_all);
    const auto opening = browser.Open("https://example.com/");
    while (!opening.IsCompleted()) Pass();
    return opening.Result();
  }
  void Pass() {
    std::this_thread::sleep_for(10ms);
    main.Frame(100ms);
  }

  const std::string path = std::getenv("PATH");
  const Engine::TemporaryFolder folder;
  Testing::SteppedLoop main;
  const Browser browser;
};

TEST_F(BrowserTest, KnowsWhetherAPageHasOpened) {
  EXPECT_TRUE(Open("exit 0"));
  EXPECT_FALSE(Open("exit 3"));
}

TEST_F(BrowserTest, AnOpenerThatStaysLeavesNothingBehindInTheEnd) {
  EXPECT_TRUE(Open("sleep 1"));
  // `WNOWAIT` leaves an ended child for the browser to collect. With `WNOHANG`, a running child
  // also gives 0, so only `ECHILD` means that none is left.
  const auto has_child = [] {
    siginfo_t child{};
    return ::waitid(P_ALL, 0, &child, WEXITED | WNOHANG | WNOWAIT) == 0 || errno != ECHILD;
  };
  // Gives up after 1000 passes, at least 10 seconds, against the script's one second.
  for (int i = 0; i < 1000 && has_child(); ++i) Pass();
  EXPECT_FALSE(has_child());
}

}  // namespace
}  // namespace Qtr::Web
