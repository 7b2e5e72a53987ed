// Access to the web from the client's machine, which may reach other hosts than the server.
//
//     commands.Download(kRates, "https://example.org/rates.csv").OpenDocument("https://example.org");
#pragma once

#include <cstdint>
#include <string_view>

namespace sample {

class Commands;

class WebService
{
public:
    Commands& Download(int32_t requestId, std::string_view address); // GetText is the unchanged content
    // Opens a page, a document or a folder in the user's program for it: "%HOME%/Documents/order.pdf". There is no
    // answer, also when there is no such program.
    Commands& OpenDocument(std::string_view addressOrPath);
};

} // namespace sample
