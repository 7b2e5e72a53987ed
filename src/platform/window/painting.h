// Marking what must be painted, and the contexts for painting.
#pragma once

#include "platform/draw/bitmap.h"
#include "platform/window/messages.h"

namespace platform {

struct PAINTSTRUCT
{
    HDC hdc = 0;
    BOOL fErase = FALSE; // the program must still paint the background
    RECT rcPaint;
};

// Takes the update region as the clip region and validates it. This includes areas that were invalidated after WM_PAINT
// was sent. Sends WM_NCPAINT and WM_ERASEBKGND.
HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
BOOL EndPaint(HWND window, const PAINTSTRUCT* paint);

HDC GetDC(HWND window);       // for the client area; window 0: the screen
HDC GetWindowDC(HWND window); // includes the frame; the origin is the window's corner
int ReleaseDC(HWND window, HDC dc);

// These only mark an area; null is the whole client area. The children in the area are marked, too, except below
// windows with WS_CLIPCHILDREN.
BOOL InvalidateRect(HWND window, const RECT* rect, BOOL erase);
BOOL ValidateRect(HWND window, const RECT* rect);
BOOL GetUpdateRect(HWND window, RECT* rect, BOOL erase);
BOOL UpdateWindow(HWND window);

inline constexpr UINT RDW_INVALIDATE = 0x1;
inline constexpr UINT RDW_INTERNALPAINT = 0x2;
inline constexpr UINT RDW_ERASE = 0x4;
inline constexpr UINT RDW_VALIDATE = 0x8;
inline constexpr UINT RDW_NOINTERNALPAINT = 0x10;
inline constexpr UINT RDW_NOERASE = 0x20;
inline constexpr UINT RDW_NOCHILDREN = 0x40;
inline constexpr UINT RDW_ALLCHILDREN = 0x80;
inline constexpr UINT RDW_UPDATENOW = 0x100;
inline constexpr UINT RDW_ERASENOW = 0x200;
inline constexpr UINT RDW_FRAME = 0x400;
inline constexpr UINT RDW_NOFRAME = 0x800;
BOOL RedrawWindow(HWND window, const RECT* rect, HRGN region, UINT flags);

// Sets the pixels of a layered window, which are premultiplied with alpha, and its position. The screen below shines
// through, and with WS_EX_TRANSPARENT the mouse reaches the windows below. A layered window does not paint itself.
inline constexpr DWORD ULW_ALPHA = 2;
BOOL UpdateLayeredWindow(HWND window, HDC screen, const POINT* place, const SIZE* size, HDC source,
                         const POINT* sourcePoint, COLORREF key, const BLENDFUNCTION* blend, DWORD flags);

// Edges and frames in the look of the platform's controls.
inline constexpr UINT DFC_SCROLL = 3;
inline constexpr UINT DFC_BUTTON = 4;
inline constexpr UINT DFCS_BUTTONCHECK = 0;
inline constexpr UINT DFCS_BUTTONRADIO = 4;
inline constexpr UINT DFCS_BUTTON3STATE = 8;
inline constexpr UINT DFCS_BUTTONPUSH = 0x10;
inline constexpr UINT DFCS_SCROLLUP = 0;
inline constexpr UINT DFCS_SCROLLDOWN = 1;
inline constexpr UINT DFCS_SCROLLLEFT = 2;
inline constexpr UINT DFCS_SCROLLRIGHT = 3;
inline constexpr UINT DFCS_INACTIVE = 0x100;
inline constexpr UINT DFCS_PUSHED = 0x200;
inline constexpr UINT DFCS_CHECKED = 0x400;
inline constexpr UINT DFCS_HOT = 0x1000;
inline constexpr UINT DFCS_FLAT = 0x4000;
BOOL DrawFrameControl(HDC dc, RECT* rect, UINT kind, UINT state);

} // namespace platform
