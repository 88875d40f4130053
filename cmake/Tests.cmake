file(GLOB support CONFIGURE_DEPENDS tests/support/*.cpp)
list(FILTER support EXCLUDE REGEX "Program.cpp$")
add_library(test_support OBJECT ${support})
target_link_libraries(test_support PUBLIC GTest::gtest PkgConfig::httplib)
target_include_directories(test_support PUBLIC tests)
precompile_headers(test_support test_support <gtest/gtest.h>)

# For tests that look at pictures.
file(GLOB pictures CONFIGURE_DEPENDS tests/support/pictures/*.cpp)
add_library(test_pictures OBJECT ${pictures})
target_link_libraries(test_pictures PUBLIC test_support)
precompile_headers(test_pictures test_support)

# What the sample downloads from.
add_executable(contentserver tests/support/ContentServer.cpp tests/support/ContentServerProgram.cpp)
target_link_libraries(contentserver PRIVATE PkgConfig::httplib Threads::Threads)
target_include_directories(contentserver PRIVATE tests)

# One program a folder, so that whoever works in one builds and runs only hers: tests/core is test_core, tests/engine/scene is
# test_engine_scene. It links the layer that it is named after and all below it; those that play the sample build it first.
set(up_to_sample ${up_to_builder})
foreach(layer IN LISTS layers ITEMS sample)
    file(GLOB folders LIST_DIRECTORIES true CONFIGURE_DEPENDS tests/${layer} tests/${layer}/*)
    foreach(folder IN LISTS folders)
        file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
        if(IS_DIRECTORY ${folder} AND sources)
            file(RELATIVE_PATH name ${CMAKE_SOURCE_DIR}/tests ${folder})
            string(REPLACE "/" "_" name test_${name})
            add_executable(${name} ${sources})
            set(fixtures "")
            if(name MATCHES "^test_(engine_(animation|gestures|graphics|gui|navigation|particles|physics|skeleton|tween|ui|video)|ui|render.*|world.*|tools|sample)$")
                set(fixtures test_pictures)
            endif()
            if(fixtures OR name MATCHES "^test_(binding|core_host|engine_content|engine_web|assets|device)$")
                link_up_to(${name} builder)  # they build what they read
            else()
                link_up_to(${name} ${layer})
            endif()
            target_link_libraries(${name} PRIVATE GTest::gtest $<TARGET_NAME_IF_EXISTS:test_support> ${fixtures})
            target_include_directories(${name} PRIVATE tests)
            precompile_headers(${name} test_support)
        endif()
    endforeach()
endforeach()

# They write what they read.
target_link_libraries(test_engine_audio PRIVATE vorbisenc vorbis ogg)
foreach(name test_engine_video test_core_host)
    target_link_libraries(${name} PRIVATE theoraenc vorbisenc vorbis ogg)
endforeach()
target_sources(test_core_host PRIVATE tests/engine/video/EncodedVideo.cpp)
target_sources(test_tools PRIVATE tests/core/host/GameTest.cpp)

file(GLOB_RECURSE benchmarks CONFIGURE_DEPENDS bench/*.cpp)
add_executable(bench EXCLUDE_FROM_ALL ${benchmarks} tests/support/ContentServer.cpp)
link_up_to(bench builder)
target_link_libraries(bench PRIVATE PkgConfig::httplib PkgConfig::imgui)
target_include_directories(bench PRIVATE bench tests ${headers_script})
