/*
 * Ends the process, either directly or after a crash report. The paths meet in
 * TerminateProcessNow, unless ReportFatalEnd ends the process itself. The fatal code is stored in
 * a global before the report starts, because the report text is chosen by it.
 */
#include "diagnostics/process_end.h"

#include "base/process/deployment.h"
#include "diagnostics/crash_report.h"
#include "resources/texts/crashes.h"

#include "platform/draw/gdi.h"
#include "platform/draw/text.h"
#include "platform/system/process.h"
#include "platform/window/painting.h"

namespace client {

namespace {

// Without windows, the text can only be painted on the screen itself.
void PaintLastMessage()
{
    // A COLORREF holds red in its lowest byte.
    constexpr COLORREF kRed = 0x0000FF;
    const HDC screen = GetDC(0);
    const RECT box{50, 50, 440, 230};
    FillRect(screen, &box, GetStockObject(GRAY_BRUSH));
    SetTextColor(screen, kRed);
    SetBkMode(screen, TRANSPARENT);
    int y = 100;
    for (const UiText& row : texts::kLastWords) {
        const std::u16string_view line = row.ForThread();
        TextOut(screen, 100, y, line.data(), static_cast<int>(line.size()));
        y += 20;
    }
    ReleaseDC(0, screen);
}

} // namespace

void TerminateProcessNow(int32_t code)
{
    g_ProcessTerminating = true;
    EndProcess(static_cast<DWORD>(code));
}

void FatalErrorExit(int32_t code)
{
    g_LastFatalCode = code;
    ReportFatalEnd(); // returns only when no crash report is installed
    TerminateProcessNow(code);
}

bool IsFatalEndSetting(const C_StringU& name)
{
    const C_StringA secret = GetDeploymentSetting(kFatalEndSetting);
    // The test for an empty secret is needed because an empty name would otherwise match it. Upper
    // and lower case are treated as equal.
    return !secret.IsEmpty() && name.CompareNoCase(secret.ToStringU()) == 0;
}

void CheckWindowCreated(bool success)
{
    if (success)
        return;
    // Stored before painting, so that a report caused by an error in the painting already names
    // the window as the reason.
    g_LastFatalCode = kExitWindowCreation;
    PaintLastMessage();
    FatalErrorExit(kExitWindowCreation);
}

} // namespace client
