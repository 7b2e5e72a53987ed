/*
 * Places and paints the button at the right end of a field and gives the keyboard focus back to
 * the field after use. Colours and frame bits come from the owning element each time they are
 * needed, so the button stores only its picture's id and whether it keeps the arrow. The focus
 * returns by three ways, depending on whether the press ends normally, loses the capture, or never
 * happened.
 */
#include "inputs/combo_button.h"

#include "forms/window_element.h"

#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/frames.h"
#include "graphics/values/colours.h"

#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

bool C_Fe__ComboboxButton::CreateFor(CWnd& parent)
{
    return Create(nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, {}, &parent, kId);
}

void C_Fe__ComboboxButton::UpdateButtonImage(int32_t graphicId)
{
    // GetButtonImage looks the picture up by this id, so storing it and asking for a repaint is
    // enough.
    mImageId = graphicId;
    Invalidate(FALSE);
}

int32_t C_Fe__ComboboxButton::LayOut(const CRect& client)
{
    // The button is never wider than it is high. With a scroll bar width of 17 and a field 12 high
    // and 100 wide, it is 12 wide and the result is 88.
    const int32_t width = std::min<int32_t>(GetSystemMetrics(SM_CXVSCROLL), client.Height());
    MoveWindow(client.right - width, client.top, width, client.Height());
    return client.right - width;
}

void C_Fe__ComboboxButton::PaintSurround(HDC dc) const
{
    constexpr int32_t kLighter = 100;
    const COLORREF frame = mOwner.GetStateFrameColor(kEditorColours);
    if (!IsWindowVisible() || !IsWindowEnabled() || !(mOwner.GetStyle(false) & kColouredFrame) ||
        frame >= kColourNotSet)
        return;
    // In coordinates of the field's window: a field of 100 by 20 with a button 17 wide gives right
    // 98, bottom 18 and left 81. The lines thus run one pixel inside the field's edge.
    const CRect field = GetParent()->WindowRect();
    const int32_t right = field.Width() - 2, bottom = field.Height() - 2;
    const int32_t left = right - WindowRect().Width();
    const COLORREF colour = BrightenColor(frame, kLighter);
    FillSolid(dc, {left, 1, right, 2}, colour);
    FillSolid(dc, {right, 1, right + 1, bottom + 1}, colour);
    FillSolid(dc, {left, bottom, right, bottom + 1}, colour);
}

S_ButtonLook C_Fe__ComboboxButton::GetLook() const
{
    S_ButtonLook look;
    look.fore = mOwner.GetForeColor();
    look.back = GetSysColor(COLOR_BTNFACE);
    look.frame = mOwner.GetStateFrameColor(kEditorColours);
    // The button's look has its own value for a missing colour, so the field's value is
    // translated.
    if (look.frame == kColourNotSet)
        look.frame = kNoColourWord;
    look.hasFrame = mOwner.GetStyle(false) & kColouredFrame;
    look.hasEdgeFrame = mOwner.GetStyle(false) & kPlainFrame;
    look.isDropDown = true;
    look.hidesFocusRect = true;
    look.frameSides = mOwner.GetExStyleWord();
    return look;
}

C_GDIImage* C_Fe__ComboboxButton::GetButtonImage(bool, bool greyed) const
{
    C_Client__Controller& controller = *mOwner.GetController();
    const int32_t id = mImageId < 1 ? controller.GetDefaultComboboxIcon() : mImageId;
    if (mbKeepsArrow || id < 1)
        return controller.GetPicture(greyed ? WidgetPicture::DropDownArrowDisabled : WidgetPicture::DropDownArrow);
    C_Fe__GrafikCache& graphics = controller.GetGraphicTable();
    C_ImageValue* image = greyed ? graphics.GetDisabledImageValue(id) : graphics.GetImageValue(id);
    // An id without an image in the cache gives null, not the arrow.
    return image ? &image->GetRepresentation() : nullptr;
}

void C_Fe__ComboboxButton::OnSetFocus(CWnd* former)
{
    C_Gui_Button::OnSetFocus(former);
    UpdateFocusMarks(mOwner);
    // A window that drops down may give the focus back to the button when it closes, but the field handles the keys.
    constexpr int kDown = 0x8000;
    // While the left mouse button is down, the focus stays here until the press is over. Focus
    // that comes straight from the field is not sent back either.
    if (former != GetParent() && !(GetKeyState(VK_LBUTTON) & kDown))
        GetParent()->SetFocus();
}

void C_Fe__ComboboxButton::OnKillFocus(CWnd* next)
{
    C_Gui_Button::OnKillFocus(next);
    UpdateFocusMarks(mOwner);
}

// The press gave the focus to the button. The field gets it back even if the user releases the mouse elsewhere.
void C_Fe__ComboboxButton::OnLButtonUp(UINT flags, CPoint point)
{
    // Kept in a local variable because this object may be gone after the click; from then on only
    // the handle is used.
    const HWND button = m_hWnd;
    C_Gui_Button::OnLButtonUp(flags, point); // the click may close the form
    if (platform::GetFocus() == button)
        platform::SetFocus(platform::GetParent(button));
}

// If a menu takes the capture before the mouse button is released, OnLButtonUp never comes.
void C_Fe__ComboboxButton::OnCaptureChanged(CWnd* next)
{
    C_Gui_Button::OnCaptureChanged(next);
    // When the capture is merely released, next is null and OnLButtonUp takes care of the focus.
    if (next && platform::GetFocus() == m_hWnd)
        platform::SetFocus(platform::GetParent(m_hWnd));
}

} // namespace client
