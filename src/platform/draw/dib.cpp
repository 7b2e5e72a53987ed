#include "platform/draw/dib.h"

#include "platform/draw/context.h"
#include "platform/draw/pixels.h"
#include "platform/system/errors.h"

#include <algorithm>
#include <cstring>

namespace platform {

namespace {

// 64 million pixels are more than any window or picture needs.
constexpr int64_t kLargestBitmap = int64_t{1} << 26;

bool IsDepth(int bitsPerPixel)
{
    return bitsPerPixel == 1 || bitsPerPixel == 4 || bitsPerPixel == 8 || bitsPerPixel == 24 || bitsPerPixel == 32;
}

bool IsSize(int64_t width, int64_t height)
{
    return width > 0 && height > 0 && width <= kLargestBitmap && height <= kLargestBitmap &&
           width * height <= kLargestBitmap;
}

std::shared_ptr<std::byte[]> NewMemory(size_t size)
{
    return std::shared_ptr<std::byte[]>(new (std::nothrow) std::byte[size]());
}

HBITMAP NewBitmap(int width, int height, int bitsPerPixel)
{
    if (!IsSize(width, height) || !IsDepth(bitsPerPixel))
        return static_cast<HBITMAP>(Fail(ERROR_INVALID_PARAMETER));
    const int stride = static_cast<int>(RowBytes(width, bitsPerPixel, bitsPerPixel == 32 ? 32 : 16));
    auto memory = NewMemory(static_cast<size_t>(stride) * height);
    if (!memory)
        return static_cast<HBITMAP>(Fail(ERROR_NOT_ENOUGH_MEMORY));
    // Bitmaps of one bit have no palette: they take their colours from the contexts.
    auto palette = bitsPerPixel == 1 ? std::vector<uint32_t>() : DefaultPalette(bitsPerPixel);
    return AddBitmap(
        std::make_shared<Surface>(width, height, bitsPerPixel, stride, std::move(memory), std::move(palette)));
}

// The palette that follows the header in the caller's structure.
RGBQUAD* PaletteOf(BITMAPINFO& info)
{
    return reinterpret_cast<RGBQUAD*>(reinterpret_cast<std::byte*>(&info) + info.bmiHeader.biSize);
}

} // namespace

BITMAPINFOHEADER DibHeader(const Surface& surface)
{
    BITMAPINFOHEADER header;
    header.biWidth = surface.Width();
    header.biHeight = surface.Height();
    header.biBitCount = static_cast<WORD>(surface.BitsPerPixel());
    header.biSizeImage = static_cast<DWORD>(RowBytes(surface.Width(), surface.BitsPerPixel()) * surface.Height());
    return header;
}

std::optional<DibLayout> ReadDibLayout(const void* bytes, size_t available)
{
    BITMAPINFOHEADER header;
    if (available < sizeof header)
        return std::nullopt;
    std::memcpy(&header, bytes, sizeof header);
    const int64_t height = std::abs(static_cast<int64_t>(header.biHeight));
    if (header.biSize < sizeof(BITMAPINFOHEADER) || header.biSize > available || header.biCompression != BI_RGB ||
        !IsDepth(header.biBitCount) || !IsSize(header.biWidth, height))
        return std::nullopt;
    DibLayout layout;
    layout.width = header.biWidth;
    layout.height = static_cast<int>(height);
    layout.bitsPerPixel = header.biBitCount;
    const int stride = static_cast<int>(RowBytes(header.biWidth, header.biBitCount));
    layout.stride = header.biHeight < 0 ? stride : -stride;
    if (header.biBitCount <= 8) {
        const size_t most = size_t{1} << header.biBitCount;
        const size_t count = header.biClrUsed ? std::min<size_t>(header.biClrUsed, most) : most;
        layout.paletteBytes = count * sizeof(RGBQUAD);
        if (layout.paletteBytes > available - header.biSize)
            return std::nullopt;
        const auto* colours = static_cast<const std::byte*>(bytes) + header.biSize;
        for (size_t i = 0; i < count; ++i) {
            uint32_t colour;
            std::memcpy(&colour, colours + i * sizeof colour, sizeof colour);
            layout.palette.push_back(colour & kRgb);
        }
    }
    return layout;
}

std::shared_ptr<Surface> SurfaceOver(const DibLayout& layout, void* bits)
{
    std::shared_ptr<std::byte[]> borrowed(static_cast<std::byte*>(bits), [](std::byte*) {});
    return std::make_shared<Surface>(layout.width, layout.height, layout.bitsPerPixel, layout.stride,
                                     std::move(borrowed), layout.palette);
}

void CopyPixels(const Surface& source, Surface& target)
{
    std::vector<uint32_t> row(source.Width());
    for (int y = 0; y < source.Height(); ++y) {
        LoadRow(source, 0, y, source.Width(), row.data());
        StoreRow(target, 0, y, source.Width(), row.data());
    }
}

HBITMAP AddBitmap(std::shared_ptr<Surface> surface, std::byte* sharedBits)
{
    auto bitmap = std::make_shared<Bitmap>();
    bitmap->surface = std::move(surface);
    bitmap->sharedBits = sharedBits;
    return AddGdiObject(std::move(bitmap));
}

HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height)
{
    const Context* context = FindContext(dc);
    if (!context)
        return 0;
    const bool likeSelected = context->kind == Context::Kind::Memory;
    return NewBitmap(std::max(width, 1), std::max(height, 1), likeSelected ? context->surface->BitsPerPixel() : 32);
}

HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits)
{
    const HBITMAP handle = planes == 1 ? NewBitmap(width, height, static_cast<int>(std::min(bitsPerPixel, 64u))) : 0;
    const std::shared_ptr<Bitmap> bitmap = FindGdiObject<Bitmap>(handle);
    if (bitmap && bits)
        std::memcpy(bitmap->surface->Row(0), bits, static_cast<size_t>(bitmap->surface->Stride()) * height);
    return handle;
}

HBITMAP CreateDIBitmap(HDC dc, const BITMAPINFOHEADER* header, DWORD flags, const void* bits, const BITMAPINFO* info,
                       UINT usage)
{
    if (!header)
        return 0;
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, header->biWidth, std::abs(Sum(header->biHeight, 0)));
    if (bitmap && (flags & CBM_INIT) && bits && info &&
        !SetDIBits(dc, bitmap, 0, std::abs(Sum(header->biHeight, 0)), bits, info, usage)) {
        DeleteObject(bitmap);
        return 0;
    }
    return bitmap;
}

HBITMAP CreateDIBSection(HDC, const BITMAPINFO* info, UINT, void** bits, HANDLE section, DWORD)
{
    if (bits)
        *bits = nullptr;
    const auto layout = info && !section ? ReadDibLayout(info) : std::nullopt;
    if (!layout)
        return 0;
    auto memory = NewMemory(layout->Size());
    if (!memory)
        return 0;
    std::byte* first = memory.get();
    if (bits)
        *bits = first;
    return AddBitmap(std::make_shared<Surface>(layout->width, layout->height, layout->bitsPerPixel, layout->stride,
                                               std::move(memory), layout->palette),
                     first);
}

// --- Rows out of and into bitmaps -----------------------------------------------------------------------------------

namespace {

// The rows of a bitmap that a call names, and the caller's bytes for them.
struct RowTransfer
{
    int first; // counted from the top of the bitmap
    int count;
    int width;
    std::shared_ptr<Surface> bytes;
};

// `firstRow` counts from the row that comes first in the caller's format.
std::optional<RowTransfer> PlanRows(const Surface& bitmap, DibLayout layout, UINT firstRow, UINT rows, void* bits)
{
    const int height = bitmap.Height();
    if (firstRow >= static_cast<UINT>(height) || rows == 0)
        return std::nullopt;
    const int count = static_cast<int>(std::min<UINT>(rows, height - firstRow));
    const int first = static_cast<int>(firstRow);
    const bool upwards = layout.stride < 0;
    layout.height = count;
    RowTransfer transfer;
    transfer.first = upwards ? height - first - count : first;
    transfer.count = count;
    transfer.width = std::min(layout.width, bitmap.Width());
    transfer.bytes = SurfaceOver(layout, bits);
    return transfer;
}

} // namespace

