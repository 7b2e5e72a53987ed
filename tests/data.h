// The data files of the tests.
#pragma once

#include <string>

// The bytes of a file below tests/; empty when it is missing.
std::string ReadTestData(const std::string& path);
void WriteTestData(const std::string& path, const std::string& bytes);
std::string TestFolder(); // where these files are, without a slash at the end
