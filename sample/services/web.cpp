#include "sample/commands.h"
#include "sample/services/answers.h"

namespace sample {

using namespace client;

Commands& WebService::Download(int32_t requestId, std::string_view address)
{
    const Fields fields = [address = std::string(address)](C_Buffer& buffer) {
        // Proxy, user, password and content type: empty for the system's settings.
        for (const char* setting : {"", "", "", ""})
            WriteText(buffer, setting);
        WriteText(buffer, address);
    };
    return static_cast<Commands&>(*this).Ask(COM_OOB_ReadURL_Blob, requestId, fields, [](S_Event& answer, Commands&) {
        C_Buffer reader = answer.GetAnswerRecord();
        if (reader.ReadBoolOr(false))
            Succeed(answer, {ReadBytes(reader)});
        else
            Fail(answer, ReadText(reader));
    });
}

Commands& WebService::OpenDocument(std::string_view addressOrPath)
{
    constexpr int32_t kNobodyAsked = 0;
    const Fields fields = [address = std::string(addressOrPath)](C_Buffer& buffer) {
        WriteText(buffer, address);
        WriteText(buffer, "");
    };
    return static_cast<Commands&>(*this).Ask(COM_OOB_OpenURL, kNobodyAsked, fields);
}

} // namespace sample
