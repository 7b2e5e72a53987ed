// Metafiles with 16-bit numbers, as old programs wrote them, become enhanced ones record by record.
#include "platform/draw/old_metafile.h"

#include "platform/draw/metafile.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/draw/metafile_player.h"
#include "platform/draw/text.h"
#include "platform/system/code_pages.h"

#include <cstdlib>
#include <cstring>
#include <string>
#include <utility>

namespace platform {

namespace {

// Reads a point, whose y comes before its x.
POINT PointAt(const MetafileRecord& record, size_t at)
{
    return {record.Read<int16_t>(at + 2), record.Read<int16_t>(at)};
}

// Holds what carries over from record to record: the window, the numbers of the objects and the
// bytes written so far. Convert finds the handler of each old record in kRecords, and the handler
// appends enhanced records.
class Converter
{
public:
    explicit Converter(SIZE extent)
        : mExtent(extent)
    {
    }

    std::vector<BYTE> Convert(std::span<const BYTE> file);

private:
    using Handler = void (Converter::*)(const MetafileRecord&);
    struct Entry
    {
        WORD function;
        size_t shortest; // without size and function
        Handler handler;
    };
    static const Entry kRecords[];

    // Writes type, size and then the values in the given order. Their bytes are copied as they
    // are, so each must have the width that the record wants; hence the DWORD and INT at the
    // calls.
    template <class... Values> void Add(DWORD type, const Values&... values)
    {
        const size_t start = mBytes.size();
        Append(type);
        Append(DWORD{0});
        (Append(values), ...);
        EndRecord(start);
    }
    void EndRecord(size_t start)
    {
        // Records take multiples of four bytes. The bytes before `start` are such a multiple
        // already, so rounding the total rounds the record: 82 bytes become 84.
        mBytes.resize((mBytes.size() + 3) / 4 * 4);
        const auto size = static_cast<DWORD>(mBytes.size() - start);
        std::memcpy(mBytes.data() + start + 4, &size, sizeof size);
    }
    // Old files don't state the number of a new object: it is the lowest free one, and later
    // records rely on that. With slots 0 and 2 taken, `free` stops at 1 and the result is 2; with
    // 0 and 1 taken, the list grows and the result is 3. Enhanced files count from 1, as 0 means
    // the metafile itself.
    DWORD TakeNumber()
    {
        size_t free = 0;
        while (free < mIsTaken.size() && mIsTaken[free])
            ++free;
        mIsTaken.resize(std::max(mIsTaken.size(), free + 1));
        mIsTaken[free] = true;
        return static_cast<DWORD>(free + 1);
    }
    void SetWindow()
    {
        Add(10, mOrigin);
        Add(9, mWindow);
        Add(11, mExtent);
    }

    void WindowOrigin(const MetafileRecord& r)
    {
        mOrigin = PointAt(r, 0);
        SetWindow();
    }
    void WindowExtent(const MetafileRecord& r)
    {
        const POINT extent = PointAt(r, 0);
        if (extent.x == 0 || extent.y == 0)
            return;
        mWindow = {extent.x, extent.y};
        // The first extent sets the size of the drawing, even over that of a place header; later
        // ones only change the scale. After 1000 x -500 mExtent is 1000 x 500, and a later 500 x
        // 250 leaves it so, which doubles the scale. The sign stays in mWindow, where it turns the
        // axis.
        if (!std::exchange(mHasWindow, true))
            mExtent = {std::abs(extent.x), std::abs(extent.y)};
        SetWindow();
    }
    template <DWORD Type> void Number(const MetafileRecord& r) { Add(Type, INT{r.Read<int16_t>(0)}); }
    template <DWORD Type> void Colour(const MetafileRecord& r) { Add(Type, r.Read<COLORREF>(0)); }
    template <DWORD Type> void Plain(const MetafileRecord&) { Add(Type); }
    template <DWORD Type> void Point(const MetafileRecord& r) { Add(Type, PointAt(r, 0)); }
    // Old records store their arguments last to first, so the top left corner is behind the bottom
    // right one; enhanced records want it first.
    template <DWORD Type> void Box(const MetafileRecord& r) { Add(Type, PointAt(r, 4), PointAt(r, 0)); }
    template <DWORD Type> void Arc(const MetafileRecord& r)
    {
        Add(Type, PointAt(r, 12), PointAt(r, 8), PointAt(r, 4), PointAt(r, 0));
    }
    void RoundBox(const MetafileRecord& r) { Add(44, PointAt(r, 8), PointAt(r, 4), PointAt(r, 0)); }
    void Pixel(const MetafileRecord& r) { Add(15, PointAt(r, 4), r.Read<COLORREF>(0)); }

