// A folder for the files of one test. Other runs of the tests may use the same names at the same time.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

class OwnFolder
{
public:
    OwnFolder() { mPath = std::string(mkdtemp(mPath.data())) + '/'; }
    ~OwnFolder() { std::filesystem::remove_all(mPath); }
    OwnFolder(const OwnFolder&) = delete;
    OwnFolder& operator=(const OwnFolder&) = delete;

    // The file's path.
    std::string Write(const std::string& name, const std::string& content) const
    {
        std::ofstream(mPath + name, std::ios::binary) << content;
        return mPath + name;
    }
    const std::string& GetPath() const { return mPath; } // ends with a slash

private:
    std::string mPath = "/tmp/services-XXXXXX";
};
