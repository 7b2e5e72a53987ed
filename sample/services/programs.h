// Starts programs on the client's machine, as on a command line. There is no shell, but paths may have %HOME%.
//
//     commands.RunProgram(kConverted, "convert photo.png photo.jpg");
#pragma once

#include <cstdint>
#include <string_view>

namespace sample {

class Commands;

class ProgramService
{
public:
    Commands& StartProgram(int32_t requestId, std::string_view command); // answers when the program has started
    // Answers when the program has ended; the forms can be used meanwhile.
    Commands& RunProgram(int32_t requestId, std::string_view command);
};

} // namespace sample
