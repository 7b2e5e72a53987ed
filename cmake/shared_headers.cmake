# Headers that most files include are precompiled, and not read again for each of 1,200 files: those of the standard
# library, and for tests also those of gtest. Files must still include what they use.
find_package(GTest REQUIRED)
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/nothing.cpp CONTENT "")

function(add_shared_headers name)
    add_library(${name} OBJECT ${CMAKE_BINARY_DIR}/nothing.cpp)
    target_precompile_headers(${name} PRIVATE ${ARGN})
    target_compile_options(${name} PRIVATE -pthread) # like all folders
    # The precompiled file differs each time, even if its headers are the same. So ccache compares this checksum of
    # their text instead, and clones can share their objects.
    list(TRANSFORM ARGN REPLACE "(.+)" "#include \\1\n" OUTPUT_VARIABLE text)
    string(REPLACE ";" "" text "${text}")
    file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/${name}.cpp CONTENT "${text}")
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} -std=c++20 -pthread -I${CMAKE_SOURCE_DIR} -E -P ${CMAKE_BINARY_DIR}/${name}.cpp
        OUTPUT_VARIABLE text COMMAND_ERROR_IS_FATAL ANY)
    string(SHA1 sum "${CMAKE_CXX_COMPILER_VERSION} ${text}")
    file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/CMakeFiles/${name}.dir/cmake_pch.hxx.gch.sum CONTENT ${sum})
endfunction()

set(standard <algorithm> <array> <atomic> <cmath> <condition_variable> <cstdarg> <ctime> <deque> <filesystem> <fstream> <functional>
    <map> <memory> <mutex> <optional> <set> <span> <string> <string_view> <thread> <unordered_map> <unordered_set> <vector>)
add_shared_headers(standard_headers ${standard})
# With the sanitizers, optimizing the test code takes twice as long as running it. The code of the client has all
# checks.
set(test_options "$<$<BOOL:${SANITIZE}>:-O0;-fno-sanitize=null,vptr,alignment>")
add_shared_headers(test_headers ${standard} <gmock/gmock.h> <tests/usual_checks.h>)
target_link_libraries(test_headers PRIVATE GTest::gtest)
target_include_directories(test_headers PRIVATE ${CMAKE_SOURCE_DIR})
target_compile_options(test_headers PRIVATE ${test_options})

function(share_headers target headers)
    target_precompile_headers(${target} REUSE_FROM ${headers})
    target_compile_options(${target} PRIVATE $<$<CXX_COMPILER_ID:GNU>:-fpch-preprocess>) # ccache needs this
endfunction()
