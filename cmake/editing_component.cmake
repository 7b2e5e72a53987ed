# The editing component is used for scripts and long plain texts. It is built as a static library from Debian's source
# package, which is downloaded once into the build folder.

set(COMPONENT_ROOT ${CMAKE_BINARY_DIR}/editing-component)
# Another build folder may have it already. The package servers do not always answer.
file(GLOB fetched ${CMAKE_SOURCE_DIR}/build/*/editing-component/scintilla)
if(fetched AND NOT EXISTS ${COMPONENT_ROOT}/scintilla)
    list(GET fetched 0 fetched)
    file(REMOVE_RECURSE ${COMPONENT_ROOT})
    file(COPY ${fetched}/../lexilla ${fetched} DESTINATION ${COMPONENT_ROOT}/copied)
    file(RENAME ${COMPONENT_ROOT}/copied/lexilla ${COMPONENT_ROOT}/lexilla)
    file(RENAME ${COMPONENT_ROOT}/copied/scintilla ${COMPONENT_ROOT}/scintilla)
    file(REMOVE_RECURSE ${COMPONENT_ROOT}/copied)
endif()
if(NOT EXISTS ${COMPONENT_ROOT}/scintilla)
    execute_process(COMMAND ${CMAKE_SOURCE_DIR}/scripts/fetch-editing-component.sh ${COMPONENT_ROOT}
        RESULT_VARIABLE fetching_result OUTPUT_QUIET ERROR_VARIABLE fetching_errors TIMEOUT 300)
    if(NOT EXISTS ${COMPONENT_ROOT}/scintilla)
        message(FATAL_ERROR "The source package of the editing component could not be fetched from the package servers of "
            "this machine (${fetching_result}):\n${fetching_errors}")
    endif()
endif()
file(READ ${COMPONENT_ROOT}/scintilla/version.txt component_release)
string(STRIP ${component_release} component_release)
if(NOT component_release MATCHES "^(533|556)$")
    message(FATAL_ERROR "src/syntax/component/ knows the releases 533 and 556 of the editing component, those of Debian 12 "
        "and 13. This machine has ${component_release}: try it, and add it to cmake/editing_component.cmake.")
endif()

file(GLOB component_sources ${COMPONENT_ROOT}/scintilla/src/*.cxx)
set(lexer_sources LexHTML LexCSS)
list(TRANSFORM lexer_sources PREPEND ${COMPONENT_ROOT}/lexilla/lexers/)
list(TRANSFORM lexer_sources APPEND .cxx)
file(GLOB lexer_library ${COMPONENT_ROOT}/lexilla/lexlib/*.cxx)
list(APPEND component_sources ${lexer_sources} ${lexer_library})
add_library(editing_component STATIC ${component_sources})
set_target_properties(editing_component PROPERTIES UNITY_BUILD OFF)
share_headers(editing_component standard_headers)
target_include_directories(editing_component SYSTEM PUBLIC ${COMPONENT_ROOT}/scintilla/include
    ${COMPONENT_ROOT}/scintilla/src ${COMPONENT_ROOT}/lexilla/include ${COMPONENT_ROOT}/lexilla/lexlib)
target_compile_options(editing_component PRIVATE -w -pthread) # like all folders
# The component's regular expressions are not used, and take 10 seconds to compile. Its own checks are off, as in all
# programs of Debian: release 556 forbids itself to ask for an empty word, and does so when somebody types "<!".
target_compile_definitions(editing_component PRIVATE NO_CXX11_REGEX $<$<NOT:$<CONFIG:Release>>:NDEBUG>)
