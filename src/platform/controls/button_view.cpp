// Draws buttons.
#include "platform/controls/button_control.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/scaled.h"
#include "platform/system/system_values.h"
#include "platform/window/look.h"

#include <algorithm>

namespace platform {

namespace {

constexpr ScreenLength kBoxSize{13};
constexpr ScreenLength kBoxGap{5}; // between the box and its text

// Tells whether a button is drawn as a raised surface with text. Check boxes and radio buttons
// with BS_PUSHLIKE count too, which is why DrawPushButton looks at mCheck.
bool IsPushed(DWORD kind, DWORD style)
{
    return kind == BS_PUSHBUTTON || kind == BS_DEFPUSHBUTTON || style & BS_PUSHLIKE;
}

} // namespace

void ButtonControl::Draw(HDC dc, const RECT& client)
{
    const DWORD style = Style();
    const DWORD kind = style & BS_TYPEMASK;
    if (kind == BS_OWNERDRAW) {
        // The font is selected before the owner is asked, so that text the owner draws into this
        // DC uses it.
        const Selected font(dc, CurrentFont());
        AskOwnerToDraw(dc, client, ODT_BUTTON, (mbPressed ? ODS_SELECTED : 0) | (HasFocus() ? ODS_FOCUS : 0));
        return;
    }
    const bool push = IsPushed(kind, style);
    const HBRUSH background = AskColours(dc, push ? WM_CTLCOLORBTN : WM_CTLCOLORSTATIC);
    UseStateColour(dc);
    // Set after the question for colours, because a handler of that message may change the mode of
    // the DC; opaque text would paint a box over the surface.
    SetBkMode(dc, TRANSPARENT);
    const Selected font(dc, CurrentFont());
    if (kind == BS_GROUPBOX) {
        DrawGroup(dc, client);
    } else if (push) {
        DrawPushButton(dc, client, style);
    } else {
        FillRect(dc, &client, background);
        DrawBox(dc, client, style);
    }
}

void ButtonControl::DrawPushButton(HDC dc, RECT rect, DWORD style) const
{
    const bool disabled = style & WS_DISABLED;
    const bool down = mbPressed || mCheck == BST_CHECKED;
    // The first match wins: a disabled button shows neither press nor mouse, and a pressed one
    // does not change under the mouse. A checked push-like button stays down without being held.
    look::Surface colours = disabled ? look::kDisabledButton
                            : down   ? look::kPressedButton
                            : mbHot  ? look::kHotButton
                                     : look::kButton;
    const COLORREF ground = GetSysColor(COLOR_BTNFACE);
    // A flat button at rest blends into its ground; the mouse or a press brings its face back.
    if (style & BS_FLAT && !disabled && !down && !mbHot)
        colours.face = ground;
    const bool isDefault = (style & BS_TYPEMASK) == BS_DEFPUSHBUTTON || HasFocus();
    if (isDefault && !disabled)
        colours.line = look::kAccent;
    look::DrawButton(dc, rect, colours, ground);
    if (HasFocus())
        look::DrawFocusRing(dc, rect, colours.face);
    InflateRect(&rect, -Scaled(3), -Scaled(1));
    DrawContent(dc, rect, style, DT_CENTER);
}

void ButtonControl::DrawBox(HDC dc, RECT rect, DWORD style) const
{
    const DWORD kind = style & BS_TYPEMASK;
    const bool radio = kind == BS_RADIOBUTTON || kind == BS_AUTORADIOBUTTON;
    const int line = FontMeasure(CurrentFont()).Height();
    // BS_VCENTER is both flags together, so it serves as the mask. Without scaling, a client area
    // 40 high and a line of 16 give a box area of 0 to 16 for BS_TOP and 24 to 40 for BS_BOTTOM;
    // other values keep the full height. A line lower than the box is raised to kBoxSize.
    const DWORD vertical = style & BS_VCENTER;
    RECT box = rect;
    // The box is beside the first line of the text.
    if (vertical == BS_TOP)
        box.bottom = std::min<LONG>(rect.bottom, rect.top + std::max<int>(line, kBoxSize));
    else if (vertical == BS_BOTTOM)
        box.top = std::max<LONG>(rect.top, rect.bottom - std::max<int>(line, kBoxSize));
    if (style & BS_LEFTTEXT) {
        box.left = box.right - kBoxSize;
        rect.right -= kBoxSize + kBoxGap;
    } else {
        box.right = box.left + kBoxSize;
        rect.left += kBoxSize + kBoxGap;
    }
    const UINT checkBox = mCheck == BST_INDETERMINATE ? DFCS_BUTTON3STATE : DFCS_BUTTONCHECK;
    UINT state = radio ? DFCS_BUTTONRADIO : checkBox;
    // An indeterminate mark is not zero, so it gets DFCS_CHECKED as well as its own shape.
    state |= (mCheck ? DFCS_CHECKED : 0) | (mbPressed ? DFCS_PUSHED : 0) | (mbHot ? DFCS_HOT : 0) |
             (style & WS_DISABLED ? DFCS_INACTIVE : 0);
    DrawFrameControl(dc, &box, DFC_BUTTON, state);
    DrawContent(dc, rect, style, DT_LEFT);
}

void ButtonControl::DrawContent(HDC dc, RECT rect, DWORD style, UINT align) const
{
    const std::u16string text = StoredText();
    if (text.empty())
        return;
    // BS_CENTER is BS_LEFT and BS_RIGHT together and so masks both; with neither set, the caller's
    // alignment stays.
    switch (style & BS_CENTER) {
    case BS_LEFT: align = DT_LEFT; break;
    case BS_RIGHT: align = DT_RIGHT; break;
    case BS_CENTER: align = DT_CENTER; break;
    default: break;
    }
    const int length = static_cast<int>(text.size());
    const DWORD vertical = style & BS_VCENTER;
    UINT format = align | (style & BS_MULTILINE ? DT_WORDBREAK : DT_SINGLELINE);
    // DrawText places only single lines vertically, so wrapped text is measured first and its top
    // moved. With 60 available and 40 needed, 20 are spare: BS_BOTTOM moves the top by 20, the
    // middle by 10. Text that is too tall starts at the top.
    if (style & BS_MULTILINE) {
        RECT needed = rect;
        DrawText(dc, text.c_str(), length, &needed, format | DT_CALCRECT);
        const int spare = std::max<int>(0, rect.bottom - rect.top - (needed.bottom - needed.top));
        if (vertical != BS_TOP)
            rect.top += vertical == BS_BOTTOM ? spare : spare / 2;
    } else if (vertical != BS_TOP) {
        format |= vertical == BS_BOTTOM ? DT_BOTTOM : DT_VCENTER;
    }
    DrawText(dc, text.c_str(), length, &rect, format);
    const bool push = IsPushed(style & BS_TYPEMASK, style);
    // Push buttons have their focus ring from DrawPushButton; here the frame goes around the text
    // alone.
    if (!push && HasFocus()) {
        RECT around = rect;
        DrawText(dc, text.c_str(), length, &around, format | DT_CALCRECT);
        const int height = around.bottom - around.top;
        around.top = style & BS_MULTILINE || vertical == BS_TOP ? rect.top
                     : vertical == BS_BOTTOM                    ? rect.bottom - height
                                                                : (rect.top + rect.bottom - height) / 2;
        around.bottom = around.top + height;
        InflateRect(&around, 1, 0);
        DrawFocusRect(dc, &around);
    }
}

// Draws only the frame and the title, because other controls are inside.
void ButtonControl::DrawGroup(HDC dc, RECT rect) const
{
    const std::u16string text = StoredText();
    const int height = FontMeasure(CurrentFont()).Height();
    constexpr ScreenLength kBesideTitle{8}, kAroundText{2};
    RECT title = {rect.left + kBesideTitle, rect.top, rect.right - kBesideTitle, rect.top + height};
    int textWidth = 0;
    if (!text.empty()) {
        RECT needed = title;
        DrawText(dc, text.c_str(), static_cast<int>(text.size()), &needed, DT_SINGLELINE | DT_CALCRECT);
        // The gap has room on both sides of the text but never exceeds the title strip. An empty
        // title leaves it at 0, and the frame stays closed.
        textWidth =
            std::min<int>(needed.right - needed.left + 2 * kAroundText, std::max<int>(0, title.right - title.left));
    }
    // The upper edge runs through the middle of the title, 8 down for a height of 16.
    rect.top += height / 2;
    const int saved = SaveDC(dc);
    // Cuts the title's part out of the upper edge, one pixel high, so no line crosses the text.
    // RestoreDC must lift this clipping before the title is drawn, or the text would lose that
    // row.
    if (textWidth)
        ExcludeClipRect(dc, title.left, rect.top, title.left + textWidth, rect.top + 1);
    SetDCBrushColor(dc, look::kGroup);
    FrameRect(dc, &rect, GetStockObject(DC_BRUSH));
    RestoreDC(dc, saved);
    title.left += kAroundText;
    DrawText(dc, text.c_str(), static_cast<int>(text.size()), &title, DT_SINGLELINE);
}

} // namespace platform
