// Describes the data of calls between parallel processes as text for the HTML reports.
#include "diagnostics/html_trace.h"

#include "base/records/buffer.h"
#include "base/text/number_texts.h"
#include "base/text/string_list.h"

#include <algorithm>
#include <cstring>

namespace client {

namespace {

constexpr char kMethodCall[] = "synchronous ProcessMethodCall ()";
constexpr size_t kRequestColumn = 33;

void Row(int32_t mpfId, int32_t indent, const char* text)
{
    WriteHtmlTraceRow(mpfId, indent, kGrayLogRow, "%s", text);
}

void Row(int32_t mpfId, int32_t indent, const C_StringU& text)
{
    WriteHtmlTraceRow(mpfId, indent, kGrayLogRow, "%S\n", text.GetText());
}

void Note(C_StringU& text, const char16_t* format, const C_StringU& type, const C_StringU& description)
{
    text.AppendFormat(format, type.GetText(), description.GetText());
}

void NoteTaggedTexts(C_StringU& text, const C_StringU& value)
{
    Note(text, u"%s:'%s' ", ExtractTaggedText(value, u"Type"), ExtractTaggedText(value, u"Description"));
}

C_StringList ReadParameters(C_Buffer& data)
{
    C_StringList parameters;
    C_StringU parameter;
    for (int32_t next = data.ReadInt32Or(-1); next != -1 && data.ReadStringU(parameter); next = data.ReadInt32Or(-1))
        parameters.Add(parameter);
    return parameters;
}

C_StringU Shorten(C_StringU parameter)
{
    constexpr int32_t kLongest = 128;
    parameter.ReplaceText(u"<?xml version=\"1.0\"?><ValueBin>", u"");
    parameter.ReplaceText(u"</ValueBin>", u"");
    return parameter.GetLength() > kLongest ? parameter.Left(kLongest).ConcatText(u" ...") : parameter;
}

void DescribeSkalar(int32_t mpfId, C_Buffer& result, C_StringU& text)
{
    text += u"return value skalar:  ";
    Row(mpfId, 3, "Result (skalar):\n");
    C_StringU value;
    result.ReadStringU(value);
    Row(mpfId, 4, value);
    NoteTaggedTexts(text, value);
}

void DescribeCountedList(int32_t mpfId, C_Buffer& result, C_StringU& text)
{
    text += u"return value list:  ";
    Row(mpfId, 3, "Result (list 1):\n");
    constexpr int32_t kSmallestText = 2; // bytes
    bool isFirst = true;
    result.ReadList(kSmallestText, [&] {
        C_StringU value;
        result.ReadStringU(value);
        Row(mpfId, 4, value);
        if (isFirst)
            NoteTaggedTexts(text, value);
        isFirst = false;
    });
}

void DescribeOpenList(int32_t mpfId, C_Buffer& result, C_StringU& text)
{
    constexpr int32_t kOneMore = 2;
    Row(mpfId, 3, "Result (list 2):\n");
    text += u"return value list:  ";
    C_StringU value;
    for (bool isFirst = true; result.ReadStringU(value); isFirst = false) {
        Row(mpfId, 4, value);
        if (isFirst) {
            const auto leading = [&](const char16_t* start, const char16_t* tag) {
                return value.HasPrefix(start) ? ExtractTaggedText(value, tag) : C_StringU();
            };
            Note(text, u" return value: %s:'%s' ", leading(u"<Type>", u"Type"),
                 leading(u"<Description>", u"Description"));
        }
        if (result.ReadInt32Or(-1) != kOneMore)
            break;
    }
}

void DescribeSuccess(int32_t mpfId, C_Buffer& result, C_StringU& text)
{
    Row(mpfId, 2, "CALL SUCCEEDED.\n");
    text = u"CALL SUCCEEDED: ";
    switch (result.ReadInt32Or(-1)) {
    case 0: DescribeSkalar(mpfId, result, text); break;
    case 1: DescribeCountedList(mpfId, result, text); break;
    case 2: DescribeOpenList(mpfId, result, text); break;
    case -1: text += u"No return value"; break;
    }
}

} // namespace

C_StringU ExtractTaggedText(const C_StringU& text, const char16_t* tag)
{
    const std::u16string start = u"<" + std::u16string(tag) + u">";
    const std::u16string end = u"</" + std::u16string(tag) + u">";
    const auto whole = text.GetView();
    const size_t from = whole.find(start);
    const size_t to = from == whole.npos ? whole.npos : whole.find(end, from + start.size());
    return to == whole.npos ? C_StringU() : C_StringU(whole.substr(from + start.size(), to - from - start.size()));
}

void DumpCallData(int32_t mpfId, C_Buffer& callData, S_TracedRequest* request)
{
    if (!g_IsHtmlTraceOn)
        return;
    Row(mpfId, 1, "Dumping Call Data...\n");
    bool isWaiting = callData.ReadInt32Or(0) != 1;
    const char* kind = isWaiting ? "synchronous ProcessValueGet ()" : "asynchronous ProcessMethodCall ()";
    const C_StringList parameters = ReadParameters(callData);
    int32_t address = 0;
    if (!parameters.IsEmpty()) {
        C_StringList parts;
        parts.SplitAllU(parameters[0], u",");
        if (ExtractTaggedText(parameters[0], u"Description").HasPrefix(u"1") ||
            (parts.GetCount() > 1 && parts[1].HasPrefix(u"1"))) {
            isWaiting = true;
            kind = kMethodCall;
        }
        if (parts.GetCount() > 2)
            ParseIntW(parts[2].GetText(), address);
    }
    WriteHtmlTraceRow(mpfId, 2, kGrayLogRow,
                      isWaiting ? "This call contains a %s. This means, the caller will wait for this result.\n"
                                : "This call contains a %s. This means, the caller will NOT wait for the result and "
                                  "immediately continues it's execution.\n",
                      kind);
    if (address >= 1)
        WriteHtmlTraceRow(mpfId, 2, kGrayLogRow, "This call will be executed in object with Address '%d'\n", address);
    if (request) {
        std::string text(kind, strlen(kind) - strlen(" ()"));
        text += ":";
        text.resize(std::max(text.size(), kRequestColumn), ' ');
        request->requestText = C_StringA(std::string_view(text)).ToStringU();
    }
    for (const C_StringU& parameter : parameters) {
        Row(mpfId, 2, Shorten(parameter));
        if (request)
            NoteTaggedTexts(request->requestText, parameter);
    }
    Row(mpfId, 1, "...Dump done\n");
}

void AnalyseCallResult(int32_t mpfId, C_Buffer& result, S_TracedRequest* request)
{
    if (!g_IsHtmlTraceOn)
        return;
    C_StringU text;
    const auto fail = [&](const char16_t* reason) {
        text = reason;
        Row(mpfId, 2, text);
    };
    Row(mpfId, 1, "Analyzing Result Data...\n");
    switch (result.ReadInt32Or(0)) {
    case -1:
        fail(u"CALL FAILED: Communication path was locked. QuarnDeskFront was unable to talk to the target server.");
        break;
    case 0:
        fail(u"CALL FAILED: QuarnDeskFront talked to the target server but the target server could not evaluate this "
             u"request.");
        break;
    case 1: DescribeSuccess(mpfId, result, text); break;
    default: Row(mpfId, 2, "Unexpected state.\n"); break;
    }
    if (request)
        request->resultText = text;
    Row(mpfId, 1, "...Dump done\n");
}

} // namespace client
