// Programs on the client's machine, with their arguments as on a command line. No shell reads it.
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
    Commands& StartProgram(int32_t requestId, std::string_view command); // answers at once
    Commands& RunProgram(int32_t requestId, std::string_view command);   // answers at its end; the forms live meanwhile
};

} // namespace sample
