find_package(Threads REQUIRED)
find_package(GTest REQUIRED)
find_package(nlohmann_json REQUIRED)
find_package(ZLIB REQUIRED)
find_package(LibLZMA REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(CURL REQUIRED)
find_package(SDL2 REQUIRED)
find_package(PkgConfig REQUIRED)
pkg_check_modules(libzip REQUIRED IMPORTED_TARGET libzip)
pkg_check_modules(audio REQUIRED IMPORTED_TARGET openal vorbisfile)
pkg_check_modules(jpeg REQUIRED IMPORTED_TARGET libturbojpeg)
pkg_check_modules(video REQUIRED IMPORTED_TARGET theoradec)
pkg_check_modules(httplib REQUIRED IMPORTED_TARGET cpp-httplib) # servers of tests
pkg_check_modules(imgui REQUIRED IMPORTED_TARGET imgui) # what a benchmark compares with

# Only one file includes their headers: the folders of those would be in everybody's command lines.
pkg_check_modules(fonts REQUIRED freetype2 harfbuzz)
set_source_files_properties(src/engine/ui/text/FontFace.cpp PROPERTIES INCLUDE_DIRECTORIES "${fonts_INCLUDE_DIRS}")

# Bodies and rays in double precision, which is the business of one folder alone.
pkg_check_modules(physics REQUIRED bullet-float64)
file(GLOB_RECURSE physics CONFIGURE_DEPENDS src/engine/physics/*.cpp bench/engine/physics/*.cpp)
list(TRANSFORM physics_INCLUDE_DIRS PREPEND -isystem)
set_source_files_properties(${physics} PROPERTIES COMPILE_OPTIONS "${physics_CFLAGS_OTHER};${physics_INCLUDE_DIRS}")

# Finds where one can walk between the colliders of a scene, which is the business of one file.
find_path(recast Recast.h PATH_SUFFIXES recastnavigation REQUIRED)
set_source_files_properties(src/builder/bakes/GroundSquare.cpp src/builder/bakes/RainMask.cpp PROPERTIES COMPILE_OPTIONS -isystem${recast})

# What each folder of src/ links besides the folders below it.
set(packages_engine
    Threads::Threads nlohmann_json::nlohmann_json ZLIB::ZLIB lz4 LibLZMA::LibLZMA OpenSSL::Crypto CURL::libcurl PkgConfig::libzip
    PkgConfig::audio PkgConfig::video PkgConfig::jpeg stb
    ${physics_LINK_LIBRARIES}
    ${fonts_LINK_LIBRARIES}
    SDL2::SDL2 EGL GLESv2 X11)

# Scripts: LuaJIT as an archive, as a call through the shared library costs 5 to 12 ns more, and the native modules built for Lua 5.1.
find_path(luajit_headers lua.hpp PATH_SUFFIXES luajit-2.1 REQUIRED)
find_library(luajit libluajit-5.1.a REQUIRED)
set(packages_script ${luajit} ${CMAKE_DL_LIBS})
set(headers_script ${luajit_headers})
foreach(module cjson lpeg socket mime)
    find_library(lua_${module} liblua5.1-${module}.a REQUIRED)
    list(PREPEND packages_script ${lua_${module}})
endforeach()

# The builder: models, simpler ones, ground to walk on.
find_package(meshoptimizer REQUIRED)
set(packages_builder tinygltf meshoptimizer::meshoptimizer Recast)
