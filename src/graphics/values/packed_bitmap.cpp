// Converts the system's bitmaps into blocks of bytes and files, and loads values from the resources.
#include "graphics/values/bitmap_value.h"

#include "platform/draw/bitmap.h"
#include "platform/system/resources.h"

#include <cstring>

namespace client {

namespace {

// A count of 0 in the header stands for a full table at up to 8 bits, so 8 bits mean 256 colours.
// Deeper bitmaps then have no table.
int32_t ColoursOf(const BITMAPINFOHEADER& header)
{
    return header.biClrUsed         ? static_cast<int32_t>(header.biClrUsed)
           : header.biBitCount <= 8 ? 1 << header.biBitCount
                                    : 0;
}

} // namespace

// The block holds the header, the colour table and the rows without gaps. It is empty if the
// handle is not a bitmap or if not every row could be read.
std::vector<uint8_t> BitmapToPackedDIB(HBITMAP bitmap)
{
    BITMAP record;
    if (GetObject(bitmap, sizeof record, &record) == 0)
        return {};
    BITMAPINFOHEADER header;
    header.biWidth = record.bmWidth;
    header.biHeight = record.bmHeight;
    header.biBitCount = static_cast<WORD>(record.bmPlanes * record.bmBitsPixel);
    const size_t head = sizeof header + sizeof(RGBQUAD) * ColoursOf(header);
    // Rows are padded to multiples of 4 bytes: 5 pixels of 24 bits are 120 bits, which take 16
    // bytes and not 15.
    const size_t stride = (static_cast<size_t>(header.biBitCount) * record.bmWidth + 31) / 32 * 4;
    std::vector<uint8_t> packed(head + stride * record.bmHeight);
    // The header must be in place before GetDIBits, which reads the wanted format from it and
    // writes the colour table behind it.
    std::memcpy(packed.data(), &header, sizeof header);
    const HDC dc = CreateCompatibleDC(0);
    const int rows = GetDIBits(dc, bitmap, 0, record.bmHeight, packed.data() + head,
                               reinterpret_cast<BITMAPINFO*>(packed.data()), DIB_RGB_COLORS);
    DeleteDC(dc);
    if (rows != record.bmHeight)
        packed.clear();
    return packed;
}

std::vector<uint8_t> PackedDIBToBmpFileImage(const std::vector<uint8_t>& packed)
{
    // The file header is written by offsets: the signature at 0, the file size at 2 and the start
    // of the pixels at 10. The four bytes between the last two stay 0 from the vector.
    constexpr size_t fileHeader = 14;
    BITMAPINFOHEADER header;
    if (packed.size() < sizeof header)
        return {};
    std::memcpy(&header, packed.data(), sizeof header);
    std::vector<uint8_t> file(fileHeader + packed.size());
    const uint32_t size = static_cast<uint32_t>(file.size());
    // With a header of 40 bytes and 256 colours, the pixels start at 14 + 40 + 1024 = 1078.
    const uint32_t pixels = static_cast<uint32_t>(fileHeader + header.biSize + sizeof(RGBQUAD) * ColoursOf(header));
    std::memcpy(file.data(), "BM", 2);
    std::memcpy(file.data() + 2, &size, 4);
    std::memcpy(file.data() + 10, &pixels, 4);
    std::memcpy(file.data() + fileHeader, packed.data(), packed.size());
    return file;
}

std::unique_ptr<C_BitmapValue> LoadBitmapResourceValue(UINT id)
{
    // Loaded from the bytes and not from a bitmap handle, which would lose the transparency of the pixels.
    const std::span<const std::byte> file = FindResource(ResourceKind::Bitmap, id);
    auto value = std::make_unique<C_BitmapValue>();
    // A missing resource and one that can't be loaded both give null.
    if (file.empty() || !value->Load(file.data(), file.size()))
        return nullptr;
    return value;
}

} // namespace client
