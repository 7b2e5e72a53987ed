/*
 * Gives a form's top-level window its toolbar and its tray icon. ArrangeToolbar turns the server's
 * list of numbers into buttons, and BuildToolbar makes commands, pictures and drop-down arrows
 * from them, asking the derived class for menu items and images. A click on an arrow comes back
 * through OnNotify, which finds the button by its command. The tray icon is identified by window
 * and id in each call, and mbTrayIconShown tells a lasting icon from one that was added just for a
 * balloon.
 */
#include "forms/frame_window.h"

#include "forms/menu_item.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/gdi/gdi_image.h"
#include "resources/pictures.h"

#include "platform/controls/image_list.h"
#include "platform/controls/toolbar.h"
#include "platform/draw/bitmap.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

constexpr CSize kSmallImage{16, 16};
constexpr CSize kLargeImage{60, 32}; // with the text under the picture
constexpr int kTextHeight = 11;

template <size_t size> void CopyText(WCHAR (&target)[size], const C_StringU& text)
{
    const std::u16string_view source = text.GetView().substr(0, size - 1);
    std::ranges::copy(source, target);
    target[source.size()] = 0;
}

// `longest` counts the dots and must be at least 3, or the subtraction wraps around. With 48, a
// text of 50 characters becomes its first 45 and the dots.
C_StringU Shortened(const C_StringU& text, size_t longest)
{
    constexpr std::u16string_view kDots = u"...";
    const std::u16string_view view = text.GetView();
    return view.size() <= longest ? text : C_StringU(view.substr(0, longest - kDots.size())).Concat(kDots.data());
}

} // namespace

// Values from 0 up are buttons or separators; a negative one is a marker whose lower 31 bits name
// a menu item. The list 5, separator, 0x80000007 (as a negative number) gives the single button 5
// with the drop-down item 7.
std::vector<S_ToolbarButton> ArrangeToolbar(const std::vector<int32_t>& description)
{
    std::vector<S_ToolbarButton> buttons;
    bool isMarkerLast = false; // two markers in a row: only the first one counts
    for (const int32_t value : description) {
        if (value >= 0) {
            buttons.push_back({value});
            // Separators leave the flag as it is and a real button clears it, so two markers with
            // just separators between them still count as in a row.
            isMarkerLast &= value == S_ToolbarButton::kSeparator;
            continue;
        }
        const auto owner = std::ranges::find_if(buttons.rbegin(), buttons.rend(), [](const S_ToolbarButton& button) {
            return button.item != S_ToolbarButton::kSeparator;
        });
        if (owner != buttons.rend() && !isMarkerLast) {
            owner->dropDownItem = value & 0x7FFFFFFF;
            // The base of a reverse iterator is the element after the one it stands for, so this
            // removes the separators behind the owner and keeps the owner. A marker that is
            // ignored leaves them in place.
            buttons.erase(owner.base(), buttons.end());
        }
        isMarkerLast = true;
    }
    return buttons;
}

C_DeskfrontFrameWnd::~C_DeskfrontFrameWnd()
{
    if (mImages)
        ImageList_Destroy(mImages);
}

// --- Toolbar --------------------------------------------------------------------------------------------------------

void C_DeskfrontFrameWnd::BuildToolbar(std::vector<S_ToolbarButton> buttons, bool largeButtons)
{
    // The test for the window lets the first call create the toolbar even when its list is empty
    // and so equals the initial mButtons.
    if (buttons == mButtons && mToolbar.m_hWnd)
        return;
    mButtons = std::move(buttons);
    mImageSize = largeButtons ? kLargeImage : kSmallImage;
    if (!mToolbar.m_hWnd) {
        mToolbar.CreateEx(this, TBSTYLE_FLAT | TBSTYLE_TOOLTIPS);
        mToolbar.SendMessage(TB_SETEXTENDEDSTYLE, 0, TBSTYLE_EX_DRAWDDARROWS);
    }
    std::vector<UINT> commands;
    for (const S_ToolbarButton& button : mButtons)
        commands.push_back(button.item == S_ToolbarButton::kSeparator
                               ? ID_SEPARATOR
                               : static_cast<UINT>(button.item + kFirstMenuCommand));
    mToolbar.SetButtons(commands);
    // Room for the button's edge around the picture: 16 x 16 makes a button of 23 x 22.
    mToolbar.SetSizes({mImageSize.cx + 7, mImageSize.cy + 6}, mImageSize);
    BuildToolbarImageLists();
    // Separators are in both lists, so an index in mButtons is also the index in the toolbar.
    for (size_t i = 0; i < mButtons.size(); ++i)
        if (mButtons[i].dropDownItem != -1)
            mToolbar.SetButtonStyle(static_cast<int>(i), TBSTYLE_DROPDOWN);
    RecalcLayout();
}

