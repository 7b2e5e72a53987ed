# cpack reads this file. It finds what the package needs beyond the libraries that its files are linked with: those that the
# client loads with their first use, and the end of scripts/packages.txt.

set(source ${CMAKE_CURRENT_LIST_DIR}/..)
execute_process(COMMAND grep -rhoP "LoadedLibrary\\(\"\\Klib[^\"]+" ${source}/src --exclude=loaded_library.h
    OUTPUT_VARIABLE libraries OUTPUT_STRIP_TRAILING_WHITESPACE COMMAND_ERROR_IS_FATAL ANY)
string(REPLACE "\n" ";*/" libraries "*/${libraries}")
execute_process(COMMAND dpkg-query -S ${libraries} OUTPUT_VARIABLE owners COMMAND_ERROR_IS_FATAL ANY)
string(REGEX REPLACE ":[^\n]*\n" "\n" needed "${owners}")

file(READ ${source}/scripts/packages.txt packages)
string(REGEX REPLACE ".*\n#[^\n]*\n" "" packages "${packages}")
string(STRIP "${needed}${packages}" needed)
string(REPLACE "\n" ", " CPACK_DEBIAN_PACKAGE_DEPENDS "${needed}")

# Each package that is made of a later state replaces the former one.
execute_process(COMMAND git -C ${source} log -1 --format=%ct
    OUTPUT_VARIABLE CPACK_DEBIAN_PACKAGE_RELEASE OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
