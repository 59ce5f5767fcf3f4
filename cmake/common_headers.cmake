# What nearly every file includes is compiled once, for rooms and for tests: a third of all work less.
# Only the compiler's options have to be the same everywhere; definitions may differ.
add_compile_options(-pthread "SHELL:-Xclang -fno-pch-timestamp")
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/empty.cpp CONTENT "")
foreach(common IN ITEMS common_headers common_test_headers)
  add_library(${common} OBJECT ${CMAKE_BINARY_DIR}/empty.cpp)
  target_precompile_headers(${common} PRIVATE <algorithm> <array> <chrono> <cmath> <coroutine>
    <deque> <filesystem> <functional> <map> <memory> <mutex> <optional> <set> <span> <stdexcept>
    <string> <thread> <vector>)
endforeach()
target_precompile_headers(common_test_headers PRIVATE <gmock/gmock.h> <gtest/gtest.h>)
target_link_libraries(common_test_headers PRIVATE GTest::gmock)
if(SANITIZERS)
  target_compile_options(common_test_headers PRIVATE -O0)
endif()
