/*
 * Turns the server's list of numbers into toolbar buttons that mirror items of the form's menu.
 * ArrangeToolbar makes the buttons, and Build completes them from the menu items, creates the
 * window once and draws one image list for each look. Afterwards the states, the drop-down menus
 * and the tips look the item up again by its number, so the menu has to be in place before Build,
 * and menu changes reach pictures and texts only through another Build.
 */
#include "forms/windows/form_toolbar.h"

#include "forms/windows/form_base.h"

#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "gui/thread_resources.h"
#include "gui/tip_reader.h"

#include "platform/controls/image_list.h"
#include "platform/controls/toolbar.h"
#include "platform/draw/bitmap.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

CSize GetButtonImageSize(bool large) // large: with the text under the picture
{
    return large ? CSize(ScaleWidgetSize(60), ScaleWidgetSize(32)) : CSize(ScaleWidgetSize(16), ScaleWidgetSize(16));
}

// Large images are 60 by 32 and small ones 16 by 16 before scaling, so the shape alone tells them
// apart. A square large size would break this.
bool IsLarge(const CSize& image)
{
    return image.cx != image.cy;
}

// The inverse is the subtraction of kFirstMenuCommand in OnReflectedNotify; both have to change
// together.
UINT CommandOf(int32_t item)
{
    return item == S_ToolbarButton::kSeparator ? ID_SEPARATOR : static_cast<UINT>(item + kFirstMenuCommand);
}

// The caption without "&" and without the name of the shortcut, which belong to the menu.
C_StringU GetButtonText(const C_Client__MenuItemV700& item)
{
    const std::u16string_view caption = item.caption.GetView();
    // "&Open^Ctrl+O" is cut to "&Open" and then becomes "Open". Without a "^", find gives npos and
    // the whole caption is kept.
    return GetPlainCaption(C_StringU(caption.substr(0, caption.find(u'^'))));
}

} // namespace

// The list 5, separator, 0x80000009 becomes the single button 5 with the menu of item 9: the
// marker finds 5 behind the separator, and the separator is erased.
std::vector<S_ToolbarButton> ArrangeToolbar(const std::vector<int32_t>& description)
{
    std::vector<S_ToolbarButton> buttons;
    // A separator leaves this as it is, so markers with only separators between them still count
    // as being in a row. A real button clears it.
    bool isMarkerLast = false; // two markers in a row: only the first one counts
    for (const int32_t value : description) {
        // These two are negative as well and have to go first, or the mask below would turn them
        // into the items 0x7FFFFFFF and 0.
        if (value == -1 || value == S_ToolbarButton::kNoMenu)
            continue;
        if (value >= 0) {
            buttons.push_back({value});
            isMarkerLast &= value == S_ToolbarButton::kSeparator;
            continue;
        }
        const auto owner = std::ranges::find_if(buttons.rbegin(), buttons.rend(), [](const S_ToolbarButton& button) {
            return button.item != S_ToolbarButton::kSeparator;
        });
        if (owner != buttons.rend() && !isMarkerLast) {
            owner->dropDownItem = value & 0x7FFFFFFF;
            // The base of a reverse iterator is the element behind it, so this erases the
            // separators after the owner and keeps the owner.
            buttons.erase(owner.base(), buttons.end());
        }
        isMarkerLast = true;
    }
    return buttons;
}

C_FormToolbar::~C_FormToolbar()
{
    for (const HIMAGELIST images : mImages) {
        if (images)
            ImageList_Destroy(images);
    }
}

const C_Client__MenuItemV700* C_FormToolbar::FindItem(int32_t item) const
{
    return item == S_ToolbarButton::kSeparator ? nullptr : mForm.FindItem(item + kFirstMenuCommand);
}

// --- Buttons --------------------------------------------------------------------------------------------------------

