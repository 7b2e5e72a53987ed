/*
 * Keeps enhanced metafiles as unchanging copies of their bytes in a table of handles under one
 * lock, and plays them on a context. Lookups hand out a shared pointer, so a drawing that is being
 * read or played survives the removal of its handle by another thread. To play one, the frame in
 * its header is converted to device pixels, and a MetafilePlayer maps that area to the wanted
 * rectangle between SaveDC and RestoreDC.
 */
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

Files& AllMetafiles()
{
    static Files& files = *new Files;
    return files;
}

std::shared_ptr<const Bytes> FindMetafile(HENHMETAFILE file)
{
    Files& all = AllMetafiles();
    const std::scoped_lock lock(all.lock);
    const auto* bytes = all.table.Find(file);
    return bytes ? *bytes : nullptr;
}

// If there are fewer than 108 bytes, the last fields keep their defaults. Copying also avoids
// reading from a badly aligned address.
ENHMETAHEADER HeaderOf(const Bytes& bytes)
{
    ENHMETAHEADER header;
    std::memcpy(&header, bytes.data(), std::min(sizeof header, bytes.size()));
    return header;
}

// The frame is in hundredths of millimetres, everything else in pixels of the device.
RECT PlayedArea(const ENHMETAHEADER& header)
{
    const RECT& frame = header.rclFrame;
    const SIZE device = header.szlDevice, size = header.szlMillimeters;
    // Without a usable frame or device size the bounds serve instead, which also keeps the
    // divisions below from meeting a 0.
    if (frame.right <= frame.left || frame.bottom <= frame.top || device.cx <= 0 || device.cy <= 0 || size.cx <= 0 ||
        size.cy <= 0)
        return header.rclBounds;
    const auto Pixels = [](LONG place, LONG pixels, LONG millimetres) {
        // A frame edge at 2540 (25.4 mm) on a device of 1920 pixels and 508 mm gives 2540 * 1920 /
        // 50800 = 96.
        const double pixel = double{1} * place * pixels / (double{100} * millimetres);
        return static_cast<LONG>(std::clamp(pixel, -1e9, 1e9));
    };
    return {Pixels(frame.left, device.cx, size.cx), Pixels(frame.top, device.cy, size.cy),
            Pixels(frame.right, device.cx, size.cx), Pixels(frame.bottom, device.cy, size.cy)};
}

} // namespace

HENHMETAFILE SetEnhMetaFileBits(UINT size, const BYTE* bytes)
{
    constexpr size_t kSignature = 40;
    constexpr size_t kShortestHeader = 88;
    // The size is tested first, so that the signature lies within the bytes.
    if (!bytes || size < kShortestHeader || std::memcmp(bytes + kSignature, " EMF", 4) != 0)
        return 0;
    auto kept = std::make_shared<const Bytes>(bytes, bytes + size);
    Files& all = AllMetafiles();
    const std::scoped_lock lock(all.lock);
    return all.table.Add(std::move(kept));
}

UINT GetEnhMetaFileBits(HENHMETAFILE file, UINT size, BYTE* bytes)
{
    const auto kept = FindMetafile(file);
    // A buffer that is too small gets nothing, not a part.
    if (!kept || (bytes && size < kept->size()))
        return 0;
    if (bytes)
        std::memcpy(bytes, kept->data(), kept->size());
    return static_cast<UINT>(kept->size());
}

UINT GetEnhMetaFileHeader(HENHMETAFILE file, UINT size, ENHMETAHEADER* header)
{
    const auto kept = FindMetafile(file);
    if (!kept)
        return 0;
    const ENHMETAHEADER whole = HeaderOf(*kept);
    if (header)
        std::memcpy(static_cast<void*>(header), &whole, std::min<size_t>(size, sizeof whole));
    return sizeof whole;
}

BOOL DeleteEnhMetaFile(HENHMETAFILE file)
{
    Files& all = AllMetafiles();
    const std::scoped_lock lock(all.lock);
    return all.table.Remove(file) != nullptr;
}

BOOL PlayEnhMetaFile(HDC dc, HENHMETAFILE file, const RECT* rect)
{
    const auto kept = FindMetafile(file);
    if (!kept || !rect || !SaveDC(dc))
        return FALSE;
    // The player is a temporary and ends with this statement. Its destructor must undo its own
    // saved states first, or the RestoreDC below would take back one of those instead of the state
    // saved above.
    MetafilePlayer(dc, PlayedArea(HeaderOf(*kept)), *rect).Play(*kept);
    RestoreDC(dc, -1);
    return TRUE;
}

} // namespace platform
