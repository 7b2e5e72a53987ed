#include "graphics/drawing/fonts.h"

#include <algorithm>
#include <map>
#include <mutex>

namespace client {

namespace {

constexpr int32_t kLongestLine = 4000;
constexpr int32_t kUnlimited = 0x7FFF;

std::string KeyOf(const C_FontDescription& description)
{
    C_Buffer bytes;
    C_FontDescription copy = description;
    copy.Write(bytes);
    const std::span<const uint8_t> key = bytes.GetBytes();
    return {reinterpret_cast<const char*>(key.data()), key.size()};
}

// Never destroyed: windows may draw until the very end.
struct S_AllFonts
{
    std::mutex lock;
    std::map<std::string, std::unique_ptr<C_FontRepresentation>> fonts;
};

S_AllFonts& AllFonts()
{
    static S_AllFonts& fonts = *new S_AllFonts;
    return fonts;
}

// A context to measure with, one for each thread.
class MeasuringDC
{
public:
    explicit MeasuringDC(HFONT font) : mFormer(SelectObject(Get(), font)) {}
    ~MeasuringDC() { SelectObject(Get(), mFormer); }
    MeasuringDC(const MeasuringDC&) = delete;
    MeasuringDC& operator=(const MeasuringDC&) = delete;

    static HDC Get()
    {
        struct Owned
        {
            HDC dc = CreateCompatibleDC(0);
            ~Owned() { DeleteDC(dc); }
        };
        thread_local const Owned owned;
        return owned.dc;
    }

private:
    HGDIOBJ mFormer;
};

int32_t Draw(std::u16string_view text, HDC dc, RECT& rect, UINT format)
{
    return DrawText(dc, text.data(), static_cast<int>(std::min<size_t>(text.size(), kLongestLine)), &rect, format);
}

SIZE MeasureLine(std::u16string_view text, HDC dc)
{
    RECT rect{0, 0, 32768, 32768};
    const int32_t height = Draw(text, dc, rect, DT_CALCRECT | DT_EXPANDTABS);
    return {rect.right, height};
}

// Calls visit for each line; a last one that is empty does not count.
template <class Visit> void ForEachLine(std::u16string_view text, bool trim, Visit visit)
{
    bool isFirst = true;
    while (true) {
        const size_t end = text.find(u'\n');
        std::u16string_view line = text.substr(0, end);
        if (end != text.npos && line.ends_with(u'\r'))
            line.remove_suffix(1);
        if (trim && !isFirst) {
            const size_t blanks = std::min(line.find_first_not_of(u' '), line.size());
            if (blanks <= 2)
                line.remove_prefix(blanks);
        }
        if (end == text.npos) {
            if (!line.empty())
                visit(line);
            return;
        }
        visit(line);
        text.remove_prefix(end + 1);
        isFirst = false;
    }
}

} // namespace

HFONT C_FontRepresentation::GetFont()
{
    if (mFont)
        return mFont;
    const int32_t height = -((size * GetScreenDpi() + 36) / 72);
    const DWORD quality = rendering & kFontSmooth ? CLEARTYPE_QUALITY : NONANTIALIASED_QUALITY;
    mFont = CreateFont(height, 0, 0, 0, style & kFontBold ? FW_BOLD : FW_NORMAL, (style & kFontItalic) != 0,
                       (style & kFontUnderline) != 0, (style & kFontStrikeOut) != 0, DEFAULT_CHARSET, 0, 0, quality, 0,
                       face.GetU().GetText());
    return mFont;
}

C_FontRepresentation& C_FontRepresentation::FindOrAddShared(const C_FontDescription& description)
{
    S_AllFonts& all = AllFonts();
    const std::scoped_lock guard(all.lock);
    std::unique_ptr<C_FontRepresentation>& font = all.fonts[KeyOf(description)];
    if (!font)
        font = std::make_unique<C_FontRepresentation>(description);
    return *font;
}

C_Font C_Font::FromText(const C_MultiString& text)
{
    C_FontDescription description;
    ParseFontDescription(description.face, text, description.size, description.style, description.rendering);
    return C_Font(description);
}

HFONT C_Font::GetBoldToggledFont()
{
    if (!mBoldToggled) {
        C_FontDescription twin = *mFont;
        twin.style ^= kFontBold;
        mBoldToggled = &C_FontRepresentation::FindOrAddShared(twin);
    }
    return mBoldToggled->GetFont();
}

// --- Measuring ------------------------------------------------------------------------------------------------------

int32_t GetScreenDpi()
{
    return GetDeviceCaps(MeasuringDC::Get(), LOGPIXELSY);
}

int32_t GetFontHeight(HFONT font)
{
    const MeasuringDC measuring(font);
    TEXTMETRIC metrics;
    GetTextMetrics(measuring.Get(), &metrics);
    return metrics.tmHeight;
}

int32_t MeasureTextWidth(const C_StringU& text, HFONT font)
{
    return TextWidth(font, text.GetView());
}

int32_t MeasureTextExtent(const C_StringU& text, HDC dc)
{
    SIZE size{};
    GetTextExtentPoint32(dc, text.GetText(), text.GetLength(), &size);
    return size.cx;
}

SIZE MeasureTextBlock(const C_StringU& text, HFONT font, int32_t width, bool wordBreak, bool singleLine)
{
    if (text.IsEmpty() || width <= 0)
        return {0, 0};
    const UINT flags = DT_NOPREFIX | (singleLine ? DT_SINGLELINE : wordBreak ? DT_WORDBREAK : 0);
    const MeasuringDC measuring(font);
    RECT rect{0, 0, width, kUnlimited};
    int32_t height = DrawText(measuring.Get(), text.GetText(), text.GetLength(), &rect, flags | DT_CALCRECT);
    // In a narrow width, measuring widens the rectangle for long words and finds too few lines; drawing does not.
    if (width < 4 * GetFontHeight(font)) {
        RECT narrow{0, 0, width, kUnlimited};
        height = DrawText(measuring.Get(), text.GetText(), text.GetLength(), &narrow, flags);
    }
    return {rect.right - rect.left, height};
}

// --- Drawing --------------------------------------------------------------------------------------------------------

int32_t DrawTextEx(const C_StringU& text, HDC dc, RECT& rect, UINT format, bool trim)
{
    if (rect.right < rect.left)
        return 0;
    const bool wantsSize = format & DT_CALCRECT;
    const UINT drawing = (format & ~DT_CALCRECT) | DT_EXPANDTABS;
    const std::u16string_view view = text.GetView();
    int32_t widest = 0;
    int32_t height = 0;
    if (format & DT_SINGLELINE || view.find(u'\n') == view.npos) {
        RECT place = rect;
        height = Draw(view, dc, place, drawing);
        if (wantsSize)
            widest = MeasureLine(view, dc).cx;
    } else {
        const int32_t emptyLine = MeasureLine(u"X", dc).cy;
        ForEachLine(view, trim, [&](std::u16string_view line) {
            if (line.empty()) {
                height += emptyLine;
                return;
            }
            RECT place{rect.left, rect.top + height, rect.right, 4096};
            if (wantsSize)
                widest = std::max(widest, MeasureLine(line, dc).cx);
            height += Draw(line, dc, place, drawing);
        });
    }
    if (wantsSize) {
        rect.right = rect.left + widest;
        rect.bottom = rect.top + height;
    }
    return height;
}

int32_t DrawTextAligned(const C_StringU& text, HDC dc, RECT& rect, UINT format)
{
    if (format & DT_SINGLELINE)
        return DrawTextEx(text, dc, rect, format, true);
    const auto font = static_cast<HFONT>(GetCurrentObject(dc, OBJ_FONT));
    RECT measured = rect;
    int32_t height;
    {
        const MeasuringDC measuring(font);
        height = DrawTextEx(text, measuring.Get(), measured, format | DT_CALCRECT, false) + 1;
    }
    rect.top = ComputeAlignedOffset(rect.top, rect.bottom - rect.top, format & 0xF, 0, height);
    rect.bottom = rect.top + height;
    return DrawTextEx(text, dc, rect, format & ~(DT_VCENTER | DT_BOTTOM), true);
}

SIZE DrawTextInRect(HDC dc, HFONT font, const C_StringU& text, UINT format, bool trim)
{
    RECT rect{0, 0, kUnlimited, kUnlimited};
    const HGDIOBJ former = SelectObject(dc, font);
    DrawTextEx(text, dc, rect, format, trim);
    SelectObject(dc, former);
    return {rect.right - rect.left, rect.bottom - rect.top};
}

int32_t ComputeAlignedOffset(int32_t start, int32_t span, UINT alignment, int32_t slot, int32_t item)
{
    const bool isCentred = alignment == DT_CENTER || alignment == DT_VCENTER;
    const bool isAtEnd = alignment == DT_RIGHT || alignment == DT_BOTTOM;
    if (isCentred)
        return start + std::max(0, (span - item) / 2);
    if (slot < 1)
        return start + (isAtEnd ? std::max(0, span - item) : 0);
    const int32_t inSlot = (slot - item) / 2;
    return isAtEnd ? start + span - item - std::max(0, inSlot) : start + std::max(0, inSlot - 1);
}

} // namespace client