void C_DeskfrontFrameWnd::BuildToolbarImageLists()
{
    const HIMAGELIST images =
        ImageList_Create(mImageSize.cx, mImageSize.cy, ILC_COLOR32, static_cast<int>(mButtons.size()), 1);
    for (const S_ToolbarButton& button : mButtons) {
        const C_Client__MenuItemV700* item =
            button.item == S_ToolbarButton::kSeparator ? nullptr : FindToolbarItem(button.item);
        if (!item)
            continue;
        const HBITMAP picture = DrawButtonImage(*item);
        // The image list copies the picture, so the bitmap can be deleted at once.
        ImageList_Add(images, picture, 0);
        DeleteObject(picture);
    }
    // The toolbar gets the new list before the old one is destroyed, so it never refers to a dead
    // one. It does not own the list; this class destroys it here or in its destructor.
    mToolbar.SendMessage(TB_SETIMAGELIST, 0, static_cast<LPARAM>(images));
    if (mImages)
        ImageList_Destroy(mImages);
    mImages = images;
}

// Returns a bitmap that the caller must delete. It is taken out of the memory DC before the
// return, because an image list cannot add a bitmap that is still selected.
HBITMAP C_DeskfrontFrameWnd::DrawButtonImage(const C_Client__MenuItemV700& item)
{
    CClientDC window(this);
    const HDC dc = CreateCompatibleDC(window.m_hDC);
    // Made from the window's DC, as a fresh memory DC holds a monochrome bitmap and would give a
    // picture without colours.
    const HBITMAP bitmap = CreateCompatibleBitmap(window.m_hDC, mImageSize.cx, mImageSize.cy);
    const HGDIOBJ former = SelectObject(dc, bitmap);
    FillSolid(dc, 0, 0, mImageSize.cx, mImageSize.cy, GetSysColor(COLOR_BTNFACE));
    // A large button leaves 21 of its 32 rows for the picture; the other 11 are kTextHeight.
    const int height = mImageSize.cy == kSmallImage.cy ? 16 : 21;
    if (C_GDIImage* image = GetToolbarImage(item.graphicId, mImageSize.cx, height))
        image->Draw(dc, (mImageSize.cx - image->GetWidth()) / 2, 0);
    if (mImageSize.cx == kLargeImage.cx) {
        RECT line{0, mImageSize.cy - kTextHeight, mImageSize.cx, mImageSize.cy};
        // Created once and shared by the buttons of all these windows.
        static C_Font font = C_Font::FromText("MS Sans Serif 9");
        const HGDIOBJ formerFont = SelectObject(dc, font.GetFont());
        SetBkMode(dc, TRANSPARENT);
        DrawText(dc, item.caption.GetText(), -1, &line, DT_CENTER | DT_SINGLELINE | DT_BOTTOM);
        SelectObject(dc, formerFont);
    }
    SelectObject(dc, former);
    DeleteDC(dc);
    return bitmap;
}

int32_t C_DeskfrontFrameWnd::GetToolbarDockHeight() const
{
    if (!mToolbar.m_hWnd || !mToolbar.IsVisible())
        return 0;
    return mToolbar.WindowRect().Height();
}

