/*
 * Keeps the registry tree in memory and in step with a text file of key and value lines. Each
 * operation builds an Access, which takes the mutex, for a change also a lock against other
 * processes, and then reads the file again if its version differs from the last one seen. Find and
 * Make walk down from mRoot, the caller edits what they return, and Save writes the whole tree
 * back. Pointers into the tree hold only while the Access lives, since the next one may replace
 * mRoot.
 */
#include "platform/system/registry_store.h"

#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include "platform/system/text.h"
#include "platform/system/whole_file.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace platform {

namespace {

// The flag is set but not cleared here, so one flag passed through a whole walk tells whether any
// level was new. An existing key keeps its first spelling.
RegistryKey& MakeKey(RegistryKey& parent, std::u16string_view name, bool& created)
{
    if (RegistryKey* found = parent.FindKey(name))
        return *found;
    created = true;
    parent.keys.push_back(std::make_unique<RegistryKey>());
    parent.keys.back()->name = name;
    return *parent.keys.back();
}

std::string Quote(std::u16string_view text)
{
    // The file is read line by line, so line breaks inside a text must be escaped. Looking at
    // single bytes is enough, because UTF-8 builds its longer characters only from bytes of 0x80
    // and above.
    std::string result = "\"";
    for (const char character : Utf8FromWide(text)) {
        switch (character) {
        case '\n': result += "\\n"; break;
        case '\r': result += "\\r"; break;
        case '"':
        case '\\': result += '\\'; [[fallthrough]];
        default: result += character;
        }
    }
    return result + '"';
}

// Takes a quoted text off the line.
bool Unquote(std::string_view& line, std::u16string& text)
{
    // On failure the line stays as it was, which lets ReadValue try the same data as hex digits
    // next.
    if (!line.starts_with('"'))
        return false;
    std::string plain;
    for (size_t i = 1; i < line.size(); ++i) {
        if (line[i] == '"') {
            text = WideFromUtf8(plain);
            line.remove_prefix(i + 1);
            return true;
        }
        if (line[i] != '\\') {
            plain += line[i];
        } else if (++i < line.size()) {
            switch (line[i]) {
            case 'n': plain += '\n'; break;
            case 'r': plain += '\r'; break;
            default: plain += line[i]; break;
            }
        }
    }
    return false;
}

// A value that is a well-formed text is stored as text, everything else as bytes.
bool AsText(const RegistryValue& value, std::u16string& text)
{
    // The bytes 41 00 00 00 pass as "A": two characters, the last being the terminator that
    // ReadValue adds again. An odd size, a missing terminator or an inner zero would not survive
    // that, so such values are written as bytes.
    if ((value.type != REG_SZ && value.type != REG_EXPAND_SZ) || value.data.size() < 2 || value.data.size() % 2)
        return false;
    text.resize(value.data.size() / 2);
    memcpy(text.data(), value.data.data(), value.data.size());
    if (text.back() != 0)
        return false;
    text.pop_back();
    return text.find(u'\0') == text.npos && WideFromUtf8(Utf8FromWide(text)) == text;
}

void WriteKey(const RegistryKey& key, const std::u16string& path, std::string& out)
{
    // A value named Width of type REG_DWORD with the bytes 10 00 00 00 becomes the line "Width" 4
    // 10000000. Parents are written before their children, so reading the file restores the order
    // of the keys.
    out += "[" + Utf8FromWide(path) + "]\n";
    for (const RegistryValue& value : key.values) {
        out += Quote(value.name) + Format(" %u ", value.type);
        std::u16string text;
        if (AsText(value, text))
            out += Quote(text);
        else
            for (const BYTE byte : value.data)
                out += Format("%02x", byte);
        out += '\n';
    }
    for (const auto& child : key.keys)
        WriteKey(*child, path + u"\\" + child->name, out);
}

bool ReadValue(std::string_view line, RegistryValue& value)
{
    if (!Unquote(line, value.name) || !line.starts_with(' '))
        return false;
    line.remove_prefix(1);
    const size_t blank = line.find(' ');
    if (blank == line.npos)
        return false;
    value.type = static_cast<DWORD>(atoi(std::string(line.substr(0, blank)).c_str()));
    line.remove_prefix(blank + 1);
    std::u16string text;
    if (Unquote(line, text)) {
        // Puts back the terminator that AsText took off: "A" gives (1 + 1) * 2 = 4 bytes.
        value.data.resize((text.size() + 1) * 2);
        memcpy(value.data.data(), text.c_str(), value.data.size());
        return true;
    }
    // Two digits make one byte. Empty data leaves the value empty, and a single digit at the end
    // is ignored.
    for (size_t i = 0; i + 1 < line.size(); i += 2)
        value.data.push_back(static_cast<BYTE>(strtoul(std::string(line.substr(i, 2)).c_str(), nullptr, 16)));
    return true;
}

} // namespace

RegistryKey* RegistryKey::FindKey(std::u16string_view wanted)
{
    const auto found = std::ranges::find_if(keys, [wanted](const auto& key) { return EqualNoCase(key->name, wanted); });
    return found == keys.end() ? nullptr : found->get();
}

// The result points into the vector itself, so adding or removing values can invalidate it. Keys
// are held by pointer and stay in place when others are added.
RegistryValue* RegistryKey::FindValue(std::u16string_view wanted)
{
    const auto found =
        std::ranges::find_if(values, [wanted](const auto& value) { return EqualNoCase(value.name, wanted); });
    return found == values.end() ? nullptr : &*found;
}

