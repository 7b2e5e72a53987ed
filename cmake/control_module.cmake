# The control as a component for other programs, which bring the platform layer: the same libraries in a module. Its code
# can lie anywhere (ANYWHERE in ../CMakeLists.txt).
set(control_parts base resources diagnostics graphics gui comm odbc rtf rich_text forms services widgets inputs embedding
    table table_elements views syntax editors testlink control editing_component)
list(TRANSFORM control_parts REPLACE "(.+)" "$<TARGET_FILE:\\1>" OUTPUT_VARIABLE control_files)
add_library(deskfront-control MODULE host/module.cpp)
add_dependencies(deskfront-control ${control_parts})
set_target_properties(deskfront-control PROPERTIES PREFIX "" LINK_DEPENDS "${control_files}")
target_include_directories(deskfront-control PRIVATE ${SOURCE_ROOT} ${CMAKE_SOURCE_DIR})
target_link_options(deskfront-control PRIVATE LINKER:-Bsymbolic-functions)
target_link_libraries(deskfront-control PRIVATE
    -Wl,--start-group ${control_files} -Wl,--end-group stack_names ODBC::ODBC JPEG::JPEG PNG::PNG ZLIB::ZLIB ${CRYPTOPP})

# Programs of others with the control in a window of theirs.
function(add_control_host name)
    add_executable(${name} ${ARGN})
    target_include_directories(${name} PRIVATE ${SOURCE_ROOT} ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name} PRIVATE platform)
    set_target_properties(${name} PROPERTIES LINK_LIBRARY_OVERRIDE "WHOLE_ARCHIVE,platform")
    target_link_options(${name} PRIVATE ${platform_exports})
    add_dependencies(${name} deskfront-control)
endfunction()
add_control_host(desk-window ${CMAKE_SOURCE_DIR}/sample/hosts/desk_window.cpp)
add_control_host(test_host ${CMAKE_SOURCE_DIR}/tests/host/control_library_test.cpp ${CMAKE_SOURCE_DIR}/tests/usual_checks.cpp)
target_link_libraries(test_host PRIVATE applications platform_testing GTest::gtest_main)
add_test(NAME host COMMAND test_host)
set_tests_properties(host PROPERTIES LABELS test_host TIMEOUT 3600)
