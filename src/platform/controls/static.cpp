/*
 * Paints labels, frames, filled rectangles, lines and pictures; the low five bits of the style
 * choose which. Draw goes through the kinds twice: those that need no background return from the
 * first switch, the others are painted on the filled background by the second. Kinds without a
 * case of their own end in DrawLabel, which turns the style into flags for DrawText.
 */
#include "platform/controls/static.h"

#include "platform/controls/static_control.h"
#include "platform/draw/bitmap.h"
#include "platform/system/system_values.h"
#include "platform/window/look.h"

namespace platform {

LRESULT StaticControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    // Without SS_NOTIFY, the mouse goes to the window below.
    case WM_NCHITTEST:
        if (!(Style() & SS_NOTIFY))
            return HTTRANSPARENT;
        break;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (Style() & SS_NOTIFY)
            Notify(message == WM_LBUTTONDOWN ? STN_CLICKED : STN_DBLCLK);
        return 0;
    case WM_GETDLGCODE: return DLGC_STATIC;
    case STM_SETICON: {
        // The previous handle goes back to the sender and is not destroyed here, so freeing it is
        // up to the program.
        const HANDLE former = std::exchange(mPicture, static_cast<HANDLE>(wParam));
        Invalidate();
        return former;
    }
    default: break;
    }
    return Control::OnMessage(message, wParam, lParam);
}

void StaticControl::Draw(HDC dc, const RECT& client)
{
    const DWORD style = Style();
    const DWORD kind = style & SS_TYPEMASK;
    if (kind == SS_OWNERDRAW) {
        AskOwnerToDraw(dc, client, ODT_STATIC, 0);
        return;
    }
    const HBRUSH background = AskColours(dc, WM_CTLCOLORSTATIC);
    const int middle = client.bottom / 2;
    switch (kind) {
    case SS_BLACKRECT: FillRect(dc, &client, GetSysColorBrush(COLOR_WINDOWFRAME)); return;
    case SS_GRAYRECT: FillRect(dc, &client, GetSysColorBrush(COLOR_BTNSHADOW)); return;
    case SS_WHITERECT: FillRect(dc, &client, GetSysColorBrush(COLOR_WINDOW)); return;
    // The etched lines paint one row or column of pixels and leave the rest of the client area
    // untouched, because the background is filled only after this switch.
    case SS_ETCHEDHORZ: look::FillColour(dc, {0, 0, client.right, 1}, look::kGroup); return;
    case SS_ETCHEDVERT: look::FillColour(dc, {0, 0, 1, client.bottom}, look::kGroup); return;
    default: break;
    }
    FillRect(dc, &client, background);
    switch (kind) {
    case SS_BLACKFRAME: FrameRect(dc, &client, GetSysColorBrush(COLOR_WINDOWFRAME)); return;
    case SS_GRAYFRAME: FrameRect(dc, &client, GetSysColorBrush(COLOR_BTNSHADOW)); return;
    case SS_WHITEFRAME: FrameRect(dc, &client, GetSysColorBrush(COLOR_WINDOW)); return;
    case SS_ETCHEDFRAME:
        // DC_BRUSH takes its colour from the device context, so the colour has to be set before
        // FrameRect uses the brush.
        SetDCBrushColor(dc, look::kGroup);
        FrameRect(dc, &client, GetStockObject(DC_BRUSH));
        return;
    case SS_ICON:
    case SS_BITMAP: {
        BITMAP size;
        size.bmWidth = GetSystemMetrics(SM_CXICON);
        size.bmHeight = GetSystemMetrics(SM_CYICON);
        // For a bitmap, GetObject replaces the icon size set above. If it fails, as it does
        // without a picture, only the background is seen.
        if (kind == SS_BITMAP && !GetObject(mPicture, sizeof size, &size))
            return;
        const bool centre = style & SS_CENTERIMAGE;
        // A 32 pixel icon in a client area of 100 by 40 is put at x = (100 - 32) / 2 = 34 and y =
        // 20 - 16 = 4. A picture larger than the area gets negative offsets and so loses a part on
        // both sides.
        const int x = centre ? (client.right - size.bmWidth) / 2 : 0;
        const int y = centre ? middle - size.bmHeight / 2 : 0;
        if (kind == SS_ICON)
            DrawIconEx(dc, x, y, mPicture, size.bmWidth, size.bmHeight, 0, 0, DI_NORMAL);
        else
            DrawState(dc, 0, nullptr, mPicture, 0, x, y, 0, 0, DST_BITMAP);
        return;
    }
    default: DrawLabel(dc, client, style);
    }
}

void StaticControl::DrawLabel(HDC dc, RECT rect, DWORD style) const
{
    const std::u16string text = StoredText();
    if (text.empty())
        return;
    const DWORD kind = style & SS_TYPEMASK;
    UINT format = DT_LEFT;
    if (kind == SS_CENTER)
        format = DT_CENTER;
    else if (kind == SS_RIGHT)
        format = DT_RIGHT;
    if (kind == SS_SIMPLE)
        format |= DT_SINGLELINE | DT_NOPREFIX;
    else if (kind == SS_LEFTNOWORDWRAP)
        format |= DT_EXPANDTABS;
    else if (!(style & (SS_CENTERIMAGE | SS_ENDELLIPSIS)))
        format |= DT_WORDBREAK | DT_EXPANDTABS;
    // DT_VCENTER works only with a single line, which is why word breaks were left out above for
    // this style. SS_CENTER with SS_CENTERIMAGE thus gives DT_CENTER, DT_SINGLELINE and
    // DT_VCENTER.
    if (style & SS_CENTERIMAGE)
        format |= DT_SINGLELINE | DT_VCENTER;
    if (style & SS_ENDELLIPSIS)
        format |= DT_SINGLELINE | DT_END_ELLIPSIS;
    if (style & SS_NOPREFIX)
        format |= DT_NOPREFIX;
    UseStateColour(dc);
    const Selected font(dc, CurrentFont());
    DrawText(dc, text.c_str(), static_cast<int>(text.size()), &rect, format);
}

} // namespace platform