    void Select(const MetafileRecord& r) { Add(37, DWORD{r.Read<WORD>(0)} + 1); }
    void Delete(const MetafileRecord& r)
    {
        const size_t number = r.Read<WORD>(0);
        // The slot becomes free for the next new object; otherwise TakeNumber would drift away
        // from the numbers that the file uses.
        if (number < mIsTaken.size())
            mIsTaken[number] = false;
        Add(40, static_cast<DWORD>(number + 1));
    }
    void Pen(const MetafileRecord& r)
    {
        Add(38, TakeNumber(), DWORD{r.Read<WORD>(0)}, INT{r.Read<int16_t>(2)}, INT{0}, r.Read<COLORREF>(6));
    }
    void Brush(const MetafileRecord& r)
    {
        Add(39, TakeNumber(), DWORD{r.Read<WORD>(0)}, r.Read<COLORREF>(2), DWORD{r.Read<WORD>(6)});
    }
    // Objects that aren't converted must still take a number, or later ones would get numbers that
    // the file doesn't mean. A light grey brush holds the place.
    void OtherObject(const MetafileRecord&) { Add(39, TakeNumber(), DWORD{BS_SOLID}, COLORREF{0xC0C0C0}, DWORD{0}); }
    void Font(const MetafileRecord& r)
    {
        LOGFONT font;
        font.lfHeight = r.Read<int16_t>(0);
        font.lfWidth = r.Read<int16_t>(2);
        font.lfWeight = r.Read<int16_t>(8);
        font.lfItalic = r.Read<BYTE>(10);
        font.lfUnderline = r.Read<BYTE>(11);
        font.lfStrikeOut = r.Read<BYTE>(12);
        font.lfCharSet = r.Read<BYTE>(13);
        std::string face;
        // The name ends at a zero, at the end of the record or after 31 bytes, which leaves room
        // for the closing zero in lfFaceName.
        for (size_t at = 18; at < r.Size() && r.Read<char>(at) && face.size() < 31; ++at)
            face += r.Read<char>(at);
        const std::u16string wide = WideFromAnsi(face);
        std::copy(wide.begin(), wide.end(), font.lfFaceName);
        Add(82, TakeNumber(), font);
    }

    template <DWORD Type> void Points(const MetafileRecord& r)
    {
        const size_t start = BeginPoints(Type);
        // The count is cut to the points that the record holds: 14 bytes that claim 5 points give
        // (14 - 2) / 4 = 3.
        const size_t count = std::min<size_t>(r.Read<WORD>(0), (r.Size() - 2) / 4);
        Append(static_cast<DWORD>(count));
        AppendPoints(r, 2, count);
        EndRecord(start);
    }
    void Polygons(const MetafileRecord& r)
    {
        const size_t start = BeginPoints(91);
        // The counts of the figures start at offset 2 and the points follow them, for 2 figures at
        // 6. Cutting the number of figures to what fits keeps `first` within the record, so that
        // the subtraction below can't wrap round.
        const size_t figures = std::min<size_t>(r.Read<WORD>(0), (r.Size() - 2) / 2);
        size_t count = 0;
        for (size_t figure = 0; figure < figures; ++figure)
            count += r.Read<WORD>(2 + 2 * figure);
        Append(static_cast<DWORD>(figures));
        Append(static_cast<DWORD>(count));
        for (size_t figure = 0; figure < figures; ++figure)
            Append(DWORD{r.Read<WORD>(2 + 2 * figure)});
        const size_t first = 2 + 2 * figures;
        AppendPoints(r, first, std::min(count, (r.Size() - first) / 4));
        EndRecord(start);
    }
    // Starts a record that has a bounding box, left at zero, behind its size. Texts and pictures
    // use it, too. The caller passes the result to EndRecord, which fills in the size.
    size_t BeginPoints(DWORD type)
    {
        const size_t start = mBytes.size();
        Append(type);
        Append(DWORD{0});
        mBytes.resize(mBytes.size() + sizeof(RECT));
        return start;
    }
    template <class Value> void Append(const Value& value)
    {
        const auto* bytes = reinterpret_cast<const BYTE*>(&value);
        mBytes.insert(mBytes.end(), bytes, bytes + sizeof value);
    }
    void AppendPoints(const MetafileRecord& r, size_t at, size_t count)
    {
        // In these lists x comes before y, unlike in PointAt, so the numbers keep their order.
        for (size_t i = 0; i < 2 * count; ++i)
            Append(r.Read<int16_t>(at + 2 * i));
    }

