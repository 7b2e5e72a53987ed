/*
 * Turns the bytes of icon, cursor, bitmap and other picture files into a Picture, and a Picture
 * into a bitmap. DecodePictureForSize chooses by content: PNG data goes to the registered decoders
 * first, and other data is tried as an icon, as a bitmap file and then by the registered decoders.
 * These three paths replace the caller's picture only on success, so one can follow another. The
 * list of decoders is shared by all threads and guarded by its lock.
 */
#include "platform/draw/pictures.h"

#include "platform/draw/dib.h"
#include "platform/draw/pixels.h"
#include "platform/system/streams.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <mutex>

namespace platform {

namespace {

constexpr size_t kIconFileHeader = 6;
constexpr size_t kIconEntry = 16;
constexpr size_t kBitmapFileHeader = 14;

template <class T> T Read(std::span<const std::byte> bytes, size_t at)
{
    T value = {};
    // Bytes beyond the end read as zero, so callers may read a field first and check the size
    // afterwards.
    if (at + sizeof value <= bytes.size())
        std::memcpy(&value, bytes.data() + at, sizeof value);
    return value;
}

// A surface over the rows of a bitmap file. It may only be read.
std::shared_ptr<Surface> RowsIn(std::span<const std::byte> bytes, const DibLayout& layout)
{
    return layout.Size() <= bytes.size() ? SurfaceOver(layout, const_cast<std::byte*>(bytes.data())) : nullptr;
}

bool DecodeBitmapFile(std::span<const std::byte> bytes, Picture* picture)
{
    if (bytes.size() < kBitmapFileHeader || Read<WORD>(bytes, 0) != 0x4D42)
        return false;
    const std::span<const std::byte> dib = bytes.subspan(kBitmapFileHeader);
    const auto layout = ReadDibLayout(dib.data(), dib.size());
    const size_t start = Read<DWORD>(bytes, 10);
    const auto rows = layout && start <= bytes.size() ? RowsIn(bytes.subspan(start), *layout) : nullptr;
    if (!rows)
        return false;
    Picture decoded = PictureOfSurface(*rows);
    for (uint32_t& pixel : decoded.pixels)
        pixel |= ~kRgb;
    if (const auto header = Read<BITMAPINFOHEADER>(dib, 0); header.biSize >= sizeof header) {
        // Pixels per metre become pixels per inch: 3780 * 0.0254 is about 96.
        decoded.dpiX = header.biXPelsPerMeter * 0.0254;
        decoded.dpiY = header.biYPelsPerMeter * 0.0254;
    }
    *picture = std::move(decoded);
    return true;
}

// The pictures in icon files are bitmaps with a mask below; the header counts both heights.
bool DecodeIconBitmap(std::span<const std::byte> bytes, Picture& picture)
{
    auto header = Read<BITMAPINFOHEADER>(bytes, 0);
    // An icon of 32 rows states 64. The copy gets the halved height, so that ReadDibLayout
    // describes the colours alone.
    header.biHeight /= 2;
    std::vector<std::byte> halved(bytes.begin(), bytes.end());
    if (halved.size() < sizeof header)
        return false;
    std::memcpy(halved.data(), &header, sizeof header);
    const auto layout = ReadDibLayout(halved.data(), halved.size());
    if (!layout)
        return false;
    const auto rest = std::span<const std::byte>(halved).subspan(header.biSize + layout->paletteBytes);
    const auto colours = RowsIn(rest, *layout);
    if (!colours)
        return false;
    picture = PictureOfSurface(*colours);
    picture.hasAlpha = true;
    // If any pixel has an alpha value, the mask isn't needed; if all are zero, the mask decides.
    if (std::any_of(picture.pixels.begin(), picture.pixels.end(), [](uint32_t pixel) { return pixel >> 24; }))
        return true;
    DibLayout maskLayout = *layout;
    maskLayout.bitsPerPixel = 1;
    // The rows of the mask are stored from the bottom up, which the negative stride expresses.
    maskLayout.stride = -static_cast<int>(RowBytes(layout->width, 1));
    maskLayout.palette = {};
    Picture mask;
    if (const auto rows = RowsIn(rest.subspan(layout->Size()), maskLayout))
        mask = PictureOfSurface(*rows);
    // A set bit in the mask means transparent. If the data ends before the mask does, mask.pixels
    // is empty and the whole picture becomes opaque.
    for (size_t i = 0; i < picture.pixels.size(); ++i)
        picture.pixels[i] |= i < mask.pixels.size() && mask.pixels[i] ? 0 : ~kRgb;
    return true;
}

struct Decoders
{
    std::mutex lock;
    std::vector<PictureDecoder> list;
};

Decoders& Registered()
{
    static Decoders& decoders = *new Decoders;
    return decoders;
}

bool DecodeRegistered(std::span<const std::byte> bytes, Picture* picture)
{
    std::vector<PictureDecoder> decoders;
    {
        const std::scoped_lock lock(Registered().lock);
        // The list is copied so that the decoders run without the lock: they may take long, or
        // register another decoder themselves.
        decoders = Registered().list;
    }
    return std::any_of(decoders.begin(), decoders.end(), [&](const PictureDecoder& decode) {
        Picture decoded;
        // A result counts only if the number of pixels fits the stated size, since users of a
        // picture index by width and height.
        const bool known = decode(bytes, &decoded) && decoded.width > 0 && decoded.height > 0 &&
                           decoded.pixels.size() == static_cast<size_t>(decoded.width) * decoded.height;
        if (known)
            *picture = std::move(decoded);
        return known;
    });
}

} // namespace

Picture PictureOfSurface(const Surface& surface, const RECT& area)
{
    Picture picture;
    picture.width = area.right - area.left;
    picture.height = area.bottom - area.top;
    picture.pixels.resize(static_cast<size_t>(picture.width) * picture.height);
    const std::scoped_lock lock(surface.Lock());
    for (int y = 0; y < picture.height; ++y)
        LoadRow(surface, area.left, area.top + y, picture.width,
                picture.pixels.data() + static_cast<size_t>(y) * picture.width);
    return picture;
}

bool DecodeIconFile(std::span<const std::byte> bytes, int wantedSize, Picture* picture, POINT* hotSpot)
{
    const WORD kind = Read<WORD>(bytes, 2);
    if (bytes.size() < kIconFileHeader || Read<WORD>(bytes, 0) != 0 || (kind != 1 && kind != 2))
        return false;
    constexpr int kCursor = 2;
    size_t best = 0;
    int bestDistance = INT32_MAX;
    for (size_t i = 0; i < Read<WORD>(bytes, 4); ++i) {
        const size_t entry = kIconFileHeader + i * kIconEntry;
        if (entry + kIconEntry > bytes.size())
            break;
        const int stored = Read<BYTE>(bytes, entry);
        // A stored 0 means 256, which doesn't fit into a byte. With 32 wanted, 48 gets the
        // distance 16 but 16 gets 256 + 16 = 272, so any larger picture beats any smaller one.
        // Without a wanted size the largest wins.
        const int size = stored ? stored : 256;
        // A larger picture made smaller looks better than a smaller one made larger. Of equal ones the last is taken,
        // which has more colours.
        const int distance = wantedSize <= 0      ? 256 - size
                             : size >= wantedSize ? size - wantedSize
                                                  : 256 + wantedSize - size;
        if (distance <= bestDistance) {
            bestDistance = distance;
            best = entry;
        }
    }
    const size_t size = Read<DWORD>(bytes, best + 8);
    const size_t start = Read<DWORD>(bytes, best + 12);
    // Entries begin at offset 6, so a `best` of 0 means that there was none. The subtraction comes
    // after the check of `start` and can't wrap round.
    if (!best || start > bytes.size() || size > bytes.size() - start)
        return false;
    const auto data = bytes.subspan(start, size);
    Picture decoded;
    if (!DecodePng(data, &decoded) && !DecodeIconBitmap(data, decoded))
        return false;
    *picture = std::move(decoded);
    // In icons these two fields mean something else, so hotSpot stays untouched.
    if (hotSpot && kind == kCursor)
        *hotSpot = {Read<WORD>(bytes, best + 4), Read<WORD>(bytes, best + 6)};
    return true;
}

bool DecodePictureForSize(std::span<const std::byte> bytes, int wantedSize, Picture* picture, POINT* hotSpot)
{
    // The registered decoders read PNG files first, so that a picture looks the same here as where the program decodes
    // it itself.
    constexpr std::array kPng{std::byte{0x89}, std::byte{'P'}, std::byte{'N'}, std::byte{'G'}};
    if (bytes.size() > kPng.size() && std::ranges::equal(bytes.first(kPng.size()), kPng))
        return DecodeRegistered(bytes, picture) || DecodePng(bytes, picture);
    return DecodeIconFile(bytes, wantedSize, picture, hotSpot) || DecodeBitmapFile(bytes, picture) ||
           DecodeRegistered(bytes, picture);
}

bool DecodePicture(std::span<const std::byte> bytes, Picture* picture)
{
    return picture && DecodePictureForSize(bytes, 0, picture, nullptr);
}

void RegisterPictureDecoder(PictureDecoder decoder)
{
    const std::scoped_lock lock(Registered().lock);
    Registered().list.push_back(std::move(decoder));
}

bool ReadPictureFile(const WCHAR* path, std::vector<std::byte>* bytes)
{
    std::FILE* stream = path ? OpenStream(path, "rb") : nullptr;
    if (!stream)
        return false;
    constexpr size_t kPiece = 1 << 16;
    size_t done = 0;
    // Each turn grows the vector by a piece and cuts it to what was read. A file of 100000 bytes
    // takes two: 65536, then 34464, which is less than a piece and ends the loop. Bytes already in
    // the vector stay in front.
    do {
        bytes->resize(bytes->size() + kPiece);
        done = std::fread(bytes->data() + bytes->size() - kPiece, 1, kPiece, stream);
        bytes->resize(bytes->size() - kPiece + done);
    } while (done == kPiece);
    std::fclose(stream);
    return true;
}

HBITMAP CreateBitmapFromPicture(const Picture& picture)
{
    std::vector<uint32_t> pixels = picture.pixels;
    // Pixels without alpha may still have a full top byte, as DecodeBitmapFile sets it; it is
    // cleared in the copy.
    if (!picture.hasAlpha)
        for (uint32_t& pixel : pixels)
            pixel &= kRgb;
    return CreateBitmap(picture.width, picture.height, 1, 32, pixels.data());
}

} // namespace platform
