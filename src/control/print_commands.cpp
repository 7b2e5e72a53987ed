// Commands by which the server prints on this machine.

#include "control/command_tables.h"
#include "control/controller.h"

#include "base/text/text_sniffing.h"
#include "comm/commands.h"
#include "rich_text/rtf_reader.h"
#include "services/printing/document_printing.h"
#include "services/printing/text_printing.h"

namespace client {

namespace {

bool PrintText(S_PrintJob& job, const C_MultiString& text, HWND owner)
{
    if (IsRtf(text.GetA().GetView()))
        return PrintRichText(job, text.GetA(), owner);
    if (!LooksLikeHtmlW(text.GetU().GetText()))
        return PrintPlainText(job, text, owner);
    C_StringA html;
    text.ToUtf8(html);
    return PrintHtml(job, html, owner);
}

// The answer is the name of the printer that was used, or empty when nothing was printed. In that case a second text
// tells why the print failed; after a cancelled print there is none.
void AddFailure(C_Buffer& answer, const S_PrintJob& job)
{
    if (!job.failure.IsEmpty())
        answer.WriteStringAutoU(job.failure, false);
}

void OnPrint(C_ServerCommand& command)
{
    S_PrintJob job;
    C_MultiString text;
    command.reader.ReadMultiStringU(job.printer);
    command.reader.ReadMultiString(text);
    job.firstPageBin = command.reader.ReadInt32Or(0);
    job.otherPagesBin = command.reader.ReadInt32Or(0);
    command.reader.ReadMultiStringU(job.outputFile);
    job.outputFile.ExpandEnvironmentStrings();
    const C_Client__Form* const form = command.controller.GetCurrentForm();
    const bool isPrinted = PrintText(job, text, form ? form->GetHwnd() : 0);
    C_Buffer answer;
    answer.WriteStringAutoU(isPrinted ? job.printer : C_StringU(), false);
    AddFailure(answer, job);
    command.Answer(answer);
}

// Prints a drawing; the answer is the same.
void OnPrintMetafile(C_ServerCommand& command)
{
    S_PrintJob job;
    C_StringA document;
    command.reader.ReadMultiStringU(job.printer);
    command.reader.ReadBlobA(document);
    command.reader.ReadInt32Or(-1); // fields for texts, which are not used here
    command.reader.ReadInt32Or(-1);
    command.reader.SkipMultiString();
    const C_Client__Form* const form = command.controller.GetCurrentForm();
    const bool isPrinted = PrintMetafile(job, document, form ? form->GetHwnd() : 0);
    C_Buffer answer;
    answer.WriteStringKindA(isPrinted ? job.printer.ToStringA() : C_StringA());
    AddFailure(answer, job);
    command.Answer(answer);
}

using E = S_CommandEntry;
constexpr E kPrintCommands[] = {
    {COM_OOB_Print, E::kRequest, OnPrint},
    {COM_OOB_PrintMemory, E::kRequest, OnPrintMetafile},
};

} // namespace

std::span<const S_CommandEntry> GetPrintCommands()
{
    return kPrintCommands;
}

} // namespace client
