// Two reports in HTML about the parallel runtime processes: what happened in which order, and how long each request
// took. Off until somebody names a place for them, and then on until the process ends.
#pragma once

#include "base/text/strings.h"

#include <atomic>

namespace client {

class C_Buffer;

// The files get the endings ".trace.html" and ".requests.html". Files that exist are left alone: the new ones get a
// number.
void SetHtmlTraceBase(const C_StringU& basePath); // an empty one changes nothing
void SetDefaultHtmlTraceBase();                   // in the installation folder, named by the time

inline std::atomic<bool> g_IsHtmlTraceOn{false};

// Which event a row belongs to: the code of its command decides the colour.
enum E_HtmlRow : int32_t {
    kProcessCreateRow = 407,
    kProcessStateRow = 410,
    kProcessCallRow = 412,
    kCallResultRow = 414,
    kGetWaitJobRow = 415,
    kWaitJobResultRow = 416,
    kGrayLogRow = 461,
    kColorLogRow = 462,
    kUserTraceRow = 465,
    kInputIdleRow = 466,
    kRequestRow = 468,
    kReturnValueRow = 553,
};

inline constexpr int32_t kSeparatorRow = -1; // as indentation

// Texts are escaped; what stands in a Description element is underlined.
void WriteHtmlTraceRow(int32_t mpfId, int32_t indent, int32_t type, const char* format, ...);
// A process must send while another one holds the line: the explanation once, later a link to it.
void WriteHtmlProblemLinks(int32_t mpfId);
void WriteHtmlRequestRow(int32_t mpfId, const char* format, ...);

// One request, from its start to its end.
struct S_TracedRequest
{
    void Begin();
    void End(); // writes its row

    int32_t mpfId = 0;
    uint32_t requestId = 0;
    C_StringA command;
    C_StringU requestText;
    C_StringU resultText;
    int64_t start = 0;
};

// Explain what a call carries and what came back, and note it in the request, if there is one.
void DumpCallData(int32_t mpfId, C_Buffer& callData, S_TracedRequest* request);
void AnalyseCallResult(int32_t mpfId, C_Buffer& result, S_TracedRequest* request);

// Between the start tag and the first end tag behind it; empty when one is missing.
C_StringU ExtractTaggedText(const C_StringU& text, const char16_t* tag);

const char* GetMpfColor(int32_t mpfId);

} // namespace client
