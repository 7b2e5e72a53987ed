/*
 * Runs the mouse handling and painting of radio buttons and check boxes, while derived classes
 * supply look, caption and reaction. A press changes mValue at once and keeps the old value in
 * mFormerValue; EndPress then either reports the change through OnValueChanged or restores the old
 * value. Losing the mouse capture restores it as well. The flags for press and hover are only set
 * by the messages and read again when Paint asks for the look. Paint fills the background, then
 * draws the caption, then a picture or a drawn indicator.
 */
#include "gui/radio_button.h"

#include "base/process/input_state.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/gdi/snapshot_flag.h"
#include "gui/thread_resources.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"

#include <algorithm>

namespace client {

namespace {

constexpr COLORREF kEngravedText = 0x808080; // drawn with a highlight, as if engraved

// Each channel is clamped on its own, since a cast to BYTE alone would wrap: 250 + 25 has to
// become 255, not 19.
COLORREF Shift(COLORREF colour, int32_t amount)
{
    const auto channel = [amount](int32_t value) { return static_cast<BYTE>(std::clamp(value + amount, 0, 255)); };
    return RGB(channel(GetRValue(colour)), channel(GetGValue(colour)), channel(GetBValue(colour)));
}

// The background while the button is held: a little darker, or a little lighter if it is dark.
COLORREF PressedBackground(COLORREF back)
{
    constexpr int32_t kStep = 25;
    // 384 is half brightness, 3 * 128. White adds up to 765 and darkens to 230 per channel; a grey
    // of 32 adds up to 96 and lightens to 57.
    return Shift(back, GetRValue(back) + GetGValue(back) + GetBValue(back) > 384 ? -kStep : kStep);
}

} // namespace

// Can be called before the window exists; the value then shows with the first painting.
// OnValueChanged is not called, as that is for changes by the user.
void C_Gui_RadioButton::SetValue(int32_t value)
{
    mValue = mFormerValue = value; // also during a press: a release outside brings back this value
    if (m_hWnd)
        Invalidate(FALSE);
}

// Goes 0, 1, 0 or, with three states, 0, 1, 2, 0. A value above the last one also returns to 0.
int32_t C_Gui_RadioButton::NextValue() const
{
    const int32_t last = mbThreeStates ? 2 : 1;
    return mValue < last ? mValue + 1 : 0;
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

void C_Gui_RadioButton::SetHot(bool hot)
{
    // Mouse moves arrive in a stream, so everything below runs only when the state really changes.
    if (std::exchange(mbHot, hot) == hot)
        return;
    // Windows sends WM_MOUSELEAVE only on request, and one request yields one message, so each
    // entry asks anew.
    if (hot)
        AwaitMouseLeave(m_hWnd);
    Invalidate(FALSE);
}

void C_Gui_RadioButton::BeginPress()
{
    // SetValue overwrites mFormerValue with the new value, so the old one is saved here and put
    // back afterwards.
    const int32_t former = mValue;
    mbCaptured = mbInside = true;
    SetValue(NextValue());
    mFormerValue = former;
    SetCapture();
}

void C_Gui_RadioButton::EndPress(POINT point)
{
    // The flag must be cleared before ReleaseCapture, which sends WM_CAPTURECHANGED at once. With
    // the flag still set, that handler would take the press for interrupted and bring back the
    // former value.
    const bool wasPressed = std::exchange(mbCaptured, false);
    ReleaseCapture();
    // The button may have been pressed elsewhere, or the press was already ended by a lost
    // capture.
    if (!wasPressed)
        return;
    const CRect client = ClientRect();
    if (PtInRect(&client, point)) {
        RememberClick(); // the event tells the server that the mouse button was down
        OnValueChanged();
        ForgetClick();
        Invalidate(FALSE);
    } else {
        // Released outside: the press is undone and nobody is notified.
        SetValue(mFormerValue);
    }
}

LRESULT C_Gui_RadioButton::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // The coordinates are signed. While the mouse is captured it can be left of or above the
    // window, where -5 arrives as 0xFFFB and has to be read as -5 again.
    const POINT point{static_cast<SHORT>(lParam & 0xFFFF), static_cast<SHORT>(lParam >> 16 & 0xFFFF)};
    switch (message) {
    case WM_PAINT: {
        CPaintDC dc(this);
        Paint(dc.m_hDC);
        return 0;
    }
    // Paint fills the whole client area itself, so erasing first would only cause flicker.
    case WM_ERASEBKGND: return 1;
    case WM_LBUTTONDOWN:
    // The second press of a quick pair can arrive as a double click and must count as a press like
    // the first.
    case WM_LBUTTONDBLCLK:
        if (IsLocked())
            return 0;
        SetFocus();
        BeginPress();
        return 0;
    case WM_MOUSELEAVE: SetHot(false); break;
    case WM_MOUSEMOVE:
        // A locked button doesn't light up under the mouse, since it can't be pressed.
        SetHot(!IsLocked());
        if (mbCaptured) {
            const CRect client = ClientRect();
            if (std::exchange(mbInside, PtInRect(&client, point) != 0) != mbInside)
                Invalidate(FALSE);
        }
        break;
    case WM_LBUTTONUP: EndPress(point); return 0;
    case WM_CAPTURECHANGED:
        if (std::exchange(mbCaptured, false)) // another window took the mouse during the press
            SetValue(mFormerValue);
        break;
    // The focus mark and the disabled look depend on these states, so the button is painted again.
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
    case WM_ENABLE: Invalidate(FALSE); break;
    default: break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

// --- Painting -------------------------------------------------------------------------------------------------------

C_GDIImage* C_Gui_RadioButton::GetThemeImage(bool normalLook) const
{
    C_Gui__ThreadIcons* thread = C_Gui__ThreadIcons::GetCurrent();
    // The first index is `normalLook`, so row 0 serves disabled and pressed buttons alike. The
    // second is the value.
    static constexpr WidgetPicture kRadio[2][2] = {{WidgetPicture::RadioDisabled, WidgetPicture::RadioChosenDisabled},
                                                   {WidgetPicture::Radio, WidgetPicture::RadioChosen}};
    static constexpr WidgetPicture kBox[2][3] = {
        {WidgetPicture::BoxDisabled, WidgetPicture::BoxCheckedDisabled, WidgetPicture::BoxNeither},
        {WidgetPicture::Box, WidgetPicture::BoxChecked, WidgetPicture::BoxNeither}};
    // The value indexes three box pictures, so others are refused here; Paint then draws the
    // indicator itself. Radio buttons need no such check, as any value but 0 means chosen.
    if (!thread || (mbCheckBox && (mValue < 0 || mValue > 2)))
        return nullptr;
    return thread->GetPicture(mbCheckBox ? kBox[normalLook][mValue] : kRadio[normalLook][mValue != 0]);
}

RECT C_Gui_RadioButton::GetInnerRect(const S_RadioButtonLook& look) const
{
    const CRect client = ClientRect();
    return {client.left + look.padding.left, client.top + look.padding.top, client.right - look.padding.right,
            client.bottom - look.padding.bottom};
}

RECT C_Gui_RadioButton::GetCaptionRect(const S_RadioButtonLook& look, const C_GDIImage* ownImage) const
{
    RECT rect = GetInnerRect(look);
    rect.left += ownImage ? ownImage->GetWidth() + kOwnImageGap : GetIndicatorIndent();
    return rect;
}

// Without "..." the answer is only worked out when a tooltip asks for it.
bool C_Gui_RadioButton::IsCaptionCut() const
{
    // mFit holds the result of the last fitting, which PaintCaption does.
    if (mbEllipsis)
        return mFit.IsCut();
    const S_RadioButtonLook look = GetLook();
    const RECT rect = GetCaptionRect(look, GetOwnImage(IsNormalLook()));
    const SIZE size = MeasureTextBlock(GetCaption(), look.font, rect.right - rect.left,
                                       mbMultiLine ? TextLines::Wrapped : TextLines::Single);
    // Wrapped text keeps to the width and can only be too high; a single line can only be too
    // wide.
    return mbMultiLine ? size.cy > rect.bottom - rect.top : size.cx > rect.right - rect.left;
}

void C_Gui_RadioButton::Paint(HDC dc)
{
    const S_RadioButtonLook look = GetLook();
    FillSolid(dc, ClientRect(), look.back);
    const RECT rect = GetInnerRect(look);
    const int32_t height = rect.bottom - rect.top;
    const int32_t lineHeight = GetFontHeight(look.font) + 1;
    // With no more room than one line needs, top or bottom alignment is given up for centring.
    const UINT alignment = lineHeight < height ? look.verticalAlignment : DT_VCENTER;

    const bool isNormal = IsNormalLook();
    C_GDIImage* image = GetOwnImage(isNormal);
    // Comes before the theme picture is chosen: only an own picture shifts the caption by its
    // width, while a theme picture uses the indent of the drawn indicator.
    PaintCaption(dc, GetCaptionRect(look, image), look, alignment);
    if (!image && look.usesThemeImages)
        image = GetThemeImage(isNormal);
    if (image) {
        image->Draw(dc, rect.left, ComputeAlignedOffset(rect.top, height, alignment, lineHeight, image->GetHeight()));
        return;
    }

    const S_Indicator indicator = GetIndicator(look);
    const int32_t whole = mbCheckBox ? indicator.size + 2 : indicator.size;
    const int32_t y = ComputeAlignedOffset(rect.top, height, alignment, lineHeight, whole);
    if (mbCheckBox)
        DrawCheckBox(dc, rect.left, y, indicator);
    else
        DrawRadioRing(dc, rect.left + 1, y, indicator);
}

S_Indicator C_Gui_RadioButton::GetIndicator(const S_RadioButtonLook& look) const
{
    S_Indicator indicator;
    indicator.size = mbCheckBox ? GetBoxSize() : GetRingSize();
    indicator.value = mValue;
    indicator.look = look.indicator;
    indicator.isEnabled = IsWindowEnabled();
    // A snapshot leaves out the hover state, and the focus mark too, as both are only momentary.
    indicator.isHot = mbHot && !t_SnapshotRendering;
    indicator.frame = look.frame;
    if (!indicator.isEnabled)
        indicator.background = look.back;
    else if (mbCaptured && mbInside)
        indicator.background = PressedBackground(look.back);
    return indicator;
}

void C_Gui_RadioButton::PaintCaption(HDC dc, const RECT& rect, const S_RadioButtonLook& look, UINT alignment)
{
    const C_StringU caption = GetCaption();
    if (caption.IsEmpty() || !look.font)
        return;
    // DT_NOPREFIX shows an "&" in the caption as it is, instead of underlining the next letter.
    const UINT format = DT_NOPREFIX | alignment | (mbMultiLine ? DT_WORDBREAK : DT_SINGLELINE);
    const C_StringU text = mbEllipsis ? mFit.Fit(dc, caption, rect, look.font, format) : caption;
    const HGDIOBJ former = SelectObject(dc, look.font);
    SetBkMode(dc, TRANSPARENT);
    const auto draw = [&](COLORREF colour, int32_t shift) {
        SetTextColor(dc, colour);
        RECT place = rect;
        OffsetRect(&place, shift, shift);
        DrawTextAligned(text, dc, place, format);
    };
    if (!IsWindowEnabled()) {
        // The grey serves as a switch: exactly this colour gets the highlight, one pixel right and
        // down. It has to be drawn first so that the grey text lies on top.
        if (look.disabledFore == kEngravedText)
            draw(GetSysColor(COLOR_BTNHIGHLIGHT), 1);
        draw(look.disabledFore, 0);
    } else {
        draw(look.fore, 0);
        if (!look.hidesFocusRect && !t_SnapshotRendering && platform::GetFocus() == m_hWnd) {
            const TextLines lines = mbMultiLine ? TextLines::Wrapped : TextLines::Single;
            PaintFocusMark(dc, rect, MeasureTextBlock(text, look.font, rect.right - rect.left, lines), alignment);
        }
    }
    // The former font goes back into the DC because a font can't be deleted properly while it is
    // selected.
    SelectObject(dc, former);
}

void C_Gui_RadioButton::PaintFocusMark(HDC dc, const RECT& rect, SIZE text, UINT alignment) const
{
    const int32_t top = ComputeAlignedOffset(rect.top, rect.bottom - rect.top, alignment, 0, text.cy);
    const CRect client = ClientRect();
    // The mark keeps 2 pixels distance from the text but is cut at the top, right and bottom of
    // the window: text starting at 1 would give -1, so the mark starts at 0.
    const RECT focus{rect.left - 2, std::max<LONG>(top - 2, 0), std::min<LONG>(rect.left + text.cx + 2, client.right),
                     std::min<LONG>(top + text.cy + 2, client.bottom)};
    SetTextColor(dc, 0);
    DrawFocusRect(dc, &focus);
}

} // namespace client
