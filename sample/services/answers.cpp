/*
 * Reads texts and bytes from the client's answers, and turns an answer into the result that the
 * application gets. The setters all end in Replace, which overwrites the event in place, so
 * anything needed from the old answer must be read before.
 */
#include "sample/services/answers.h"

#include "comm/commands.h"

#include "platform/system/code_pages.h"
#include "platform/system/errors.h"

namespace sample {

using namespace client;

std::string ReadText(C_Buffer& reader)
{
    C_StringU text;
    reader.ReadMultiStringU(text);
    return Utf8FromWide(text.GetView());
}

std::string ReadBytes(C_Buffer& reader)
{
    std::string bytes(static_cast<size_t>(reader.ReadCount(1)), '\0');
    reader.ReadBytes(bytes.data(), static_cast<int32_t>(bytes.size()));
    return bytes;
}

namespace {

void Replace(S_Event& answer, int32_t isDone, std::vector<std::string> texts)
{
    answer.code = COM_OOB_Returns_int;
    // The list is built before it is assigned, so GetNumber still reads the old answer: 7 and true
    // become {7, 1}.
    answer.numbers = {answer.GetNumber(), isDone};
    answer.texts = std::move(texts);
}

} // namespace

void Succeed(S_Event& answer, std::vector<std::string> texts)
{
    Replace(answer, true, std::move(texts));
}

void Fail(S_Event& answer, const std::string& reason)
{
    Replace(answer, false, {reason});
}

void Choose(S_Event& answer, int32_t item)
{
    Replace(answer, item, {});
}

void Cancel(S_Event& answer)
{
    Replace(answer, -1, {});
}

void Fail(S_Event& answer, const UiText& reason)
{
    Fail(answer, Utf8FromWide(reason.ForThread()));
}

void FailWith(S_Event& answer, int32_t error)
{
    C_StringU reason(SystemErrorText(static_cast<DWORD>(error)));
    // Without a system text for the error, its number becomes the reason.
    if (reason.IsEmpty())
        reason.Format(texts::kErrorNumber.ForThread(), error);
    Fail(answer, Utf8FromWide(reason.GetView()));
}

} // namespace sample
