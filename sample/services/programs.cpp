#include "sample/commands.h"
#include "sample/services/answers.h"

namespace sample {

using namespace client;

Commands& ProgramService::StartProgram(int32_t requestId, std::string_view command)
{
    constexpr char kWithoutWaiting[] = " &";
    return RunProgram(requestId, std::string(command) + kWithoutWaiting);
}

Commands& ProgramService::RunProgram(int32_t requestId, std::string_view command)
{
    const Fields fields = [command = std::string(command)](C_Buffer& buffer) { WriteText(buffer, command); };
    return static_cast<Commands&>(*this).Ask(COM_OOB_Call, requestId, fields, [](S_Event& answer, Commands&) {
        C_Buffer reader = answer.GetAnswerRecord();
        const bool isStarted = reader.ReadInt32Or(0) != 0;
        isStarted ? Succeed(answer) : Fail(answer, texts::kServiceNotStarted);
    });
}

} // namespace sample