std::string WriteRegistry(const RegistryKey& root)
{
    // The root has no name and gets no line of its own; paths begin with its children.
    std::string text;
    for (const auto& key : root.keys)
        WriteKey(*key, key->name, text);
    return text;
}

void ReadRegistry(std::string_view text, RegistryKey& root)
{
    RegistryKey* current = nullptr;
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find('\n', start), text.size());
        const std::string_view line = text.substr(start, end - start);
        start = end + 1;
        if (line.size() > 2 && line.front() == '[' && line.back() == ']') {
            const std::u16string path = WideFromUtf8(line.substr(1, line.size() - 2));
            // Clearing the current key first makes the values below a skipped path be dropped too,
            // instead of landing in the key before it. A path with 511 backslashes has 512 levels
            // and is the deepest one accepted.
            current = nullptr;
            if (std::ranges::count(path, u'\\') >= static_cast<ptrdiff_t>(kDeepestKey))
                continue;
            current = &root;
            bool created = false;
            // For "A\B" the steps are 0 to 1 and 2 to 3; then `from` is 4, past the size of 3, and
            // the loop ends. Missing parents are made on the way.
            for (size_t from = 0; from <= path.size();) {
                const size_t to = std::min(path.find(u'\\', from), path.size());
                current = &MakeKey(*current, std::u16string_view(path).substr(from, to - from), created);
                from = to + 1;
            }
        } else if (RegistryValue value; current && ReadValue(line, value)) {
            current->values.push_back(std::move(value));
        }
    }
}

RegistryStore& RegistryStore::Get()
{
    // The store is never destroyed, so it can still be used while other static objects are being
    // torn down at exit.
    static auto* store = new RegistryStore;
    return *store;
}

void RegistryStore::SetFile(std::string_view path)
{
    std::lock_guard lock(mMutex);
    mFile = path;
    mHasFile = true;
    // An empty version equals that of a missing file, so the empty tree then counts as current. An
    // existing file differs and is read by the next Access.
    mVersion = {};
    mRoot = {};
    mbIsKnown = true;
}

const std::string& RegistryStore::File()
{
    // The default path is worked out on first use. Code that uses mFile directly relies on an
    // earlier call of this method.
    if (!mHasFile) {
        mFile = SettingsFolder() + "/registry";
        mHasFile = true;
    }
    return mFile;
}

RegistryStore::Version RegistryStore::FileVersion()
{
    struct stat data = {};
    if (stat(File().c_str(), &data) != 0)
        return {};
    return {data.st_ino, data.st_size, data.st_mtim.tv_sec * 1'000'000'000 + data.st_mtim.tv_nsec};
}

void RegistryStore::ReadIfChanged()
{
    if (File().empty())
        return;
    // The version is taken before the content. If the file changes in between, the stored version
    // is already outdated and the next access reads again.
    const Version version = FileVersion();
    if (version == mVersion)
        return;
    std::string text;
    // A missing file counts as an empty registry, while any other failure keeps the tree and makes
    // Save refuse.
    mbIsKnown = ReadRealFile(mFile, text) || errno == ENOENT;
    if (!mbIsKnown) {
        mVersion = kNoVersion; // what was read before stays valid, and the next access tries again
        return;
    }
    mRoot = {};
    ReadRegistry(text, mRoot);
    mVersion = version;
}

RegistryStore::Access::Access(RegistryStore& store, bool changes)
    : mStore(store)
    , mLock(store.mMutex)
{
    if (changes && !store.File().empty()) {
        std::error_code ignored;
        const auto folder = std::filesystem::path(store.mFile).parent_path();
        if (!folder.empty() && std::filesystem::create_directories(folder, ignored))
            std::filesystem::permissions(folder, std::filesystem::perms::owner_all, ignored);
        // The lock is on a file of its own because Save replaces the registry file, and a lock on
        // the replaced file would not stop a process that opens the new one.
        mFileLock = open((store.mFile + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        if (mFileLock >= 0)
            flock(mFileLock, LOCK_EX);
    }
    // This comes after the locks, so that a change builds on the latest content and does not undo
    // what another process has just saved.
    store.ReadIfChanged();
}

RegistryStore::Access::~Access()
{
    if (mFileLock >= 0)
        close(mFileLock);
}

RegistryKey* RegistryStore::Access::Find(const RegistryPath& path)
{
    // An empty path answers the root, and a missing level ends the walk with null.
    RegistryKey* key = &mStore.mRoot;
    for (const std::u16string& name : path)
        if (key && !(key = key->FindKey(name)))
            break;
    return key;
}

RegistryKey* RegistryStore::Access::Make(const RegistryPath& path, bool& created)
{
    created = false;
    RegistryKey* key = &mStore.mRoot;
    for (const std::u16string& name : path)
        key = &MakeKey(*key, name, created);
    return key;
}

// The new file replaces the old one in one step, so that no process ever reads half of it.
bool RegistryStore::Access::Save()
{
    if (mStore.mFile.empty())
        return true;
    if (!mStore.mbIsKnown) // the file could not be read, and a new one would lose its content
        return false;
    const bool written = WriteRealFile(mStore.mFile, WriteRegistry(mStore.mRoot), 0600);
    // Remembering the version of the file just written spares the next access from reading it
    // back.
    mStore.mVersion = written ? mStore.FileVersion() : kNoVersion; // after a failure the old content is read again
    return written;
}

} // namespace platform
