// Two HTML reports about the parallel runtime processes: the order of events, and the duration of each request. They
// are off until a path is set, and then stay on until the process ends.
#pragma once

#include "base/text/strings.h"

#include <atomic>

namespace client {

class C_Buffer;

// The files get the endings ".trace.html" and ".requests.html". Existing files are not overwritten; the new ones get a
// number.
void SetHtmlTraceBase(const C_StringU& basePath); // does nothing for an empty path
void SetDefaultHtmlTraceBase();                   // puts them into the installation folder, named by the time

inline std::atomic<bool> g_IsHtmlTraceOn{false};

// The kind of event in a row. The number is the code of its command and decides the colour.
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

inline constexpr int32_t kSeparatorRow = -1; // used as indentation

// The texts are escaped. The content of a Description element is underlined.
void WriteHtmlTraceRow(int32_t mpfId, int32_t indent, int32_t type, const char* format, ...);
// Notes that a process must send while another one uses the connection. The first row explains this problem, and the
// later ones link to it.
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

// These describe the data of a call and of its result, and add the text to the request, if there is one.
void DumpCallData(int32_t mpfId, C_Buffer& callData, S_TracedRequest* request);
void AnalyseCallResult(int32_t mpfId, C_Buffer& result, S_TracedRequest* request);

// Returns the text between the start tag and the first end tag behind it, or nothing when one is missing.
C_StringU ExtractTaggedText(const C_StringU& text, const char16_t* tag);

const char* GetMpfColor(int32_t mpfId);

} // namespace client
