set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_POSITION_INDEPENDENT_CODE OFF)

find_program(ccache ccache)
if(ccache)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/cmake/compile)
endif()
find_program(mold mold)
if(mold)
    add_link_options(-fuse-ld=mold)
endif()

# Results must repeat on every machine, so no contraction into fused operations.
add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers -ffp-contract=off -fno-math-errno)
add_compile_options(-Wno-restrict)  # g++ 12 sees overlaps in std::string that cannot be
add_link_options(-rdynamic)  # names in the stacks of log lines and crash reports
include_directories(${CMAKE_SOURCE_DIR}/src)

set(CMAKE_CXX_FLAGS_DEVELOPMENT "-O2 -g1")
set(CMAKE_CXX_FLAGS_RELEASE "-O3 -DNDEBUG")
set(CMAKE_CXX_FLAGS_DEBUG "-O0 -g")
# With sanitizers g++ takes much of its own library for uninitialized; the other builds still warn of that.
set(CMAKE_CXX_FLAGS_SANITIZERS "-O1 -g1 -fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer -Wno-maybe-uninitialized")
set(CMAKE_EXE_LINKER_FLAGS_SANITIZERS "-fsanitize=address,undefined")

if(ENGINE_DEVELOPMENT)
    add_compile_definitions(ENGINE_DEVELOPMENT)
endif()
if(ENGINE_PROFILER)
    add_compile_definitions(ENGINE_PROFILER)
endif()

# What nearly every file includes is read once; it halves the processor time of a build. The owner compiles the list, others share it. For
# release builds each file reads it anew: g++ 12 keeps in no precompiled header which warnings its own library is exempt from.
add_compile_options(-fpch-preprocess)  # for ccache
set(precompiled_layer_engine <algorithm> <array> <functional> <memory> <span> <string> <unordered_map> <variant> <vector>
                             ${CMAKE_SOURCE_DIR}/src/engine/object/Type.h)
set(precompiled_test_support ${precompiled_layer_engine} <gtest/gtest.h>)
function(precompile_headers target owner)
    if(CMAKE_BUILD_TYPE STREQUAL Release)
        list(TRANSFORM precompiled_${owner} REPLACE "[<>]" "" OUTPUT_VARIABLE headers)
        list(TRANSFORM headers PREPEND "SHELL:-include ")
        target_compile_options(${target} PRIVATE ${headers})
    elseif(target STREQUAL owner)
        target_precompile_headers(${target} PRIVATE ${precompiled_${owner}})
    else()
        target_precompile_headers(${target} REUSE_FROM ${owner})
    endif()
endfunction()
