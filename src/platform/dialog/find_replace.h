// The dialog that asks for a text to search. It stays open beside its owner's window and sends the user's requests to
// it.
#pragma once

#include "platform/system/types.h"

#include <string>

namespace platform {

inline constexpr DWORD FR_DOWN = 0x1;
inline constexpr DWORD FR_WHOLEWORD = 0x2;
inline constexpr DWORD FR_MATCHCASE = 0x4;
inline constexpr DWORD FR_FINDNEXT = 0x8; // one of this flag and the next three says what the user wants
inline constexpr DWORD FR_REPLACE = 0x10;
inline constexpr DWORD FR_REPLACEALL = 0x20;
inline constexpr DWORD FR_DIALOGTERM = 0x40; // the dialog ends; this is its last message

// RegisterWindowMessage returns the number of the message for this name. The lParam of the message is the FINDREPLACE.
inline constexpr const WCHAR* FINDMSGSTRING = u"commdlg_FindReplace";

struct FINDREPLACE
{
    HWND owner = 0;
    DWORD flags = FR_DOWN;
    std::u16string find;
    std::u16string replace;
    void* data = nullptr; // for the program's own use
};

// Both dialogs are modeless. The record must exist until FR_DIALOGTERM is sent. Both return 0 when there is no owner.
HWND FindText(FINDREPLACE* question);
HWND ReplaceText(FINDREPLACE* question);

} // namespace platform
