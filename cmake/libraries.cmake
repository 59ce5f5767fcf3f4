# What Debian brings, as targets that rooms can name.

find_package(Threads REQUIRED)
find_package(CURL REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(pugixml REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(ZLIB REQUIRED)
find_package(PkgConfig REQUIRED)

pkg_check_modules(sdl REQUIRED IMPORTED_TARGET GLOBAL sdl2 SDL2_image)
add_library(sdl ALIAS PkgConfig::sdl)
# SDL.h would bring all vector instructions of the processor along, which take longer to compile than
# the rest of it.
target_compile_definitions(PkgConfig::sdl INTERFACE SDL_DISABLE_IMMINTRIN_H SDL_DISABLE_MMINTRIN_H
  SDL_DISABLE_XMMINTRIN_H SDL_DISABLE_EMMINTRIN_H SDL_DISABLE_PMMINTRIN_H)
pkg_check_modules(sdl_mixer REQUIRED IMPORTED_TARGET GLOBAL SDL2_mixer)
add_library(sdl_mixer ALIAS PkgConfig::sdl_mixer)
# Options of a library that it uses itself.
set_target_properties(PkgConfig::sdl_mixer PROPERTIES INTERFACE_COMPILE_OPTIONS "")
pkg_check_modules(freetype REQUIRED IMPORTED_TARGET GLOBAL freetype2)
add_library(freetype ALIAS PkgConfig::freetype)
pkg_check_modules(raqm REQUIRED IMPORTED_TARGET GLOBAL raqm)
add_library(raqm ALIAS PkgConfig::raqm)
pkg_check_modules(re2 REQUIRED IMPORTED_TARGET GLOBAL re2)
add_library(re2 ALIAS PkgConfig::re2)
pkg_check_modules(httplib REQUIRED IMPORTED_TARGET GLOBAL cpp-httplib)
add_library(httplib ALIAS PkgConfig::httplib)
pkg_check_modules(sqlite REQUIRED IMPORTED_TARGET GLOBAL sqlite3)
add_library(sqlite ALIAS PkgConfig::sqlite)

add_library(asio INTERFACE)
target_compile_definitions(asio INTERFACE ASIO_STANDALONE ASIO_NO_DEPRECATED)
