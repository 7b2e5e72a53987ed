// The keys and values behind the registry operations, and the file that stores them.
#pragma once

#include "platform/system/types.h"

#include <ctime>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct RegistryValue
{
    std::u16string name;
    DWORD type = 0;
    std::vector<BYTE> data;
};

struct RegistryKey
{
    std::u16string name;
    std::vector<std::unique_ptr<RegistryKey>> keys; // in the order in which they were made
    std::vector<RegistryValue> values;

    RegistryKey* FindKey(std::u16string_view name);
    RegistryValue* FindValue(std::u16string_view name);
};

// The names of the keys, from the root down.
using RegistryPath = std::vector<std::u16string>;
inline constexpr size_t kDeepestKey = 512; // the tree is walked by recursion

// Other processes of the user share the file: it is read again when it has changed, and a change is written as a whole.
class RegistryStore
{
public:
    // Locks the store for one operation. For a change it locks out other processes, too.
    class Access
    {
    public:
        Access(RegistryStore& store, bool changes);
        ~Access();
        Access(const Access&) = delete;
        Access& operator=(const Access&) = delete;

        RegistryKey* Find(const RegistryPath& path);
        RegistryKey* Make(const RegistryPath& path, bool& created);
        // False when the file cannot be written.
        bool Save();

    private:
        RegistryStore& mStore;
        std::lock_guard<std::mutex> mLock;
        int mFileLock = -1;
    };

    static RegistryStore& Get();

    void SetFile(std::string_view path);

private:
    struct Version
    {
        ino_t number = 0;
        off_t size = 0;
        int64_t time = 0;
        friend bool operator==(const Version&, const Version&) = default;
    };

    static constexpr Version kNoVersion{1, 0, 0}; // a version that no file has

    const std::string& File();
    Version FileVersion();
    void ReadIfChanged();

    std::mutex mMutex;
    RegistryKey mRoot;
    std::string mFile;
    bool mHasFile = false; // whether mFile has been set
    Version mVersion;
    bool mbIsKnown = true; // false while the file exists but cannot be read
};

// One line "[path]" for each key and one line "name" type data for each value. Bad lines are passed over.
std::string WriteRegistry(const RegistryKey& root);
void ReadRegistry(std::string_view text, RegistryKey& root);

} // namespace platform
