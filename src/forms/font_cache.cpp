/*
 * Turns the server's font numbers into fonts, line heights and font texts. Reading stores just the
 * number and its text. The font is made from the text when it is first asked for, and its height
 * is measured on the first call that needs it; both then stay with the entry. A number without an
 * entry gets the default font and its fixed line height, so callers need no check of their own.
 */
#include "forms/font_cache.h"

#include "base/records/buffer.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr char kDefaultFontText[] = "Arial 8";
constexpr int32_t kDefaultLineHeight = 16;

} // namespace

HFONT C_Client__FontCacheEntry::GetFont()
{
    if (!mFont)
        mFont = std::make_unique<C_Font>(C_Font::FromText(fontText));
    return mFont->GetFont();
}

HFONT C_Client__FontCacheEntry::GetBoldToggledFont()
{
    // Called for its side effect: it creates mFont, which would otherwise still be null in the
    // next line.
    GetFont();
    return mFont->GetBoldToggledFont();
}

int32_t C_Client__FontCacheEntry::GetLineHeight()
{
    // -1 means not measured yet. Two more than the font height are kept, so a font of height 14
    // gives lines of 16.
    if (mLineHeight == -1)
        mLineHeight = GetFontHeight(GetFont()) + 2;
    return mLineHeight;
}

void C_Client__FontCache::Read(C_Buffer& reader)
{
    constexpr int32_t kSmallestEntry = 5;
    reader.ReadList(kSmallestEntry, [&] {
        auto entry = std::make_unique<C_Client__FontCacheEntry>(reader.ReadInt16Or(-1));
        reader.ReadMultiString(entry->fontText);
        // The list takes over the entry if its number is new. Otherwise the unique_ptr still owns
        // it and deletes it, but its text has been read, so that the reader stands at the next
        // entry.
        if (mEntries.InsertSorted(entry.get()))
            entry.release();
    });
}

HFONT C_Client__FontCache::GetFont(uint16_t id) const
{
    C_Client__FontCacheEntry* entry = mEntries.FindByShortId(id);
    return entry ? entry->GetFont() : GetDefaultFont();
}

HFONT C_Client__FontCache::GetBoldToggledFont(uint16_t id) const
{
    C_Client__FontCacheEntry* entry = mEntries.FindByShortId(id);
    return entry ? entry->GetBoldToggledFont() : GetDefaultFont();
}

int32_t C_Client__FontCache::GetLineHeight(uint16_t id) const
{
    C_Client__FontCacheEntry* entry = mEntries.FindByShortId(id);
    return entry ? entry->GetLineHeight() : kDefaultLineHeight;
}

C_MultiString C_Client__FontCache::GetFontText(uint16_t id) const
{
    const C_Client__FontCacheEntry* entry = mEntries.FindByShortId(id);
    return entry ? entry->fontText : C_MultiString(kDefaultFontText);
}

HFONT GetDefaultFont()
{
    static const C_Font font = C_Font::FromText(kDefaultFontText);
    return font.GetFont();
}

HFONT GetMessageFont()
{
    static const HFONT font = [] {
        NONCLIENTMETRICS metrics;
        return SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0)
                   ? CreateFontIndirect(&metrics.lfMessageFont)
                   : GetDefaultFont();
    }();
    return font;
}

const TEXTMETRIC& GetDefaultTextMetrics()
{
    static const TEXTMETRIC metrics = [] {
        TEXTMETRIC values;
        // Fixed values, not measured ones. Ascent 13 and descent 3 add up to the height of 16, so
        // these three change together.
        values.tmHeight = 16;
        values.tmAscent = 13;
        values.tmDescent = 3;
        values.tmInternalLeading = 3;
        values.tmAveCharWidth = 6;
        values.tmMaxCharWidth = 27;
        values.tmWeight = FW_NORMAL;
        values.tmFirstChar = 0x20;
        values.tmLastChar = 0xFFFD;
        values.tmDefaultChar = 0x1F;
        values.tmBreakChar = 0x20;
        values.tmPitchAndFamily = 0x27;
        return values;
    }();
    return metrics;
}

} // namespace client
