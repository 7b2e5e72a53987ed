/*
 * Keeps two process-wide stores, a font table looked up by name and an indexed list of texts,
 * behind plain functions that use C strings and integers. A font must be inserted before a search
 * can give its four values back, and texts are read by their position in the list. No lock guards
 * either store.
 */
#include "base/values/rich_text_tables.h"

namespace client {

T_D_SortList<C_EnumFonts, C_EnumFonts, T_StringANameCompare<C_EnumFonts>> g_RtfFontTable;
C_StringListA g_RtfTextList;

int32_t RtfFontTableFind(const char* name, uint8_t* value1, uint8_t* value2, int32_t* value3, int32_t* value4)
{
    const C_EnumFonts* font = g_RtfFontTable.Find({.name = name});
    if (!font)
        return 0;
    const auto give = [](auto* target, auto value) {
        if (target)
            *target = value;
    };
    give(value1, font->value1);
    give(value2, font->value2);
    give(value3, font->value3);
    give(value4, font->value4);
    return 1;
}

int32_t RtfFontTableInsert(const char* name, uint8_t value1, uint8_t value2, int32_t value3, int32_t value4)
{
    auto font = std::make_unique<C_EnumFonts>(C_EnumFonts{name, value1, value2, value3, value4});
    // The table owns the font only once it is inserted; a duplicate stays with the unique_ptr and
    // is freed here.
    if (g_RtfFontTable.InsertSorted(font.get()))
        font.release();
    return 1;
}

int32_t RtfTextListGet(int32_t index, char* buffer, int32_t size)
{
    if (index < 0 || index >= g_RtfTextList.GetCount() || !buffer || size <= 0)
        return 0;
    // One place is kept for the terminator: with a size of 5, "Courier" becomes "Cour".
    const auto text = g_RtfTextList[index].GetView().substr(0, static_cast<size_t>(size) - 1);
    buffer[text.copy(buffer, text.size())] = 0;
    return 1;
}

int32_t RtfTextListAdd(const char* text)
{
    g_RtfTextList.Add(text);
    return 1;
}

int32_t RtfTextListCount()
{
    return g_RtfTextList.GetCount();
}

} // namespace client
