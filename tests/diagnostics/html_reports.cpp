/*
 * Drives the HTML trace from a base path to finished files. Setting a base chooses the output
 * names and switches tracing on; the tests then build call and result records by hand, pass them
 * to DumpCallData and AnalyseCallResult and compare the HTML. Both functions also leave short
 * summaries in the S_TracedRequest, which show up in the requests table. Tracing depends on the
 * global g_IsHtmlTraceOn, so each test switches it off before it deletes its folder.
 */
#include "diagnostics/html_trace.h"

#include "base/records/buffer.h"

#include "platform/system/files.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

namespace client {
namespace {

using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

std::string TextOf(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
}

TEST(HtmlReports, ListCallsAndTheirResults)
{
    WriteHtmlTraceRow(1, 0, kGrayLogRow, "nobody asked");
    char folder[] = "/tmp/html-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder));
    const std::string base = std::string(folder) + "/report";
    // The plain name is taken already. The trace must leave this file alone and go to
    // report_2.trace.html, while the requests table, whose plain name is still free, gets no
    // number.
    std::ofstream(base + ".trace.html") << "mine";
    SetHtmlTraceBase(C_StringU());
    EXPECT_FALSE(g_IsHtmlTraceOn);
    SetHtmlTraceBase(C_StringU(UnmapPath(base)));

    S_TracedRequest request{21, 7, "Call<1>", {}, {}, 0};
    request.Begin();
    C_Buffer call;
    // The leading 1 makes this a ProcessMethodCall. After it, 0 announces a parameter text and -1
    // ends the list.
    call.WriteInt32(1);
    call.WriteInt32(0);
    call.WriteStringU(u"<Type>T</Type><Description>0 & all</Description>,0,815");
    call.WriteInt32(0);
    // With 200 characters this is more than a trace row shows, so the cell has to end in "yyy
    // ...".
    call.WriteStringU((u"x" + std::u16string(199, u'y')).c_str());
    call.WriteInt32(-1);
    call.EndRecord();
    C_Buffer callReader = call;
    DumpCallData(21, callReader, &request);
    C_Buffer result;
    result.WriteInt32(1);
    result.WriteInt32(1);
    // The record announces two billion values but holds one. The expected summary lists N:'five'
    // alone, so reading has to end with the data and not with the count.
    result.WriteInt32(2'000'000'000);
    result.WriteStringU(u"<Type>N</Type><Description>five</Description>");
    result.EndRecord();
    C_Buffer resultReader = result;
    AnalyseCallResult(21, resultReader, &request);
    request.End();
    WriteHtmlTraceRow(-1, 0, kUserTraceRow, "  ");
    WriteHtmlTraceRow(0, kSeparatorRow, kUserTraceRow, "%s", "unseen");
    // The first call writes out the description of problem 1, the second only links to it. This is
    // remembered per trace file, so the third file below explains it again.
    WriteHtmlProblemLinks(20);
    WriteHtmlProblemLinks(20);

    EXPECT_EQ(TextOf(base + ".trace.html"), "mine");
    const std::string events = TextOf(base + "_2.trace.html");
    EXPECT_THAT(events, StartsWith("<!DOCTYPE html"));
    // Angle brackets and ampersands in the traced data have to arrive as entities, or a browser
    // would take them for tags of the report.
    for (const char* part : {
             "<tr bgcolor=\"#FFCCDF\" ><td bgcolor=\"#E5E5FF\" ></td>",
             ">&nbsp;Starting new ProcessCall ['Call&lt;1&gt;'] and assigning ID 7</td></tr>\r\n",
             "&nbsp;&nbsp;&nbsp;&nbsp;&nbsp;This call contains a asynchronous ProcessMethodCall ().",
             "executed in object with Address '815'",
             "&lt;Description&gt;<font style=\"text-decoration:underline;\">0 &amp; all</font>&lt;/Description&gt;",
             "yyy ...</td>",
             "CALL SUCCEEDED.",
             "<tr height=\"10px\"><td bgcolor=\"#E5E5FF\" ></td>",
             "<tr><td>&nbsp;</td><td/><td/></tr>",
             "Description of problem 1:</a>",
             "See <a href=\"#Problem1\">",
         })
        EXPECT_THAT(events, HasSubstr(part));
    EXPECT_THAT(events, Not(HasSubstr("nobody asked")));
    EXPECT_THAT(events, Not(HasSubstr("unseen")));
    EXPECT_THAT(TextOf(base + ".requests.html"),
                HasSubstr("<TD class=\"c3\">MID 21</TD><TD class=\"c4\">RID 7</TD><TD "
                          "class=\"c4\">'Call&lt;1&gt;'</TD><TD class=\"c5\">"
                          "asynchronous ProcessMethodCall:  T:'0 &amp; all' :'' </TD><TD class=\"c6\">"
                          "CALL SUCCEEDED: return value list:  N:'five' </TD></TR>"));
    EXPECT_STREQ(GetMpfColor(20), GetMpfColor(0));
    EXPECT_STREQ(GetMpfColor(-1), "#FFFCF4");

    SetHtmlTraceBase(C_StringU(UnmapPath(base)));
    WriteHtmlProblemLinks(20);
    EXPECT_THAT(TextOf(base + "_3.trace.html"), HasSubstr("Description of problem 1:</a>")) << "each explains it";
    g_IsHtmlTraceOn = false;
    std::filesystem::remove_all(folder);
}

TEST(HtmlReports, SayInAFewWordsWhatACallWas)
{
    char folder[] = "/tmp/words-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder));
    SetHtmlTraceBase(C_StringU(UnmapPath(folder) + u"\\report"));
    const auto textOf = [](const C_StringU& text) { return std::string(text.ToStringA().GetText()); };
    // For kind 1 the parameter decides the wording: description 0 gives asynchronous, description
    // 1 synchronous, and no parameter at all asynchronous. Kind 0 is synchronous even with
    // description 0.
    const struct
    {
        int32_t kind;
        const char16_t* parameter;
        const char* text;
    } calls[] = {
        {0, u"<Type>T</Type><Description>0</Description>", "synchronous ProcessValueGet:     T:'0' "},
        {1, u"<Type>T</Type><Description>0</Description>", "asynchronous ProcessMethodCall:  T:'0' "},
        {1, u"<Type>T</Type><Description>1</Description>", "synchronous ProcessMethodCall:   T:'1' "},
        {1, u"name,1,5", "synchronous ProcessMethodCall:   :'' "},
        {1, nullptr, "asynchronous ProcessMethodCall:  "},
    };
    for (const auto& call : calls) {
        C_Buffer data;
        data.WriteInt32(call.kind);
        if (call.parameter) {
            data.WriteInt32(0);
            data.WriteStringU(call.parameter);
        }
        data.WriteInt32(-1);
        data.EndRecord();
        C_Buffer reader = data;
        S_TracedRequest request{};
        DumpCallData(21, reader, &request);
        EXPECT_EQ(textOf(request.requestText), call.text);
    }
    constexpr char16_t kFive[] = u"<Type>N</Type><Description>five</Description>";
    // The first number is the outcome: -1 for a server not reached, 0 for a request not evaluated,
    // 1 for success; 7 is unknown and leaves the summary empty. After a 1, the second number
    // selects the shape, here 0 for a single value, 2 for a list and -1 for none.
    const struct
    {
        std::vector<int32_t> numbers; // a text follows them
        const char* text;
    } results[] = {
        {{-1}, "CALL FAILED: Communication path was locked. QuarnDeskFront was unable to talk to the target server."},
        {{0},
         "CALL FAILED: QuarnDeskFront talked to the target server but the target server could not evaluate this "
         "request."},
        {{1, 0}, "CALL SUCCEEDED: return value skalar:  N:'five' "},
        {{1, 2}, "CALL SUCCEEDED: return value list:   return value: N:'' "},
        {{1, -1}, "CALL SUCCEEDED: No return value"},
        {{7}, ""},
    };
    for (const auto& [numbers, text] : results) {
        C_Buffer data;
        for (const int32_t number : numbers)
            data.WriteInt32(number);
        for (const char16_t* value : {kFive, u"<Type>N</Type><Description>six</Description>"}) {
            data.WriteStringU(value);
            data.WriteInt32(2); // another one follows
        }
        data.EndRecord();
        C_Buffer reader = data;
        S_TracedRequest request{};
        AnalyseCallResult(21, reader, &request);
        EXPECT_EQ(textOf(request.resultText), text);
    }
    // No summary above contains the second value, so only the trace file can show that it was
    // read.
    EXPECT_THAT(TextOf(std::string(folder) + "/report.trace.html"),
                HasSubstr("&lt;Description&gt;<font style=\"text-decoration:underline;\">six"));
    g_IsHtmlTraceOn = false;
    std::filesystem::remove_all(folder);
}

} // namespace
} // namespace client