void C_FormToolbar::Build(CWnd& frame, std::vector<S_ToolbarButton> buttons, bool largeButtons)
{
    // Pictures and texts are filled in before the comparison below, so that a changed caption or
    // graphic also leads to new images.
    for (S_ToolbarButton& button : buttons) {
        if (const C_Client__MenuItemV700* item = FindItem(button.item)) {
            button.graphics = {item->graphicId, item->disabledGraphicId};
            button.text = GetButtonText(*item);
        }
    }
    const CSize imageSize = GetButtonImageSize(largeButtons);
    if (m_hWnd && buttons == mButtons && imageSize == mImageSize) { // the user may be pressing one of them
        OnUpdateCmdUI(nullptr, TRUE);
        return;
    }
    mButtons = std::move(buttons);
    mImageSize = imageSize;
    if (!m_hWnd) {
        CreateBar(frame, u"Toolbar"); // the same name in every language
        SendMessage(TB_SETEXTENDEDSTYLE, 0, TBSTYLE_EX_DRAWDDARROWS);
        mForm.GetToolTip()->GetWindow().AddTool(m_hWnd, kTipRestarts);
    }
    std::vector<UINT> commands;
    for (const S_ToolbarButton& button : mButtons)
        commands.push_back(CommandOf(button.item));
    SetButtons(commands);
    // The margins make a 16 by 16 image a button of 23 by 22 before scaling.
    SetSizes({mImageSize.cx + ScaleWidgetSize(7), mImageSize.cy + ScaleWidgetSize(6)}, mImageSize);
    // Both lists are drawn from mButtons and mImageSize, which therefore have to be set by now.
    BuildImageList(kUsual);
    BuildImageList(kDisabled);
    // Styles go by position in the bar, separators included, and need the buttons that SetButtons
    // has made.
    for (size_t i = 0; i < mButtons.size(); ++i) {
        if (mButtons[i].dropDownItem != -1)
            SetButtonStyle(static_cast<int>(i), TBSTYLE_DROPDOWN);
    }
    OnUpdateCmdUI(nullptr, TRUE);
    FitMiniFrame();
}

int32_t C_FormToolbar::GetRoom()
{
    return m_hWnd && IsVisible() && !IsFloating() ? CalcFixedLayout(TRUE, TRUE).cy : 0;
}

// Separators get no image: button, separator, button gives the images 0 and 1. An item that is not
// found still gets a blank picture, so that the later ones keep their numbers.
void C_FormToolbar::BuildImageList(Look look)
{
    const HIMAGELIST images =
        ImageList_Create(mImageSize.cx, mImageSize.cy, ILC_COLOR32, static_cast<int>(mButtons.size()), 1);
    for (const S_ToolbarButton& button : mButtons) {
        if (button.item == S_ToolbarButton::kSeparator)
            continue;
        const HBITMAP picture = DrawButtonImage(FindItem(button.item), look);
        // The button face colour is also the background that DrawButtonImage paints, so the mask
        // makes it transparent. The list copies the picture, which can then be deleted.
        ImageList_AddMasked(images, picture, GetSysColor(COLOR_BTNFACE)); // texts have no alpha
        DeleteObject(picture);
    }
    SendMessage(look == kUsual ? TB_SETIMAGELIST : TB_SETDISABLEDIMAGELIST, 0, static_cast<LPARAM>(images));
    // The former list is destroyed only after the control has got the new one. The control does
    // not own its lists, so this class frees them.
    if (const HIMAGELIST former = std::exchange(mImages[look], images))
        ImageList_Destroy(former);
}

C_GDIImage* C_FormToolbar::FindImage(const C_Client__MenuItemV700& item, Look look) const
{
    const int size = ScaleWidgetSize(IsLarge(mImageSize) ? 21 : 16);
    C_Fe__GrafikCache& graphics = mForm.GetOwnerController().GetGraphicTable();
    if (look == kUsual)
        return graphics.GetGDIImage(item.graphicId, size, size);
    C_GDIImage* own = graphics.GetGDIImage(item.disabledGraphicId, size, size);
    // Without a picture of its own for the disabled look, an item gets one derived from its usual
    // graphic.
    return own ? own : graphics.GetDisabledGDIImage(item.graphicId, size, size);
}

