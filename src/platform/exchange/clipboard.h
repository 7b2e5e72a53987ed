// The clipboard: what was copied, in one or several formats.
#pragma once

#include "platform/exchange/global_memory.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

inline constexpr UINT CF_TEXT = 1;
inline constexpr UINT CF_BITMAP = 2;
inline constexpr UINT CF_METAFILEPICT = 3;
inline constexpr UINT CF_TIFF = 6;
inline constexpr UINT CF_OEMTEXT = 7;
inline constexpr UINT CF_DIB = 8;
inline constexpr UINT CF_UNICODETEXT = 13;
inline constexpr UINT CF_ENHMETAFILE = 14;
inline constexpr UINT CF_HDROP = 15;

// The same name gives the same number, case ignored.
UINT RegisterClipboardFormat(const WCHAR* name);
std::u16string ClipboardFormatName(UINT format); // of registered ones

BOOL OpenClipboard(HWND owner); // false while another window has it open
BOOL CloseClipboard();
BOOL EmptyClipboard(); // the window that opened it owns what comes now

// The handle belongs to the clipboard once accepted: a memory block, a bitmap, a metafile. 0: the owner makes it when
// somebody asks, after WM_RENDERFORMAT.
HANDLE SetClipboardData(UINT format, HANDLE data);
// Belongs to the clipboard. 1 and 13 are made from each other.
HANDLE GetClipboardData(UINT format);
BOOL IsClipboardFormatAvailable(UINT format);
// The same as a block of bytes and back. The first leaves the data alone, the second takes the block.
HGLOBAL CopyToBlock(UINT format, HANDLE data);
HANDLE MakeFromBlock(UINT format, HGLOBAL block);
// Only what was put, in that order.
std::vector<UINT> ClipboardFormats();

// The whole content at once, for data objects. `render` makes data on request, on the thread that called SetClipboard,
// and may run a message loop.
struct ClipboardEntry
{
    UINT format = 0;
    HANDLE data = 0;
    std::function<HANDLE()> render;
};
void SetClipboard(std::vector<ClipboardEntry> entries);
DWORD GetClipboardSequenceNumber(); // changes with the content

// Plain text in one step.
bool SetClipboardText(std::u16string_view text);
bool GetClipboardText(std::u16string& text);

inline constexpr auto& RegisterClipboardFormatW = RegisterClipboardFormat;

} // namespace platform
