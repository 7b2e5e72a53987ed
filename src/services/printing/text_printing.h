// Prints plain text in a font of one width, on as many pages as it needs.
#pragma once

#include "base/multi_string.h"

#include "platform/system/types.h"

#include <string>
#include <vector>

namespace client {

struct S_TextPrintJob
{
    C_StringU printer;    // empty: the person chooses; afterwards the one that was used
    C_StringU outputFile; // empty: paper
    int32_t firstPageBin = 0;
    int32_t otherPagesBin = 0;
};

// False when nothing was printed. Without an owner there is nobody to ask, and what is missing makes it fail. A print
// that the person gives up halfway counts as printed.
bool PrintPlainText(S_TextPrintJob& job, const C_MultiString& text, HWND owner);

// The text as lines: tabs reach to the next eighth column, blanks at the ends and empty lines at the end are gone.
std::vector<std::u16string> SplitPrintLines(const C_StringU& text);

// The number of a paper source as printers know it.
int32_t GetPaperSource(int32_t bin, int32_t current);

} // namespace client
