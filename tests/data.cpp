#include "data.h"

#include <fstream>
#include <iterator>

// Only this file knows where the tests lie, so that copies of the project share what their compilers made of all
// others.
std::string ReadTestData(const std::string& path)
{
    std::ifstream file(TEST_FOLDER "/" + path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
