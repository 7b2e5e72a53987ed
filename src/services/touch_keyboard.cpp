/*
 * Decides whether the user needs an on-screen keyboard and starts one. ShowTouchKeyboard asks
 * NeedsTouchKeyboard, which combines the kind of machine with the list of attached keyboards and
 * keeps its answer. NeedsTouchKeyboardWith holds the rule for the keyboards alone and depends only
 * on its arguments.
 */
#include "services/touch_keyboard.h"

#include "services/system_queries.h"

#include "base/process/registry_access.h"

#include "platform/system/process.h"
#include "platform/system/system_values.h"
#include "platform/system/threads.h"

#include <algorithm>
#include <fstream>

namespace client {

namespace {

// Tells by the type of the case that the maker reports, or by the system metrics.
bool IsTablet()
{
    constexpr int kTablet = 30, kConvertible = 31, kDetachable = 32;
    // Stays 0 when the file cannot be read, which matches none of the kinds, so that the system
    // metric decides alone.
    int kind = 0;
    std::ifstream("/sys/class/dmi/id/chassis_type") >> kind;
    return GetSystemMetrics(SM_TABLETPC) || kind == kTablet || kind == kConvertible || kind == kDetachable;
}

C_StringList GetKeyboards()
{
    C_StringList keyboards;
    const auto found = QuerySystemClass(u"Win32_Keyboard").value_or(std::vector<SystemObjectFacts>());
    for (const SystemObjectFacts& keyboard : found) {
        C_StringU text;
        // The device ID goes to the front wherever it stands among the properties, since the test
        // for USB looks at the beginning. "Foo", the ID "USB\1" and "Bar" make "USB\1 FooBar".
        for (const auto& [name, value] : keyboard)
            text = name == u"DeviceID" ? C_StringU(std::u16string_view(value)).Concat(u" ").Concat(text)
                                       : text.ConcatView(value);
        keyboards.Add(text);
    }
    return keyboards;
}

} // namespace

bool NeedsTouchKeyboardWith(const C_StringList& keyboards, const C_StringU& setting)
{
    if (setting == u"*")
        return false;
    C_StringList real;
    real.SplitU(setting, u";");
    real.Add(u"SURFACE TYPE COVER");
    real.Add(u"AT Translated"); // a built-in keyboard, or one with a PS/2 plug
    // One recognised keyboard is enough to answer false. An empty list answers true.
    return std::ranges::none_of(keyboards, [&real](const C_StringU& keyboard) {
        return keyboard.StartsWith(u"USB\\") || std::ranges::any_of(real, [&keyboard](const C_StringU& part) {
                   return keyboard.FindNoCase(part.GetText()) >= 0;
               });
    });
}

bool NeedsTouchKeyboard()
{
    // On a machine that is no tablet, neither the keyboards nor the setting are read. A keyboard
    // attached later does not change the answer until the program restarts.
    static const bool isNeeded =
        IsTablet() &&
        NeedsTouchKeyboardWith(GetKeyboards(), RegReadStringValue(kMachineSettings, u"2\\NoTouchKeyboard"));
    return isNeeded;
}

void ShowTouchKeyboard()
{
    // The handle is kept between calls to tell whether the keyboard is still open. Once that
    // process has ended, the handle is closed and a new one may start.
    static HANDLE running = 0;
    DWORD exitCode = 0;
    if (!NeedsTouchKeyboard() || (running && GetExitCodeProcess(running, &exitCode) && exitCode == STILL_ACTIVE))
        return;
    if (running)
        CloseHandle(running);
    running = 0;
    // The first program that starts wins. If none does, the handle stays 0 and the next call tries
    // them all again.
    for (const char16_t* program : {u"onboard", u"florence", u"xvkbd"}) {
        PROCESS_INFORMATION process;
        if (CreateProcess(nullptr, program, nullptr, nullptr, FALSE, 0, nullptr, nullptr, nullptr, &process)) {
            running = process.hProcess;
            return;
        }
    }
}

} // namespace client
