// The clipboard: copied data in one or several formats.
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

// Returns the same number for the same name; case is ignored.
UINT RegisterClipboardFormat(const WCHAR* name);
std::u16string ClipboardFormatName(UINT format); // only for registered formats

BOOL OpenClipboard(HWND owner); // returns false while another window has the clipboard open
BOOL CloseClipboard();

// The clipboard keeps the ownership of the result. CF_TEXT and CF_UNICODETEXT are converted into each other.
HANDLE GetClipboardData(UINT format);
BOOL IsClipboardFormatAvailable(UINT format);
// These convert data to a block of bytes and back. CopyToBlock does not change the data; MakeFromBlock takes over the
// block.
HGLOBAL CopyToBlock(UINT format, HANDLE data);
HANDLE MakeFromBlock(UINT format, HGLOBAL block);
// Returns the formats that were put into the clipboard, in that order, without those that can be converted.
std::vector<UINT> ClipboardFormats();

// Replaces the whole content. The clipboard then owns the data: memory blocks, bitmaps and metafiles. `render` makes
// data on request. It is called on the thread that called SetClipboard, and may run a message loop.
struct ClipboardEntry
{
    UINT format = 0;
    HANDLE data = 0;
    std::function<HANDLE()> render;
};
void SetClipboard(std::vector<ClipboardEntry> entries);
DWORD GetClipboardSequenceNumber(); // changes with every change of the content

// These write and read plain text in one step.
void SetClipboardText(std::u16string_view text);
bool GetClipboardText(std::u16string& text);

} // namespace platform
