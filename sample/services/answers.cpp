#include "sample/services/answers.h"

#include "comm/commands.h"

#include "platform/system/code_pages.h"

#include <algorithm>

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

void Cancel(S_Event& answer)
{
    Replace(answer, -1, {});
}

void FailWith(S_Event& answer, int32_t error)
{
    constexpr std::pair<int32_t, const char*> kReasons[] = {
        {2, "There is no such file or folder."},
        {3, "There is no such folder."},
        {5, "That is not allowed."},
        {80, "There is one already."},
        {112, "The disk is full."},
        {123, "No file can have this name."},
        {145, "The folder is not empty."},
        {183, "There is one with this name."},
    };
    const auto* const reason = std::ranges::find(kReasons, error, &std::pair<int32_t, const char*>::first);
    Fail(answer, reason == std::end(kReasons) ? "Error " + std::to_string(error) : reason->second);
}

} // namespace sample
