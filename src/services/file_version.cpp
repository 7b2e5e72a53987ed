#include "services/file_version.h"

#include "platform/system/files.h"

#include <cstring>
#include <memory>
#include <string>

namespace client {

namespace {

// The numbers in the file are little-endian, like those of this machine.
template <class Number> Number NumberAt(std::string_view bytes, size_t at)
{
    Number number = 0;
    if (at <= bytes.size() && bytes.size() - at >= sizeof number)
        std::memcpy(&number, bytes.data() + at, sizeof number);
    return number;
}

std::string ReadPart(std::FILE* file, uint32_t from, uint32_t size)
{
    std::string bytes(size, '\0');
    bytes.resize(fseek(file, from, SEEK_SET) == 0 ? fread(bytes.data(), 1, size, file) : 0);
    return bytes;
}

// Returns the resource section of the file.
std::string ReadResources(std::FILE* file)
{
    constexpr uint32_t kHeaders = 4096, kMost = 64 << 20;
    constexpr size_t kFileHeader = 24, kSection = 40;
    const std::string head = ReadPart(file, 0, kHeaders);
    const size_t start = NumberAt<uint32_t>(head, 0x3C);
    if (!head.starts_with("MZ") || head.compare(std::min(start, head.size()), 4, std::string("PE\0\0", 4)) != 0)
        return {};
    size_t section = start + kFileHeader + NumberAt<uint16_t>(head, start + 20);
    for (int left = NumberAt<uint16_t>(head, start + 6); left > 0; --left, section += kSection) {
        if (NumberAt<uint64_t>(head, section) == 0x637273722E) // ".rsrc"
            return ReadPart(file, NumberAt<uint32_t>(head, section + 20),
                            std::min(NumberAt<uint32_t>(head, section + 16), kMost));
    }
    return {};
}

C_StringU FormatVersion(std::string_view record, size_t at)
{
    C_StringU text;
    const auto number = [&](size_t offset) { return int{NumberAt<uint16_t>(record, at + offset)}; };
    text.Format(u"%d.%d.%d.%d", number(2), number(0), number(6), number(4));
    return text;
}

} // namespace

S_FileVersion ReadFileVersion(const C_StringU& path)
{
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(OpenStream(path.GetText(), "rb"), fclose);
    const std::string resources = file ? ReadResources(file.get()) : std::string();
    const size_t record = resources.find("\xBD\x04\xEF\xFE"); // the signature of the version record
    if (record == resources.npos)
        return {};
    return {FormatVersion(resources, record + 8), FormatVersion(resources, record + 16)};
}

} // namespace client
