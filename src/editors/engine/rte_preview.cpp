/*
 * Builds and runs the strip of controls over a print preview. CreateBar makes the child windows
 * and fills the zoom list, then SetPreviewButtons shows or hides two of the buttons and calls
 * PlaceButtons and Update. Clicks and choices arrive in OnCommand, which hands them to the editor.
 * The page and the zoom belong to the editor; the bar keeps just the page text it drew last and
 * the place where that text begins.
 */
#include "editors/engine/rte_preview.h"

#include "base/process/client_settings.h"
#include "forms/font_cache.h"
#include "graphics/drawing/fonts.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/dialog/dialog.h"
#include "platform/draw/scaled.h"
#include "platform/system/text.h"
#include "resources/texts/editor_menus.h"

#include <algorithm>

namespace client {

namespace {

struct S_Zoom
{
    UiText text;
    int32_t percent; // or kWholePage, kPageWidth
};
// The position in this table is also the index in the zoom box: CreateBar adds the entries in this
// order, and OnCommand reads the percentage back by the chosen index. The box must therefore stay
// unsorted.
constexpr S_Zoom kZooms[] = {
    {texts::kWholePage, C_BaseRteEditCtrl::kWholePage},
    {texts::kPageWidth, C_BaseRteEditCtrl::kPageWidth},
    {{u"50 %"}, 50},
    {{u"75 %"}, 75},
    {{u"100 %"}, 100},
    {{u"150 %"}, 150},
    {{u"200 %"}, 200},
};

} // namespace

int32_t C_RtePreviewBar::GetBarHeight()
{
    return Scaled(32);
}

BOOL C_RtePreviewBar::CreateBar(CWnd& parent, int32_t id)
{
    if (!CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, RECT{0, 0, 0, 0}, &parent, id))
        return FALSE;
    const HFONT font = GetDefaultFont();
    // The control number becomes the id of the window, by which the other methods find it with
    // GetDlgItem, as no handles are kept. Size and place stay zero until PlaceButtons runs.
    const auto Add = [&](int32_t control, const WCHAR* kind, DWORD style, const UiText& text) {
        const HWND window = CreateWindowEx(0, kind, text.ForThread(), WS_CHILD | WS_VISIBLE | WS_TABSTOP | style, 0, 0,
                                           0, 0, m_hWnd, control, 0, nullptr);
        platform::SendMessage(window, WM_SETFONT, font, 0);
        return window;
    };
    Add(kPrintButton, WC_BUTTON, BS_PUSHBUTTON, texts::kPrintCommand);
    Add(kCloseButton, WC_BUTTON, BS_PUSHBUTTON, texts::kClose);
    Add(kBackButton, WC_BUTTON, BS_PUSHBUTTON, {u"\u25C4"});
    Add(kNextButton, WC_BUTTON, BS_PUSHBUTTON, {u"\u25BA"});
    const HWND zooms = Add(kZoomBox, WC_COMBOBOX, CBS_DROPDOWNLIST | WS_VSCROLL, {});
    // Stays -1 if the editor has a zoom that is not in the table; CB_SETCURSEL then leaves the box
    // blank.
    int32_t chosen = -1;
    for (const S_Zoom& zoom : kZooms) {
        platform::SendMessage(zooms, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(zoom.text.ForThread()));
        if (zoom.percent == mEditor.GetPreviewZoom())
            chosen = static_cast<int32_t>(&zoom - kZooms);
    }
    platform::SendMessage(zooms, CB_SETCURSEL, static_cast<WPARAM>(chosen), 0);
    SetPreviewButtons(true, true);
    return TRUE;
}

void C_RtePreviewBar::SetPreviewButtons(bool print, bool close)
{
    platform::ShowWindow(platform::GetDlgItem(m_hWnd, kPrintButton), print ? SW_SHOW : SW_HIDE);
    platform::ShowWindow(platform::GetDlgItem(m_hWnd, kCloseButton), close ? SW_SHOW : SW_HIDE);
    PlaceButtons();
    Update();
}

