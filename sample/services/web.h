// The web, as the client reaches it, which may see hosts that the server does not.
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
    Commands& Download(int32_t requestId, std::string_view address); // GetText: what is there, as it came
    // Shows a page, a document or a folder in the program that the person has for it. Nobody hears whether there is
    // one.
    Commands& OpenDocument(std::string_view addressOrPath);
};

} // namespace sample
