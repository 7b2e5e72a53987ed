#include "platform/display/x11/saved_file.h"

#include "platform/system/whole_file.h"

#include <algorithm>
#include <cstring>
#include <filesystem>

namespace platform::x11 {

namespace {

// Removes folders from the name, so that the file cannot leave its folder.
std::string PlainName(std::string text)
{
    text = text.c_str(); // ends at the first zero
    text = text.substr(text.find_last_of("/\\") + 1);
    return text.empty() || text == "." || text == ".." ? "file" : text;
}

std::string AddressOf(const std::string& path)
{
    std::string address = "file://";
    for (const char character : path) {
        char escaped[4] = {character};
        if (!isalnum(static_cast<unsigned char>(character)) && !strchr("/-._~", character))
            snprintf(escaped, sizeof escaped, "%%%02X", static_cast<unsigned char>(character));
        address += escaped;
    }
    return address;
}

} // namespace

SavedFile::SavedFile(Server& server, Poster post, Receiver& receiver, Window source)
    : mServer(server)
    , mPost(std::move(post))
    , mReceiver(receiver)
    , mSource(source)
    , mSelection(server.Name("XdndSelection"))
    , mTarget(server.Name(kName))
    , mFile(PlainName(server.Read(source, mTarget).bytes))
{
}

std::string SavedFile::Fetch(Time time)
{
    std::call_once(mOnce, [=, this] { Save(time); });
    return mResult;
}

// Lets the other program save the file in a private folder, reads it and deletes the folder.
void SavedFile::Save(Time time)
{
    constexpr std::chrono::seconds kTimeout{60}; // the file may come over a network
    std::error_code ignored;
    std::string folder = std::filesystem::temp_directory_path(ignored) / "dropped-XXXXXX";
    if (!mkdtemp(folder.data()))
        return;
    const std::string path = folder + "/" + mFile;
    mPost([=, this] { mServer.WriteText(mSource, kName, "text/plain", AddressOf(path)); });
    if (mReceiver.Fetch(mSelection, mTarget, kTimeout, time).bytes.starts_with('S')) {
        if (std::string content; ReadRealFile(path, content))
            mResult = mFile + '\0' + content;
    }
    std::filesystem::remove_all(folder, ignored);
}

} // namespace platform::x11