    void Text(const MetafileRecord& r)
    {
        // The text is padded to an even length and its place follows: with 5 characters it is at 2
        // + 6 = 8.
        const size_t length = std::min<size_t>(r.Read<WORD>(0), r.Size() - 2);
        PutText(r, PointAt(r, 2 + (length + 1) / 2 * 2), 2, length, 0);
    }
    void ExtendedText(const MetafileRecord& r)
    {
        constexpr WORD kHasBox = 6;
        // Either option means that a box of four numbers comes before the text, which then starts
        // 8 bytes later.
        const size_t start = r.Read<WORD>(6) & kHasBox ? 16 : 8;
        const size_t length = std::min<size_t>(r.Read<WORD>(4), r.Size() > start ? r.Size() - start : 0);
        PutText(r, PointAt(r, 0), start, length, start + (length + 1) / 2 * 2);
    }
    void PutText(const MetafileRecord& r, POINT place, size_t start, size_t length, size_t advances)
    {
        std::string narrow;
        for (size_t i = 0; i < length; ++i)
            narrow += r.Read<char>(start + i);
        const std::u16string text = WideFromAnsi(narrow);
        // The old distances belong to bytes, the new ones to UTF-16 units. Where a character takes
        // two bytes the numbers differ, and the distances are dropped.
        const bool hasAdvances = advances > 0 && advances + 2 * length <= r.Size() && text.size() == length;
        constexpr DWORD kTextAt = 76;
        // Offsets count from the start of the record. Three characters end at 76 + 6 = 82, so the
        // distances begin at 84; the resize below fills the gap.
        const auto behind = static_cast<DWORD>((kTextAt + 2 * text.size() + 3) / 4 * 4);
        const size_t record = BeginPoints(84);
        for (const DWORD value : {1u, 0u, 0u})
            Append(value);
        Append(place);
        Append(static_cast<DWORD>(text.size()));
        Append(kTextAt);
        Append(DWORD{0});
        Append(RECT{});
        Append(hasAdvances ? behind : DWORD{0});
        for (const char16_t character : text)
            Append(character);
        mBytes.resize(record + behind);
        for (size_t i = 0; hasAdvances && i < length; ++i)
            Append(INT{r.Read<int16_t>(advances + 2 * i)});
        EndRecord(record);
    }

    // The kinds of picture records differ in the place of the rectangle; the bitmap follows it.
    template <size_t PlaceAt> void Picture(const MetafileRecord& r)
    {
        constexpr size_t kDib = PlaceAt + 4;
        const size_t size = r.Size() > kDib ? r.Size() - kDib : 0;
        const auto head = r.Read<BITMAPINFOHEADER>(kDib);
        if (size <= sizeof head || head.biSize < sizeof head)
            return;
        // Without a stated number of colours, up to 8 bits per pixel mean a full palette. With 8
        // bits and a header of 40 bytes, `info` is 40 + 4 * 256 = 1064, and the pixels begin at 80
        // + 1064 = 1144 in the new record.
        const size_t colours = head.biClrUsed         ? head.biClrUsed
                               : head.biBitCount <= 8 ? size_t{1} << head.biBitCount
                                                      : 0;
        const size_t info = head.biSize + 4 * colours;
        if (info >= size)
            return;
        constexpr DWORD kInfoAt = 80;
        const POINT place = PointAt(r, PlaceAt), extent = PointAt(r, PlaceAt - 4);
        const size_t record = BeginPoints(81);
        Append(place);
        for (const INT value : {0, 0, static_cast<INT>(head.biWidth), static_cast<INT>(head.biHeight)})
            Append(value);
        Append(kInfoAt);
        Append(static_cast<DWORD>(info));
        Append(static_cast<DWORD>(kInfoAt + info));
        Append(static_cast<DWORD>(size - info));
        Append(DWORD{0});
        Append(r.Read<DWORD>(0)); // raster operation
        Append(extent);
        for (size_t i = 0; i < size; ++i)
            Append(r.Read<BYTE>(kDib + i));
        EndRecord(record);
    }

