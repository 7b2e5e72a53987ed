#include "platform/draw/metafile.h"

#include "platform/draw/metafile_player.h"
#include "platform/system/handles.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <mutex>
#include <vector>

namespace platform {

namespace {

using Bytes = std::vector<BYTE>;

struct Files
{
    std::mutex lock;
    HandleTable<std::shared_ptr<const Bytes>> table;
};

Files& All()
{
    static Files& files = *new Files;
    return files;
}

std::shared_ptr<const Bytes> Find(HENHMETAFILE file)
{
    Files& all = All();
    const std::scoped_lock lock(all.lock);
    const auto* bytes = all.table.Find(file);
    return bytes ? *bytes : nullptr;
}

ENHMETAHEADER HeaderOf(const Bytes& bytes)
{
    ENHMETAHEADER header;
    std::memcpy(&header, bytes.data(), std::min(sizeof header, bytes.size()));
    return header;
}

} // namespace

HENHMETAFILE SetEnhMetaFileBits(UINT size, const BYTE* bytes)
{
    constexpr size_t kSignature = 40;
    constexpr size_t kShortestHeader = 88;
    if (!bytes || size < kShortestHeader || std::memcmp(bytes + kSignature, " EMF", 4) != 0)
        return 0;
    auto kept = std::make_shared<const Bytes>(bytes, bytes + size);
    Files& all = All();
    const std::scoped_lock lock(all.lock);
    return all.table.Add(std::move(kept));
}

UINT GetEnhMetaFileBits(HENHMETAFILE file, UINT size, BYTE* bytes)
{
    const auto kept = Find(file);
    if (!kept || (bytes && size < kept->size()))
        return 0;
    if (bytes)
        std::memcpy(bytes, kept->data(), kept->size());
    return static_cast<UINT>(kept->size());
}

UINT GetEnhMetaFileHeader(HENHMETAFILE file, UINT size, ENHMETAHEADER* header)
{
    const auto kept = Find(file);
    if (!kept)
        return 0;
    const ENHMETAHEADER whole = HeaderOf(*kept);
    if (header)
        std::memcpy(static_cast<void*>(header), &whole, std::min<size_t>(size, sizeof whole));
    return sizeof whole;
}

BOOL DeleteEnhMetaFile(HENHMETAFILE file)
{
    Files& all = All();
    const std::scoped_lock lock(all.lock);
    return all.table.Remove(file) != nullptr;
}

BOOL PlayEnhMetaFile(HDC dc, HENHMETAFILE file, const RECT* rect)
{
    const auto kept = Find(file);
    if (!kept || !rect || !SaveDC(dc))
        return FALSE;
    MetafilePlayer(dc, HeaderOf(*kept).rclBounds, *rect).Play(*kept);
    RestoreDC(dc, -1);
    return TRUE;
}

} // namespace platform
