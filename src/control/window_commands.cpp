// Simple requests about windows, fonts and colours, and settings that the server changes while the client runs.

#include "control/command_tables.h"
#include "control/controller.h"
#include "control/server_messages.h"

#include "comm/commands.h"
#include "diagnostics/command_trace.h"
#include "editors/style_list.h"
#include "forms/element_commands.h"
#include "forms/form.h"
#include "forms/layout/geometry.h"

#include "platform/system/system_values.h"

#include <cmath>

namespace client {

namespace {

// --- Windows --------------------------------------------------------------------------------------------------------

// The server sends numbers as doubles. A number out of range is refused.
template <class Integer> bool ReadNumber(C_Buffer& reader, Integer& value)
{
    double number = 0;
    reader.ReadDouble(number);
    const double whole = std::trunc(number);
    if (!(whole >= -2147483648.0 && whole <= 4294967295.0))
        return false;
    value = static_cast<Integer>(static_cast<int64_t>(whole));
    return true;
}

void OnSendMessage(C_ServerCommand& command)
{
    uint32_t window = 0, message = 0, wParam = 0;
    int32_t lParam = 0;
    const bool isValid = ReadNumber(command.reader, window) && ReadNumber(command.reader, message) &&
                         ReadNumber(command.reader, wParam) && ReadNumber(command.reader, lParam);
    const bool isSent = isValid && IsWindow(window) && MayComeFromServer(message);
    command.AnswerLong(isSent ? static_cast<int32_t>(platform::SendMessage(window, message, wParam, lParam)) : 0);
}

void OnWidgetGet(C_ServerCommand& command)
{
    constexpr int32_t kFormInfo = 139;
    const int32_t id = command.reader.ReadInt32Or(-1);
    const int32_t query = command.reader.ReadInt32Or(0);
    C_Buffer request;
    command.reader.ReadSubBuffer(request);
    C_Buffer answer;
    if (C_Client__Element* element = command.controller.FindElement(id))
        answer = AnswerQuery(*element, query, request);
    else if (query == kFormInfo)
        C_Client__Form::WriteFormInfo(0, answer);
    command.Answer(answer);
}

void OnStartTimer(C_ServerCommand& command)
{
    C_Buffer& reader = command.reader;
    const int32_t id = reader.ReadInt32Or(0);
    const int32_t period = reader.ReadInt32Or(0);
    C_StringU name = u"n/a";
    if (command.GetProtocol() >= since::kTimerNames)
        reader.ReadMultiStringU(name);
    TraceCommand("  '%s',  %d mSec", name, period);
    const bool repeats = command.GetProtocol() < since::kSingleTimers || reader.ReadBoolOr(true);
    const ULONG_PTR timer = command.controller.GetMainFrame()->SetServerTimer(period, id, name, {.repeats = repeats});
    command.Answer(static_cast<int32_t>(timer));
}

// --- Environment ----------------------------------------------------------------------------------------------------

void OnGetSystemColor(C_ServerCommand& command)
{
    command.Answer(static_cast<int32_t>(GetSysColor(command.reader.ReadInt32Or(0))));
}

void OnGetFontHeight(C_ServerCommand& command)
{
    command.Answer(GetFontHeight(command.controller.GetFontCache().GetFont(command.reader.ReadUInt16Or(0xFFFF))));
}

void OnGetTextWidth(C_ServerCommand& command)
{
    constexpr int32_t kEnd = -1;
    const HFONT font = command.controller.GetFontCache().GetFont(command.reader.ReadUInt16Or(0xFFFF));
    C_Buffer answer;
    command.reader.ReadList(3, [&] {
        C_StringU text;
        command.reader.ReadMultiStringU(text);
        TraceCommand("   {%s}", text);
        answer.WriteInt32(MeasureTextWidth(text, font));
    });
    answer.WriteInt32(kEnd);
    command.Answer(answer);
}

void OnGetSystemVersion(C_ServerCommand& command)
{
    C_Buffer answer;
    answer.WriteStringU(SystemVersionName());
    command.Answer(answer);
}

// --- Settings -------------------------------------------------------------------------------------------------------

void OnDialogLanguage(C_ServerCommand& command)
{
    C_DeskFrontController& controller = ControllerOf(command);
    const int16_t language = command.reader.ReadInt16Or(0);
    controller.SetDefaultFontId(command.reader.ReadUInt16Or(0xFFFF));
    GetRtfStyleList().SetSecondLanguage(
        command.GetProtocol() >= since::kSecondLanguage ? command.reader.ReadInt16Or(language) : language);
    controller.SetLanguage(language);
}

void OnCurrencyMode(C_ServerCommand& command)
{
    if (command.controller.GetFormatCache().UseCurrencyCodes(command.reader.ReadBoolOr(false)))
        command.controller.RequestApplyFormatAll();
}

void OnDefaultFormIcon(C_ServerCommand& command)
{
    command.controller.SetDefaultFormIcon(command.reader.ReadInt32Or(-1));
}

void OnDefaultComboboxIcon(C_ServerCommand& command)
{
    command.controller.SetDefaultComboboxIcon(command.reader.ReadInt32Or(-1));
}

void OnTimerDelay(C_ServerCommand& command)
{
    command.controller.GetSettings().timerDelay = command.reader.ReadInt32Or(0);
}

using E = S_CommandEntry;
constexpr E kWindowCommands[] = {
    {COM_UpdateDlgSprache, E::kOrder, OnDialogLanguage, E::kChangesUi},
    {COM_OOB_StartTimer, E::kRequest, OnStartTimer},
    {COM_OOB_GetOSVersion, E::kRequest, OnGetSystemVersion},
    {COM_OOB_SendMessage, E::kRequest, OnSendMessage},
    {COM_OOB_FontCache_GetPixelHeight, E::kRequest, OnGetFontHeight},
    {COM_OOB_GetSystemColor, E::kRequest, OnGetSystemColor},
    {COM_OOB_WidgetGet, E::kRequest, OnWidgetGet},
    {COM_UpdateCurrencyMode, E::kOrder, OnCurrencyMode, E::kChangesUi},
    {COM_UpdateDefaultFormIcon, E::kOrder, OnDefaultFormIcon, E::kChangesUi},
    {COM_UpdateDefaultComboboxIcon, E::kOrder, OnDefaultComboboxIcon, E::kChangesUi},
    {COM_UpdateTimerDelay, E::kOrder, OnTimerDelay, E::kChangesUi},
    {COM_OOB_GetTextWidth, E::kRequest, OnGetTextWidth},
};

} // namespace

std::span<const S_CommandEntry> GetWindowCommands()
{
    return kWindowCommands;
}

} // namespace client
