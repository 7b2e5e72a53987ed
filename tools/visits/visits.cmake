# Adds the two programs of tools/before-and-now to the build of any state, after all of its own targets.
set(VISITS_FOLDER ${CMAKE_CURRENT_LIST_DIR})
function(add_visits)
    add_executable(visitor ${VISITS_FOLDER}/visitor.cpp)
    target_link_libraries(visitor PRIVATE client_run GTest::gtest)
    add_executable(visited ${VISITS_FOLDER}/visited.cpp)
    target_link_libraries(visited PRIVATE applications)
endfunction()
cmake_language(DEFER CALL add_visits)