int GetDIBits(HDC, HBITMAP handle, UINT firstRow, UINT rows, void* bits, BITMAPINFO* info, UINT)
{
    const std::shared_ptr<Bitmap> bitmap = FindGdiObject<Bitmap>(handle);
    if (!bitmap || !info)
        return 0;
    const Surface& surface = *bitmap->surface;
    BITMAPINFOHEADER& header = info->bmiHeader;
    if (!bits) {
        if (header.biBitCount == 0) {
            const DWORD size = header.biSize;
            header = DibHeader(surface);
            header.biSize = size;
        } else {
            header.biSizeImage = static_cast<DWORD>(RowBytes(surface.Width(), header.biBitCount) * surface.Height());
        }
        return surface.Height();
    }
    if (header.biBitCount <= 8) {
        std::vector<uint32_t> palette = surface.Palette();
        if (palette.empty() || surface.BitsPerPixel() != header.biBitCount)
            palette = DefaultPalette(header.biBitCount);
        if (!palette.empty())
            std::memcpy(static_cast<void*>(PaletteOf(*info)), palette.data(), palette.size() * sizeof(uint32_t));
        header.biClrUsed = 0;
    }
    const auto layout = ReadDibLayout(info);
    const auto transfer = layout ? PlanRows(surface, *layout, firstRow, rows, bits) : std::nullopt;
    if (!transfer)
        return 0;
    std::vector<uint32_t> row(transfer->width);
    const std::scoped_lock lock(surface.Lock());
    for (int y = 0; y < transfer->count; ++y) {
        LoadRow(surface, 0, transfer->first + y, transfer->width, row.data());
        StoreRow(*transfer->bytes, 0, y, transfer->width, row.data());
    }
    return transfer->count;
}

int SetDIBits(HDC, HBITMAP handle, UINT firstRow, UINT rows, const void* bits, const BITMAPINFO* info, UINT)
{
    const std::shared_ptr<Bitmap> bitmap = FindGdiObject<Bitmap>(handle);
    const auto layout = bitmap && bits && info ? ReadDibLayout(info) : std::nullopt;
    const auto transfer =
        layout ? PlanRows(*bitmap->surface, *layout, firstRow, rows, const_cast<void*>(bits)) : std::nullopt;
    if (!transfer)
        return 0;
    std::vector<uint32_t> row(transfer->width);
    const std::scoped_lock lock(bitmap->surface->Lock());
    for (int y = 0; y < transfer->count; ++y) {
        LoadRow(*transfer->bytes, 0, y, transfer->width, row.data());
        StoreRow(*bitmap->surface, 0, transfer->first + y, transfer->width, row.data());
    }
    return transfer->count;
}

LONG GetBitmapBits(HBITMAP handle, LONG size, void* bits)
{
    const std::shared_ptr<Bitmap> bitmap = FindGdiObject<Bitmap>(handle);
    if (!bitmap)
        return 0;
    const Surface& surface = *bitmap->surface;
    const int stride = std::abs(surface.Stride());
    const LONG all = stride * surface.Height();
    if (!bits)
        return all;
    const std::scoped_lock lock(surface.Lock());
    LONG done = 0;
    for (int y = 0; y < surface.Height() && done < size; ++y) {
        const LONG count = std::min(stride, size - done);
        std::memcpy(static_cast<std::byte*>(bits) + done, surface.Row(y), count);
        done += count;
    }
    return done;
}

} // namespace platform
