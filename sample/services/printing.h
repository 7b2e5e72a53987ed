// Prints on the client's printers. A text may be plain, RTF or HTML. When the user cancels the printer dialog, the
// answer is -1: neither IsDone nor HasFailed is true. When a print fails, the client tells the user why.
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
    std::string printer{}; // without a name, the user chooses the printer
    std::string file{};    // the path of a PDF file on the client's machine, which is written instead
    int32_t firstTray = 0; // 0: any tray
    int32_t otherTrays = 0;
};

class PrintService
{
public:
    Commands& Print(int32_t requestId, std::string_view text, S_Paper paper = {}); // GetText is the name of the printer
    // GetText is the content of a PDF file with all documents.
    Commands& MakePdf(int32_t requestId, std::vector<std::string> documents);
};

} // namespace sample