BOOL C_DeskfrontFrameWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    const auto* header = reinterpret_cast<const NMHDR*>(lParam);
    if (header->code != TBN_DROPDOWN || header->hwndFrom != mToolbar.m_hWnd)
        return CFrameWnd::OnNotify(wParam, lParam, result);
    // BuildToolbar added kFirstMenuCommand to the item's number; here it comes off again.
    // TB_GETRECT below needs the command, not the item.
    const int32_t item = reinterpret_cast<const NMTOOLBAR*>(header)->iItem - kFirstMenuCommand;
    const auto button = std::ranges::find(mButtons, item, &S_ToolbarButton::item);
    if (button != mButtons.end() && button->dropDownItem != -1) {
        RECT rect;
        mToolbar.SendMessage(TB_GETRECT, static_cast<WPARAM>(item + kFirstMenuCommand),
                             reinterpret_cast<LPARAM>(&rect));
        // The rectangle is relative to the toolbar, but the menu is placed on the screen.
        MapWindowPoints(mToolbar.m_hWnd, 0, &rect);
        ShowToolbarDropDownMenu(button->dropDownItem, rect);
    }
    *result = 0;
    return TRUE;
}

void C_DeskfrontFrameWnd::OnSysCommand(UINT id, LPARAM lParam)
{
    CFrameWnd::OnSysCommand(id, lParam);
    if (id == kToolbarCommand && mToolbar.m_hWnd && !IsIconic()) {
        mToolbar.ShowWindow(SW_SHOW);
        RecalcLayout();
    }
}

// --- Tray -----------------------------------------------------------------------------------------------------------

NOTIFYICONDATA C_DeskfrontFrameWnd::MakeTrayIcon(UINT flags) const
{
    NOTIFYICONDATA icon;
    icon.hWnd = m_hWnd;
    icon.uID = static_cast<UINT>(GetTrayIconId());
    icon.uFlags = flags;
    icon.uCallbackMessage = kTrayMessage;
    // The window's own small icon comes first, the general one stands in if it has none.
    const HICON own = static_cast<HICON>(SendMessage(WM_GETICON, 0));
    icon.hIcon = own ? own : LoadIcon(0, kTrayIcon);
    return icon;
}

void C_DeskfrontFrameWnd::ShowTrayIcon(const C_StringU& tip)
{
    NOTIFYICONDATA icon = MakeTrayIcon(NIF_MESSAGE | NIF_ICON | NIF_TIP);
    CopyText(icon.szTip, tip);
    // Changing fails when there is no icon yet, and only then is one added. Repeated calls thus
    // update the tip and do not add a second icon.
    if (!Shell_NotifyIcon(NIM_MODIFY, &icon))
        Shell_NotifyIcon(NIM_ADD, &icon);
    mbTrayIconShown = true;
}

void C_DeskfrontFrameWnd::ShowTrayBalloon(C_StringU title, C_StringU text)
{
    constexpr UINT kTimeout = 10000;
    NOTIFYICONDATA icon = MakeTrayIcon(NIF_INFO);
    icon.uTimeout = kTimeout;
    CopyText(icon.szInfoTitle, Shortened(title, 48));
    // Windows takes an empty text as the order to remove the balloon, so a blank is sent instead.
    CopyText(icon.szInfo, text.IsEmpty() ? C_StringU(u" ") : Shortened(text, 200));
    if (Shell_NotifyIcon(NIM_MODIFY, &icon))
        return;
    // Without an icon there is nothing to hang the balloon on, so one is added for it.
    // mbTrayIconShown stays false, which lets OnTrayBalloonGone remove the icon again.
    icon.uFlags = NIF_MESSAGE | NIF_ICON | NIF_TIP | NIF_INFO;
    Shell_NotifyIcon(NIM_ADD, &icon);
}

void C_DeskfrontFrameWnd::RemoveTrayIcon()
{
    const NOTIFYICONDATA icon = MakeTrayIcon(0);
    Shell_NotifyIcon(NIM_DELETE, &icon);
    mbTrayIconShown = false;
}

void C_DeskfrontFrameWnd::OnTrayBalloonGone()
{
    if (!mbTrayIconShown)
        RemoveTrayIcon();
}

void C_DeskfrontFrameWnd::OnDestroy()
{
    // Must come before the base class handles the message, while m_hWnd still identifies the icon.
    RemoveTrayIcon();
    CFrameWnd::OnDestroy();
}

} // namespace client
