# A room is a folder that becomes one library. Its headers are included by their path from the root,
# and only a room that names this one among its USES can see them: a wrong include fails to build.

# room(<folder> [USES <rooms>...] [LIBRARIES <targets>...] [TEST_LIBRARIES <targets>...] [THREADED]
#   [COMPONENTS] [PARTS <n>])
#
# Every .cpp of the folder belongs to the library, but for *_test.cpp (one test program a room, which
# also sees the fakes of testing/), *_bench.cpp (one benchmark program a room) and *_fuzz.cpp (a
# fuzzer each). THREADED runs its tests under the thread sanitizer too. COMPONENTS is for rooms whose
# components are named by layouts alone: they are linked whole. PARTS divides long tests, so that they
# run beside each other.
#
# x_fuzz.cpp feeds any bytes to what reads them, in builds with the address sanitizer. Tests replay
# the inputs that are kept in the folder x_fuzz; this looks for others:
#   build/checked/ROOM_x_fuzz -max_total_time=300 FOLDER/x_fuzz
function(room folder)
  cmake_parse_arguments(ROOM "THREADED;COMPONENTS" "PARTS" "USES;LIBRARIES;TEST_LIBRARIES" ${ARGN})
  room_target(${folder} target)
  if(ROOM_COMPONENTS)
    set_property(GLOBAL APPEND PROPERTY ROOMS_WITH_COMPONENTS ${folder})
  endif()
  room_library(${folder} library)
  room_sources(${folder} sources tests benches fuzzers)

  set(uses ${ROOM_LIBRARIES})
  foreach(used ${ROOM_USES})
    room_library(${used} used_library)
    list(APPEND uses ${used_library})
  endforeach()

  # A folder of its own that holds nothing but a link to this room: the include path others get.
  set(door ${CMAKE_SOURCE_DIR}/build/doors/${target})
  get_filename_component(parent ${door}/${folder} DIRECTORY)
  file(MAKE_DIRECTORY ${parent})
  file(CREATE_LINK ${CMAKE_SOURCE_DIR}/${folder} ${door}/${folder} SYMBOLIC)

  if(sources)
    add_library(${target} STATIC ${sources})
    target_include_directories(${target} PUBLIC ${door})
    target_link_libraries(${target} PUBLIC ${uses})
    target_precompile_headers(${target} REUSE_FROM common_headers)
  else()
    add_library(${target} INTERFACE)
    target_include_directories(${target} INTERFACE ${door})
    target_link_libraries(${target} INTERFACE ${uses})
  endif()

  if(tests)
    room_test(${folder} "${tests}" ${library} ${ROOM_TEST_LIBRARIES})
    if(ROOM_THREADED)
      set_tests_properties(${folder} PROPERTIES LABELS threads)
      set_property(GLOBAL APPEND PROPERTY THREADED_TESTS ${target}_test)
    endif()
  endif()

  if(benches)
    room_bench(${folder} "${benches}" ${library} ${ROOM_TEST_LIBRARIES})
  endif()

  if(fuzzers AND SANITIZERS MATCHES address)
    target_compile_options(${target} PRIVATE -fsanitize=fuzzer-no-link)
    set_target_properties(${target} PROPERTIES DISABLE_PRECOMPILE_HEADERS ON)
    foreach(fuzzer ${fuzzers})
      get_filename_component(name ${fuzzer} NAME_WE)
      add_executable(${target}_${name} ${fuzzer})
      target_link_libraries(${target}_${name} PRIVATE ${library} -fsanitize=fuzzer)
      add_test(NAME ${folder}/${name} COMMAND ${target}_${name} -runs=0 ${folder}/${name}
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    endforeach()
  endif()
endfunction()

# program(<name> <folder> USES <rooms>... [TEST_LIBRARIES <targets>...] [PARTS <n>]): the program
# itself. Its tests see everything it is made of.
function(program name folder)
  cmake_parse_arguments(PROGRAM "" "PARTS" "USES;TEST_LIBRARIES" ${ARGN})
  room_sources(${folder} sources tests benches fuzzers)
  foreach(used ${PROGRAM_USES})
    room_library(${used} used_library)
    list(APPEND libraries ${used_library})
  endforeach()
  # Rooms that use each other are linked once, however many of them are named here.
  add_library(${name}_rooms INTERFACE)
  target_link_libraries(${name}_rooms INTERFACE ${libraries})
  set(libraries ${name}_rooms)

  add_executable(${name} ${sources})
  set_target_properties(${name} PROPERTIES ENABLE_EXPORTS ON)  # names in stack traces
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR})
  target_link_libraries(${name} PRIVATE ${libraries})
  target_precompile_headers(${name} REUSE_FROM common_headers)

  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
  if(tests)
    set(ROOM_PARTS ${PROGRAM_PARTS})
    room_test(${folder} "${tests};${sources}" ${libraries} ${PROGRAM_TEST_LIBRARIES})
    target_include_directories(${folder}_test PRIVATE ${CMAKE_SOURCE_DIR})
  endif()
  if(benches)
    room_bench(${folder} "${benches};${sources}" ${libraries})
    target_include_directories(${folder}_bench PRIVATE ${CMAKE_SOURCE_DIR})
  endif()
