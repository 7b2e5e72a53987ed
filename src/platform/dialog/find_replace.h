// The dialog that asks what to search for. It stays open beside its owner's window and sends each wish there.
#pragma once

#include "platform/system/types.h"

#include <string>

namespace platform {

inline constexpr DWORD FR_DOWN = 0x1;
inline constexpr DWORD FR_WHOLEWORD = 0x2;
inline constexpr DWORD FR_MATCHCASE = 0x4;
inline constexpr DWORD FR_FINDNEXT = 0x8; // one of the next four says what is wanted now
inline constexpr DWORD FR_REPLACE = 0x10;
inline constexpr DWORD FR_REPLACEALL = 0x20;
inline constexpr DWORD FR_DIALOGTERM = 0x40; // the dialog ends; its last message

// RegisterWindowMessage with this name gives the message. Its lParam is the FINDREPLACE.
inline constexpr const WCHAR* FINDMSGSTRING = u"commdlg_FindReplace";

struct FINDREPLACE
{
    HWND owner = 0;
    DWORD flags = FR_DOWN;
    std::u16string find;
    std::u16string replace;
    void* data = nullptr; // of the program
};

// Modeless. The record must live until FR_DIALOGTERM. 0 when there is no owner.
HWND FindText(FINDREPLACE* question);
HWND ReplaceText(FINDREPLACE* question);

} // namespace platform