    std::vector<BYTE> mBytes;
    std::vector<bool> mIsTaken;
    POINT mOrigin;
    SIZE mWindow = {1, 1};
    SIZE mExtent;
    bool mHasWindow = false;
};

// Functions that aren't listed are skipped. Convert checks the shortest length first, so handlers
// can read their fixed fields without looking at the size.
const Converter::Entry Converter::kRecords[] = {
    {0x001E, 0, &Converter::Plain<33>},    {0x00F7, 0, &Converter::OtherObject},  {0x0102, 2, &Converter::Number<18>},
    {0x0104, 2, &Converter::Number<20>},   {0x0106, 2, &Converter::Number<19>},   {0x0127, 2, &Converter::Number<34>},
    {0x012D, 2, &Converter::Select},       {0x012E, 2, &Converter::Number<22>},   {0x0142, 0, &Converter::OtherObject},
    {0x01F0, 2, &Converter::Delete},       {0x01F9, 0, &Converter::OtherObject},  {0x0201, 4, &Converter::Colour<25>},
    {0x0209, 4, &Converter::Colour<24>},   {0x020B, 4, &Converter::WindowOrigin}, {0x020C, 4, &Converter::WindowExtent},
    {0x0213, 4, &Converter::Point<54>},    {0x0214, 4, &Converter::Point<27>},    {0x02FA, 10, &Converter::Pen},
    {0x02FB, 18, &Converter::Font},        {0x02FC, 8, &Converter::Brush},        {0x0324, 2, &Converter::Points<86>},
    {0x0325, 2, &Converter::Points<87>},   {0x0416, 8, &Converter::Box<30>},      {0x0418, 8, &Converter::Box<42>},
    {0x041B, 8, &Converter::Box<43>},      {0x041F, 8, &Converter::Pixel},        {0x0521, 6, &Converter::Text},
    {0x0538, 2, &Converter::Polygons},     {0x061C, 12, &Converter::RoundBox},    {0x06FF, 0, &Converter::OtherObject},
    {0x0817, 16, &Converter::Arc<45>},     {0x081A, 16, &Converter::Arc<47>},     {0x0830, 16, &Converter::Arc<46>},
    {0x0940, 16, &Converter::Picture<12>}, {0x0A32, 8, &Converter::ExtendedText}, {0x0B41, 20, &Converter::Picture<16>},
    {0x0F43, 22, &Converter::Picture<18>},
};

std::vector<BYTE> Converter::Convert(std::span<const BYTE> file)
{
    constexpr size_t kPlaceHeader = 22, kHeader = 18;
    constexpr DWORD kPlaceKey = 0x9AC6CDD7;
    ENHMETAHEADER header;
    // Room for the header, which is copied in at the end, when the size of the whole is known.
    mBytes.resize(sizeof header);
    // This optional header gives the box of the drawing as left, top, right and bottom from offset
    // 6. From 100, 200, 1100, 700 come the origin 100, 200 and the size 1000 x 500, which replaces
    // the caller's extent.
    if (const MetafileRecord place(file); file.size() > kPlaceHeader && place.Read<DWORD>(0) == kPlaceKey) {
        mOrigin = {place.Read<int16_t>(6), place.Read<int16_t>(8)};
        mWindow = {place.Read<int16_t>(10) - mOrigin.x, place.Read<int16_t>(12) - mOrigin.y};
        mExtent = {std::abs(mWindow.cx), std::abs(mWindow.cy)};
        SetWindow();
        file = file.subspan(kPlaceHeader);
    }
    const MetafileRecord start(file);
    constexpr WORD kWordsOfHeader = 9;
    if (file.size() < kHeader || start.Read<WORD>(0) > 2 || start.Read<WORD>(2) != kWordsOfHeader)
        return {};
    file = file.subspan(kHeader);
    while (file.size() >= 6) {
        const MetafileRecord head(file);
        const size_t size = size_t{head.Read<DWORD>(0)} * 2;
        const WORD function = head.Read<WORD>(4);
        // A size below 6 would wrap `size - 6` round, and 0 would never advance. A broken record
        // or function 0 ends the loop, and what was converted until then is kept.
        if (size < 6 || size > file.size() || function == 0)
            break;
        for (const Entry& entry : kRecords) {
            if (entry.function == function && size - 6 >= entry.shortest)
                (this->*entry.handler)(MetafileRecord(file.subspan(6, size - 6)));
        }
        file = file.subspan(size);
    }
    Add(14, DWORD{0}, DWORD{0}, DWORD{0});
    header.rclBounds = {0, 0, std::max<LONG>(mExtent.cx, 1), std::max<LONG>(mExtent.cy, 1)};
    header.nBytes = static_cast<DWORD>(mBytes.size());
    std::memcpy(mBytes.data(), &header, sizeof header);
    return std::move(mBytes);
}

} // namespace

std::vector<BYTE> FromOldMetafile(std::span<const BYTE> file, SIZE extent)
{
    return Converter(extent).Convert(file);
}

} // namespace platform