// The caller owns the returned bitmap and has to delete it.
HBITMAP C_FormToolbar::DrawButtonImage(const C_Client__MenuItemV700* item, Look look)
{
    CClientDC window(this);
    const HDC dc = CreateCompatibleDC(window.m_hDC);
    // Made for the window's context, because a new memory context holds a monochrome bitmap and
    // would give one without colours.
    const HBITMAP bitmap = CreateCompatibleBitmap(window.m_hDC, mImageSize.cx, mImageSize.cy);
    const HGDIOBJ former = SelectObject(dc, bitmap);
    FillSolid(dc, 0, 0, mImageSize.cx, mImageSize.cy, GetSysColor(COLOR_BTNFACE));
    if (C_GDIImage* image = item ? FindImage(*item, look) : nullptr)
        image->Draw(dc, (mImageSize.cx - image->GetWidth()) / 2, 0);
    if (item && IsLarge(mImageSize)) {
        // The text takes the lowest 11 of 32 units, which leaves 21 for the picture, the size that
        // FindImage asks for.
        RECT line{0, mImageSize.cy - ScaleWidgetSize(11), mImageSize.cx, mImageSize.cy};
        static C_Font font = C_Font::FromText("MS Sans Serif 9");
        const HGDIOBJ formerFont = SelectObject(dc, font.GetFont());
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, GetSysColor(look == kUsual ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
        DrawText(dc, GetButtonText(*item).GetText(), -1, &line,
                 DT_CENTER | DT_SINGLELINE | DT_BOTTOM | DT_NOPREFIX | DT_END_ELLIPSIS | DT_NOCLIP);
        SelectObject(dc, formerFont);
    }
    // A bitmap can't be put into an image list while it is selected into a context, so it is
    // released before it is returned.
    SelectObject(dc, former);
    DeleteDC(dc);
    return bitmap;
}

void C_FormToolbar::OnUpdateCmdUI(CCmdTarget*, BOOL)
{
    for (const S_ToolbarButton& button : mButtons) {
        if (button.item == S_ToolbarButton::kSeparator)
            continue;
        // A button with a menu is enabled and checked like the item that has that menu.
        const C_Client__MenuItemV700* item = FindItem(button.dropDownItem == -1 ? button.item : button.dropDownItem);
        const UINT command = CommandOf(button.item);
        const LRESULT former = SendMessage(TB_GETSTATE, command);
        // Other state bits, such as that of a pressed button, are kept. A button whose item is
        // missing ends up disabled and unchecked.
        LRESULT state = former & ~LRESULT{TBSTATE_ENABLED | TBSTATE_CHECKED};
        if (item && !item->Has(C_Client__MenuItemV700::kDisabled))
            state |= TBSTATE_ENABLED;
        if (item && item->Has(C_Client__MenuItemV700::kChecked))
            state |= TBSTATE_CHECKED;
        if (state != former)
            SendMessage(TB_SETSTATE, command, state);
    }
}

// --- The user -------------------------------------------------------------------------------------------------------

BOOL C_FormToolbar::OnReflectedNotify(NMHDR* header, LRESULT* result)
{
    if (header->code != TBN_DROPDOWN)
        return FALSE;
    const auto* notice = reinterpret_cast<const NMTOOLBAR*>(header);
    const auto button = std::ranges::find(mButtons, notice->iItem - kFirstMenuCommand, &S_ToolbarButton::item);
    if (button != mButtons.end() && button->dropDownItem != -1) {
        RECT rect;
        SendMessage(TB_GETRECT, static_cast<WPARAM>(notice->iItem), reinterpret_cast<LPARAM>(&rect));
        // The control gives the rectangle in its own coordinates; the menu gets it in those of the
        // screen.
        MapWindowPoints(m_hWnd, 0, &rect);
        mForm.ShowToolbarMenu(button->dropDownItem, rect);
    }
    *result = 0;
    return TRUE;
}

C_StringU C_FormToolbar::GetTipAt(POINT point) const
{
    constexpr const char16_t* kGrey = u"<ct=0x808080>";
    ScreenToClient(&point);
    const auto index = SendMessage(TB_HITTEST, 0, reinterpret_cast<LPARAM>(&point));
    // The hit test gives a negative number for separators and for places outside the buttons,
    // hence the check of the range.
    const C_Client__MenuItemV700* item =
        index >= 0 && index < std::ssize(mButtons) ? FindItem(mButtons[static_cast<size_t>(index)].item) : nullptr;
    if (!item)
        return {};
    const C_StringU text = item->tooltip.IsEmpty() ? MakeTipText(GetButtonText(*item)) : item->tooltip;
    return item->Has(C_Client__MenuItemV700::kDisabled) ? C_StringU(kGrey).Concat(text) : text;
}

} // namespace client
