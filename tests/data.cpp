#include "data.h"

#include <filesystem>
#include <fstream>
#include <iterator>

// Only this file contains the path of the tests. All others compile to the same result in each copy of the project, so
// that their cached objects can be shared.
std::string ReadTestData(const std::string& path)
{
    std::ifstream file(TEST_FOLDER "/" + path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

void WriteTestData(const std::string& path, const std::string& bytes)
{
    const std::filesystem::path file = TEST_FOLDER "/" + path;
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << bytes;
}

std::string TestFolder()
{
    return TEST_FOLDER;
}