// The first pass adds up the widths of the shown controls and takes a gap off the room for each;
// the second places them in the order of kWidths, so hidden ones leave no hole. With all five
// shown at a scale of 1, 320 are wanted. A bar 184 wide has room for 184 - 4 - 5 * 4 = 160, so
// each gets half: 42, 37, 55, 13 and 13.
void C_RtePreviewBar::PlaceButtons()
{
    static constexpr std::pair<int32_t, int32_t> kWidths[] = {
        {kPrintButton, 84}, {kCloseButton, 74}, {kZoomBox, 110}, {kBackButton, 26}, {kNextButton, 26}};
    const int32_t gap = Scaled(4);
    const auto button = [this](int32_t id) { return platform::GetDlgItem(m_hWnd, id); };
    // The style bit belongs to the control alone, so the answer is right even while the bar itself
    // is hidden.
    const auto isShown = [&](int32_t id) { return platform::GetWindowLong(button(id), GWL_STYLE) & WS_VISIBLE; };
    int32_t wanted = 0, room = ClientRect().right - gap;
    for (const auto& [id, width] : kWidths) {
        wanted += isShown(id) ? Scaled(width) : 0;
        room -= isShown(id) ? gap : 0;
    }
    int32_t left = gap;
    for (const auto& [id, usual] : kWidths) {
        if (!isShown(id))
            continue;
        // In a narrow editor all become narrower, so that the last one can still be reached.
        const int32_t width = room > 0 && room < wanted ? Scaled(usual) * room / wanted : Scaled(usual);
        const bool isList = id == kZoomBox;
        // The height of a combo box includes its open list, hence 200 where a button has 23.
        platform::MoveWindow(button(id), left, Scaled(isList ? 5 : 4), width, Scaled(isList ? 200 : 23), TRUE);
        left += width + gap;
    }
    mTextLeft = left + gap;
}

void C_RtePreviewBar::Update()
{
    if (!m_hWnd)
        return;
    const auto [page, count] = mEditor.GetShownPage();
    std::u16string text = platform::Format(texts::kPageOfPages.ForThread(), page, count);
    // Page and count are the only values in the text, so if it is unchanged the arrow buttons need
    // no change either, and a needless repaint is spared.
    if (text == mText)
        return;
    mText = std::move(text);
    platform::EnableWindow(platform::GetDlgItem(m_hWnd, kBackButton), page > 1);
    platform::EnableWindow(platform::GetDlgItem(m_hWnd, kNextButton), page < count);
    Invalidate(FALSE);
}

void C_RtePreviewBar::OnPaint()
{
    CPaintDC dc(this);
    const CRect area = ClientRect();
    // The whole area must be filled here, since OnEraseBkgnd erases nothing and the old page text
    // would show behind the new one.
    dc.FillSolidRect(&area, static_cast<COLORREF>(g_ClientSettings.rtfToolbarBackColour));
    SelectObject(dc.m_hDC, GetDefaultFont());
    SetTextColor(dc.m_hDC, static_cast<COLORREF>(g_ClientSettings.rtfToolbarTextColour));
    SetBkMode(dc.m_hDC, TRANSPARENT);
    RECT place = {mTextLeft, 0, area.right, area.bottom};
    DrawText(dc.m_hDC, mText.c_str(), -1, &place, DT_VCENTER | DT_SINGLELINE);
    const RECT line = {0, area.bottom - 1, area.right, area.bottom};
    dc.FillSolidRect(&line, static_cast<COLORREF>(g_ClientSettings.rtfToolbarBorderColour));
}

BOOL C_RtePreviewBar::OnCommand(WPARAM wParam, LPARAM lParam)
{
    C_BaseRteEditCtrl& editor = mEditor;
    const HWND box = platform::GetDlgItem(m_hWnd, kZoomBox);
    switch (LOWORD(wParam)) {
    case kPrintButton: editor.ExecuteCommand(kEditorPrint); break;
    // Returns at once instead of leaving the switch, so that no member is touched after the call.
    case kCloseButton: editor.ShowPreview(false); return TRUE; // this bar no longer exists
    case kBackButton: editor.TurnPage(-1); break;
    case kNextButton: editor.TurnPage(1); break;
    case kZoomBox:
        // While the list is open, arrow keys choose nothing yet.
        if (HIWORD(wParam) != CBN_SELCHANGE || platform::SendMessage(box, CB_GETDROPPEDSTATE, 0, 0))
            return TRUE;
        // CB_GETCURSEL gives -1 if nothing is chosen; that becomes 0, the first entry, instead of
        // an index before the table.
        editor.SetPreviewZoom(kZooms[std::max<LRESULT>(platform::SendMessage(box, CB_GETCURSEL, 0, 0), 0)].percent);
        break;
    default: return CWnd::OnCommand(wParam, lParam);
    }
    editor.SetFocus();
    return TRUE;
}

} // namespace client
