// Shows the user a text and asks for an answer. It also works on threads without windows.
#pragma once

#include "platform/system/types.h"

#include <functional>
#include <string>

namespace platform {

inline constexpr UINT MB_OK = 0x0;
inline constexpr UINT MB_OKCANCEL = 0x1;
inline constexpr UINT MB_ABORTRETRYIGNORE = 0x2;
inline constexpr UINT MB_YESNOCANCEL = 0x3;
inline constexpr UINT MB_YESNO = 0x4;
inline constexpr UINT MB_RETRYCANCEL = 0x5;
inline constexpr UINT MB_TYPEMASK = 0xF;
inline constexpr UINT MB_ICONSTOP = 0x10;
inline constexpr UINT MB_ICONERROR = MB_ICONSTOP;
inline constexpr UINT MB_ICONQUESTION = 0x20;
inline constexpr UINT MB_ICONEXCLAMATION = 0x30;
inline constexpr UINT MB_ICONWARNING = MB_ICONEXCLAMATION;
inline constexpr UINT MB_ICONINFORMATION = 0x40;
inline constexpr UINT MB_ICONMASK = 0xF0;
inline constexpr UINT MB_DEFBUTTON2 = 0x100;
inline constexpr UINT MB_DEFMASK = 0xF00;
inline constexpr UINT MB_SYSTEMMODAL = 0x1000;
inline constexpr UINT MB_TASKMODAL = 0x2000; // disables all windows of the thread
inline constexpr UINT MB_TOPMOST = 0x40000;
// A box with Yes and No cannot be closed, because "No" may lose data. With this flag, closing it means No.
inline constexpr UINT MB_CLOSEMEANSNO = 0x1000000;
inline constexpr UINT MB_UNASKED = 0x2000000; // see DS_UNASKED

inline constexpr int IDOK = 1;
inline constexpr int IDCANCEL = 2;
inline constexpr int IDABORT = 3;
inline constexpr int IDRETRY = 4;
inline constexpr int IDIGNORE = 5;
inline constexpr int IDYES = 6;
inline constexpr int IDNO = 7;

// Returns the id of the chosen button. Without a caption, the title is "Error".
int MessageBox(HWND owner, const WCHAR* text, const WCHAR* caption, UINT style);

struct MessageBoxQuestion
{
    HWND owner = 0;
    std::u16string text;
    std::u16string caption;
    UINT style = 0;
};
// Called before every message box. When it returns 0, the box is shown. SetMessageBoxHook returns the previous hook.
using MessageBoxHook = std::function<int(const MessageBoxQuestion&)>;
MessageBoxHook SetMessageBoxHook(MessageBoxHook hook);

void MessageBeep(UINT kind);
void Beep(DWORD pitch, DWORD milliseconds); // pitch in hertz

} // namespace platform
