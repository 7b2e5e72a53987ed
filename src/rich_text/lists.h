// The bullets and numbers of lists.
#pragma once

#include "rich_text/document.h"

namespace client {

// Counts the numbers of lists from the beginning of a text on.
class C_ListCounter
{
public:
    explicit C_ListCounter(const C_TextDocument& document)
        : mDocument(document)
    {
    }

    // Returns what stands before the next paragraph; empty outside of lists. `level` gets the document's description of
    // the level.
    std::u16string Next(const S_ParagraphFormat& format, const S_ListLevel** level = nullptr);
    // Returns the number that each level of the paragraph's list has reached; 0: not begun.
    const std::array<int32_t, 9>& GetNumbers(const S_ParagraphFormat& format);

private:
    const C_TextDocument& mDocument;
    struct S_Count
    {
        std::array<int32_t, 9> numbers{}; // 0: not begun
        int32_t lastOverride = 0;
    };
    std::map<int32_t, S_Count> mCounts; // by the ids of the lists
};

// Adds a list whose levels are all of this kind, each further to the right. Returns its number.
int16_t AddList(C_TextDocument& document, const S_ListLevel& level);

// Writes the number 4 as "4", "IV", "iv", "D", "d" or "04", as the kind says.
std::u16string NumberText(int32_t number, int32_t kind);

} // namespace client
