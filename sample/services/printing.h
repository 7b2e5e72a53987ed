// Texts on paper, at the client's printers. A text may be plain, RTF or HTML. Who closes the dialog for a printer has
// neither printed nor failed: the answer is -1.
//
//     commands.Print(kPrinted, "<h1>Order 17</h1>");
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace sample {

class Commands;

struct S_Paper
{
    std::string printer{}; // without one the person chooses
    std::string file{};    // a PDF file on the client's machine, in place of paper
    int32_t firstTray = 0; // 0: any
    int32_t otherTrays = 0;
};

class PrintService
{
public:
    Commands& Print(int32_t requestId, std::string_view text, S_Paper paper = {}); // GetText: the printer that was used
    Commands& MakePdf(int32_t requestId, std::vector<std::string> documents); // GetText: a PDF file with all of them
};

} // namespace sample
