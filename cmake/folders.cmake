# Each folder is a library. add_folder(NAME LEVEL n USES folders... LIBRARIES external targets...)
# makes the library NAME from src/NAME, its tests from tests/NAME and its benchmarks from bench/NAME,
# and refuses links to folders of a higher level. TEST_RUNS n: the tests are spread over n parallel runs.
# The label of a test is the program that must be built for it.

set(SOURCE_ROOT ${CMAKE_SOURCE_DIR}/src)
add_custom_target(benchmarks)

# The environment of tests. The font and display libraries keep what they load until the process ends. And the sanitizer
# of GCC 12 guesses wrong where libraries that are loaded later have their thread-local variables: some programs end with
# "Tracer caught signal 11" while it looks for leaks.
set(LEAK_CHECK "LSAN_OPTIONS=suppressions='${CMAKE_SOURCE_DIR}/tests/leaks.txt':print_suppressions=0"
    "ASAN_OPTIONS=intercept_tls_get_addr=0")

function(add_folder name)
    cmake_parse_arguments(FOLDER "" "LEVEL;TEST_RUNS" "USES;LIBRARIES;TEST_USES" ${ARGN})
    set_property(GLOBAL PROPERTY LEVEL_${name} ${FOLDER_LEVEL})
    foreach(used IN LISTS FOLDER_USES)
        get_property(used_level GLOBAL PROPERTY LEVEL_${used})
        if("${used_level}" STREQUAL "")
            message(FATAL_ERROR "${name} uses ${used}, which src/CMakeLists.txt does not list before it")
        elseif(used_level GREATER FOLDER_LEVEL)
            message(FATAL_ERROR "${name} (level ${FOLDER_LEVEL}) must not use ${used} (level ${used_level})")
        endif()
    endforeach()

    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${SOURCE_ROOT}/${name}/*.cpp)
    # Programs and libraries of their own are left out.
    list(FILTER sources EXCLUDE REGEX "/src/${name}/(testing/|main\\.cpp$|.*_(helper|module)/)")
    if(sources)
        add_library(${name} STATIC ${sources})
        set(scope PUBLIC)
        share_headers(${name} standard_headers)
    else()
        add_library(${name} INTERFACE)
        set(scope INTERFACE)
    endif()
    target_include_directories(${name} ${scope} ${SOURCE_ROOT} ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name} ${scope} ${FOLDER_USES} ${FOLDER_LIBRARIES})

    if(name STREQUAL control OR control IN_LIST FOLDER_TEST_USES)
        list(PREPEND FOLDER_TEST_USES client_run) # the client in a window of the test program
    endif()

    # Helpers for tests, which are not part of the product.
    file(GLOB_RECURSE testing_sources CONFIGURE_DEPENDS ${SOURCE_ROOT}/${name}/testing/*.cpp)
    set(testing "")
    if(testing_sources)
        add_library(${name}_testing STATIC ${testing_sources})
        target_link_libraries(${name}_testing PUBLIC ${name} GTest::gtest)
        share_headers(${name}_testing standard_headers)
        set(testing ${name}_testing)
    endif()

    file(GLOB_RECURSE tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${name}/*.cpp)
    if(tests)
        if(NOT TARGET test_data)
            add_library(test_data STATIC ${CMAKE_SOURCE_DIR}/tests/data.cpp ${CMAKE_SOURCE_DIR}/tests/usual_checks.cpp)
            target_include_directories(test_data PRIVATE ${CMAKE_SOURCE_DIR})
            target_link_libraries(test_data PUBLIC GTest::gtest)
            target_compile_definitions(test_data PRIVATE TEST_FOLDER="${CMAKE_SOURCE_DIR}/tests")
        endif()
        add_executable(test_${name} ${tests})
        share_headers(test_${name} test_headers)
        target_compile_options(test_${name} PRIVATE ${test_options})
        target_link_libraries(test_${name} PRIVATE ${name} ${testing} ${FOLDER_TEST_USES} test_data GTest::gmock GTest::gtest_main)
        if(TARGET platform_testing)
            target_link_libraries(test_${name} PRIVATE platform_testing)
        endif()
        if(NOT FOLDER_TEST_RUNS)
            set(FOLDER_TEST_RUNS 1)
        endif()
        foreach(run RANGE 1 ${FOLDER_TEST_RUNS})
            string(REGEX REPLACE "_1$" "" test ${name}_${run})
            # Parallel runs and other builds must not use the same temporary files.
            set(temporary ${CMAKE_CURRENT_BINARY_DIR}/temporary/${test})
            file(MAKE_DIRECTORY ${temporary})
            math(EXPR index "${run} - 1")
            add_test(NAME ${test} COMMAND test_${name})
            set_tests_properties(${test} PROPERTIES LABELS test_${name} TIMEOUT 900 ENVIRONMENT
                "TMPDIR=${temporary};${LEAK_CHECK};GTEST_TOTAL_SHARDS=${FOLDER_TEST_RUNS};GTEST_SHARD_INDEX=${index}")
        endforeach()
    endif()

    file(GLOB_RECURSE benches CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/${name}/*.cpp)
    if(benches AND NOT SANITIZE AND NOT FUZZ)
        add_executable(bench_${name} ${benches})
        add_dependencies(benchmarks bench_${name})
        target_link_libraries(bench_${name} PRIVATE ${name} ${testing} ${FOLDER_TEST_USES} benchmark::benchmark_main)
        if(TARGET platform_testing)
            target_link_libraries(bench_${name} PRIVATE platform_testing)
        endif()
    endif()
endfunction()

# One libFuzzer program per file of tests/fuzz; the first comment line "// links: a b" names its folders. Other builds only
# compile these files.
function(add_fuzz_targets)
    file(GLOB fuzzers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/fuzz/*.cpp)
    if(NOT FUZZ)
        add_library(fuzzers OBJECT ${fuzzers})
        set_target_properties(fuzzers PROPERTIES UNITY_BUILD OFF)
        target_link_libraries(fuzzers PRIVATE control)
        return()
    endif()
    foreach(source IN LISTS fuzzers)
        get_filename_component(fuzzer ${source} NAME_WE)
        file(STRINGS ${source} links REGEX "^// links:" LIMIT_COUNT 1)
        string(REGEX REPLACE "^// links: *" "" links "${links}")
        separate_arguments(links)
        add_executable(fuzz_${fuzzer} ${source})
        target_link_libraries(fuzz_${fuzzer} PRIVATE ${links})
        target_link_options(fuzz_${fuzzer} PRIVATE -fsanitize=fuzzer)
    endforeach()
endfunction()