endfunction()

function(room_bench folder benches)
  room_target(${folder} target)
  add_executable(${target}_bench EXCLUDE_FROM_ALL ${benches})
  target_link_libraries(${target}_bench PRIVATE ${ARGN} testing benchmark::benchmark_main)
  set_property(GLOBAL APPEND PROPERTY BENCHES ${target}_bench)
endfunction()

function(room_test folder tests)
  room_target(${folder} target)
  add_executable(${target}_test ${tests})
  target_link_libraries(${target}_test PRIVATE ${ARGN} testing GTest::gmock GTest::gtest_main)
  target_precompile_headers(${target}_test REUSE_FROM common_test_headers)
  if(SANITIZERS)
    target_compile_options(${target}_test PRIVATE -O0)  # builds in half the time
  endif()
  # Tests that kill a program run it in a fork, which may start threads of its own.
  set(environment LC_ALL=C SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy
    TSAN_OPTIONS=die_after_fork=0:suppressions=${CMAKE_SOURCE_DIR}/cmake/thread_sanitizer.supp)
  if(EXISTS /dev/shm)
    list(APPEND environment TMPDIR=/dev/shm)  # nobody waits for a disk
  endif()
  if(NOT ROOM_PARTS)  # the caller's
    set(ROOM_PARTS 1)
  endif()
  foreach(part RANGE 1 ${ROOM_PARTS})
    set(name ${folder})
    if(ROOM_PARTS GREATER 1)
      string(APPEND name /${part})
    endif()
    math(EXPR index "${part} - 1")
    add_test(NAME ${name} COMMAND ${target}_test WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_tests_properties(${name} PROPERTIES TIMEOUT 900 ENVIRONMENT
      "${environment};GTEST_TOTAL_SHARDS=${ROOM_PARTS};GTEST_SHARD_INDEX=${index}")
  endforeach()
endfunction()

function(room_target folder result)
  string(REPLACE "/" "_" target ${folder})
  set(${result} ${target} PARENT_SCOPE)
endfunction()

# What others link to use the room.
function(room_library folder result)
  room_target(${folder} library)
  get_property(rooms_with_components GLOBAL PROPERTY ROOMS_WITH_COMPONENTS)
  if(folder IN_LIST rooms_with_components)
    set(library "$<LINK_LIBRARY:WHOLE_ARCHIVE,${library}>")
  endif()
  set(${result} ${library} PARENT_SCOPE)
endfunction()

function(room_sources folder sources tests benches fuzzers)
  file(GLOB all CONFIGURE_DEPENDS ${folder}/*.cpp)
  set(own ${all})
  set(test_files ${all})
  set(bench_files ${all})
  set(fuzz_files ${all})
  list(FILTER own EXCLUDE REGEX "_(test|bench|fuzz)\\.cpp$")
  list(FILTER test_files INCLUDE REGEX "_test\\.cpp$")
  list(FILTER bench_files INCLUDE REGEX "_bench\\.cpp$")
  list(FILTER fuzz_files INCLUDE REGEX "_fuzz\\.cpp$")
  set(${sources} ${own} PARENT_SCOPE)
  set(${tests} ${test_files} PARENT_SCOPE)
  set(${benches} ${bench_files} PARENT_SCOPE)
  set(${fuzzers} ${fuzz_files} PARENT_SCOPE)
endfunction()
