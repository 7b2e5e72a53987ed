#include "sample/commands.h"
#include "sample/services/answers.h"

#include "platform/system/code_pages.h"

#include <algorithm>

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
            return Succeed(answer, {ReadBytes(reader)});
        const std::string reason = ReadText(reader);
        if (!reason.starts_with("HTTP/"))
            return Fail(answer, reason);
        // These are all headers of the answer, such as "HTTP/1.1 404 Not Found" and many more.
        const std::string status = reason.substr(0, reason.find_first_of("\r\n"));
        C_StringU text;
        text.Format(texts::kNotDownloaded.ForThread(),
                    Text(status.substr(std::min(status.find(' '), status.size() - 1) + 1)).GetText());
        Fail(answer, platform::Utf8FromWide(text.GetView()));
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
