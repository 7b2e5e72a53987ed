// Data that the rich-text engine stores in the client: the fonts it has found, by name, and a list of texts. The client
// does not interpret the values. Functions that answer yes or no return 1 or 0.
#pragma once

#include "base/records/containers.h"

namespace client {

struct C_EnumFonts
{
    C_StringA name;
    uint8_t value1 = 0;
    uint8_t value2 = 0;
    int32_t value3 = 0;
    int32_t value4 = 0;
};

extern T_D_SortList<C_EnumFonts, C_EnumFonts, T_StringANameCompare<C_EnumFonts>> g_RtfFontTable;
extern C_StringListA g_RtfTextList;

// Each target pointer may be null.
int32_t RtfFontTableFind(const char* name, uint8_t* value1, uint8_t* value2, int32_t* value3, int32_t* value4);
// A font whose name is already in the table is not inserted.
int32_t RtfFontTableInsert(const char* name, uint8_t value1, uint8_t value2, int32_t value3, int32_t value4);

// Copies as much as fits into the buffer, with a terminator.
int32_t RtfTextListGet(int32_t index, char* buffer, int32_t size);
int32_t RtfTextListAdd(const char* text);
int32_t RtfTextListCount();

} // namespace client
