#include "sample/commands.h"
#include "sample/services/answers.h"

#include "base/text/text_sniffing.h"

namespace sample {

using namespace client;

namespace {

// The client recognises HTML by the beginning of a page. What it would print with its tags is completed.
std::string Complete(std::string_view text)
{
    const std::string given(text);
    const bool isPart = given.starts_with('<') && !StartsWithXmlDeclA(given.c_str()) && !LooksLikeHtmlA(given.c_str());
    return isPart ? "<html><body>" + given + "</body></html>" : given;
}

} // namespace

Commands& PrintService::Print(int32_t requestId, std::string_view text, S_Paper paper)
{
    const bool asksForPrinter = paper.printer.empty() && paper.file.empty();
    const Fields fields = [text = Complete(text), paper = std::move(paper)](C_Buffer& buffer) {
        WriteText(buffer, paper.printer);
        WriteText(buffer, text);
        WriteInt32s(buffer, {paper.firstTray, paper.otherTrays});
        WriteText(buffer, paper.file);
    };
    const auto listen = [asksForPrinter](S_Event& answer, Commands&) {
        C_Buffer reader = answer.GetAnswerRecord();
        const std::string printer = ReadText(reader), failure = ReadText(reader);
        if (!printer.empty())
            Succeed(answer, {printer});
        else if (!failure.empty())
            Fail(answer, failure);
        else if (asksForPrinter)
            Cancel(answer);
        else
            Fail(answer, texts::kNothingPrinted);
    };
    return static_cast<Commands&>(*this).Ask(COM_OOB_Print, requestId, fields, listen);
}

Commands& PrintService::MakePdf(int32_t requestId, std::vector<std::string> documents)
{
    const Fields fields = [documents = std::move(documents)](C_Buffer& buffer) {
        C_Buffer list;
        list.WriteInt32(static_cast<int32_t>(documents.size()));
        for (const std::string& document : documents)
            WriteText(list, Complete(document));
        buffer.WriteStringA("RTF2PDF");
        buffer.WriteBlob(list);
    };
    return static_cast<Commands&>(*this).Ask(
        COM_OOB_SystemGetMemory, requestId, fields, [](S_Event& answer, Commands&) {
            C_Buffer reader = answer.GetAnswerRecord();
            const std::string pdf = ReadBytes(reader);
            pdf.empty() ? Fail(answer, texts::kDocumentsUnreadable) : Succeed(answer, {pdf});
        });
}

} // namespace sample
