#include "sample/commands.h"
#include "sample/services/answers.h"

namespace sample {

using namespace client;

Commands& PrintService::Print(int32_t requestId, std::string_view text, S_Paper paper)
{
    const Fields fields = [text = std::string(text), paper = std::move(paper)](C_Buffer& buffer) {
        WriteText(buffer, paper.printer);
        WriteText(buffer, text);
        WriteInt32s(buffer, {paper.firstTray, paper.otherTrays});
        WriteText(buffer, paper.file);
    };
    return static_cast<Commands&>(*this).Ask(COM_OOB_Print, requestId, fields, [](S_Event& answer, Commands&) {
        C_Buffer reader = answer.GetAnswerRecord();
        const std::string printer = ReadText(reader);
        printer.empty() ? Fail(answer, "Nothing was printed.") : Succeed(answer, {printer});
    });
}

Commands& PrintService::MakePdf(int32_t requestId, std::vector<std::string> documents)
{
    const Fields fields = [documents = std::move(documents)](C_Buffer& buffer) {
        C_Buffer list;
        list.WriteInt32(static_cast<int32_t>(documents.size()));
        for (const std::string& document : documents)
            WriteText(list, document);
        buffer.WriteStringA("RTF2PDF");
        buffer.WriteBlob(list);
    };
    return static_cast<Commands&>(*this).Ask(
        COM_OOB_SystemGetMemory, requestId, fields, [](S_Event& answer, Commands&) {
            C_Buffer reader = answer.GetAnswerRecord();
            const std::string pdf = ReadBytes(reader);
            pdf.empty() ? Fail(answer, "The documents cannot be read.") : Succeed(answer, {pdf});
        });
}

} // namespace sample
