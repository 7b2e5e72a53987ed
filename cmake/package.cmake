# How the client reaches other computers: `cmake --install` copies the program with what it looks for beside itself, and
# cpack makes a Debian package of the same.

set(parts deskfront deskfront-xml)
if(TARGET deskfront-pages)
    list(APPEND parts deskfront-pages)
endif()
install(TARGETS ${parts} DESTINATION lib/deskfront)
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/link)
file(CREATE_LINK ../lib/deskfront/deskfront ${CMAKE_BINARY_DIR}/link/deskfront SYMBOLIC)
install(FILES ${CMAKE_BINARY_DIR}/link/deskfront DESTINATION bin)

file(STRINGS ${SOURCE_ROOT}/comm/protocol_version.h version REGEX kClientVersionText)
string(REGEX REPLACE ".*\"([0-9.]+).u00DF([0-9]+)\".*" "\\1~beta\\2" CPACK_PACKAGE_VERSION "${version}")
set(CPACK_PACKAGE_NAME deskfront)
set(CPACK_PACKAGE_CONTACT "The engineers of DeskFront <root@localhost>")
set(CPACK_PACKAGE_DESCRIPTION_SUMMARY "shows the forms of a server")
set(CPACK_PACKAGE_DIRECTORY ${CMAKE_BINARY_DIR})
set(CPACK_GENERATOR DEB)
set(CPACK_DEBIAN_PACKAGE_SECTION net)
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)
set(CPACK_PROJECT_CONFIG_FILE ${CMAKE_SOURCE_DIR}/cmake/package_needs.cmake)
include(CPack)
