/*
 * Arranges the bars around a rich text editor, passes menu commands on to it and switches it to
 * the print preview. Menu bar, toolbar, ruler and preview bar are separate windows that may or may
 * not exist; PlaceWindows stacks those that do and gives mEdit the rest, so it has to run after
 * each change to them. While the preview is shown, toolbar and ruler are gone and the wishes for
 * them are only remembered; OnPreviewChanged brings them back at the end.
 */
#include "editors/rich_text_editor.h"

#include "base/process/client_settings.h"
#include "editors/engine/rte_menus.h"
#include "platform/window/look.h"

#include <algorithm>
#include <array>

namespace client {

void C_Feme_RTFEdit::PlaceWindows()
{
    if (!mEdit.m_hWnd)
        return;
    const CRect area = CWnd::ClientRect();
    int32_t top = 0;
    if (mMenuBar.m_hWnd) {
        // First one row high, but already at the new width, because the number of rows depends on
        // how the entries fit into it. Then the real height is set: two rows of 20 make 40, and
        // the next bar starts there.
        mMenuBar.MoveWindow(0, 0, area.Width(), C_Gui__MenuBar::GetRowHeight());
        top = mMenuBar.GetRowCount() * C_Gui__MenuBar::GetRowHeight();
        mMenuBar.MoveWindow(0, 0, area.Width(), top);
    }
    if (mToolbar.m_hWnd) {
        const int32_t height = mToolbar.GetBarHeight(area.Width());
        mToolbar.MoveWindow(0, top, area.Width(), height);
        top += height;
    }
    if (mRuler.m_hWnd) {
        mRuler.MoveWindow(0, top, area.Width(), C_RteRuler::GetBarHeight());
        top += C_RteRuler::GetBarHeight();
    }
    if (mPreviewBar.m_hWnd) {
        mPreviewBar.MoveWindow(0, top, area.Width(), C_RtePreviewBar::GetBarHeight());
        top += C_RtePreviewBar::GetBarHeight();
    }
    // In a low window the bars alone may be higher than the area; the text then gets height 0, not
    // a negative one.
    mEdit.MoveWindow(0, top, area.Width(), std::max(area.Height() - top, 0));
}

void C_Feme_RTFEdit::ShowMenuBar(bool show)
{
    if (show == HasMenuBar())
        return;
    if (show) {
        mMenu.Attach(BuildMenu());
        if (mMenuBar.CreateBar(CWnd::m_hWnd, kMenuBarId)) {
            auto colours = S_MenuBarColours::Light(static_cast<COLORREF>(g_ClientSettings.rtfToolbarTextColour),
                                                   static_cast<COLORREF>(g_ClientSettings.rtfToolbarBackColour));
            constexpr COLORREF kAsItIs = 0xFFFFFFFF;
            colours.Change(std::array{kAsItIs, kAsItIs, look::kMenu, look::kMenu, look::kChosenEntry,
                                      look::kChosenEntry, look::kMenuLine});
            mMenuBar.SetColours(colours);
            mMenuBar.SetMenu(mMenu.m_hMenu, true, GetEditorGraphic);
        }
    } else {
        // The bar goes first, as it works with the handle of the menu that is destroyed next.
        mMenuBar.DestroyWindow();
        mMenu.DestroyMenu();
    }
    PlaceWindows();
}

void C_Feme_RTFEdit::ShowToolbar(bool show)
{
    // During the preview the wish is only noted; OnPreviewChanged carries it out when the preview
    // ends. ShowRuler does the same.
    if (mEdit.IsPreviewShown()) {
        mHadToolbar = show;
        return;
    }
    if (show == HasToolbar())
        return;
    if (show)
        mToolbar.CreateBar(*this, kToolbarId);
    else
        mToolbar.DestroyWindow();
    PlaceWindows();
}

void C_Feme_RTFEdit::ShowRuler(bool show)
{
    if (mEdit.IsPreviewShown()) {
        mHadRuler = show;
        return;
    }
    if (show == HasRuler())
        return;
    if (show)
        mRuler.CreateBar(*this, kRulerId);
    else
        mRuler.DestroyWindow();
    PlaceWindows();
}

void C_Feme_RTFEdit::OnEditorChanged()
{
    mToolbar.Update();
    mRuler.Update();
    mPreviewBar.Update();
}

void C_Feme_RTFEdit::OnEditorScrolled()
{
    // The toolbar is left out, since scrolling moves neither the caret nor the selection.
    mRuler.Update();
    mPreviewBar.Update();
}

// --- Menus ----------------------------------------------------------------------------------------------------------

void C_Feme_RTFEdit::UpdateMenuItem(HMENU menu, int position)
{
    mEdit.UpdateMenuItem(menu, position);
}

// After choosing a command the user goes on writing in the text, also when a dialog comes first. While that is open,
// the server may choose another field.
void C_Feme_RTFEdit::OnMenuCommand(int32_t command)
{
    if (mEdit.IsWindowVisible() && IsInsideEnabled())
        mEdit.SetFocus();
    mEdit.ExecuteCommand(static_cast<uint32_t>(command));
}

BOOL C_Feme_RTFEdit::OnCommand(WPARAM wParam, LPARAM lParam)
{
    // A menu command has 0 in both lParam and the high word; controls and accelerators do not.
    // Those, and commands that are disabled now, go to the base class.
    if (lParam || HIWORD(wParam) || !mEdit.IsCommandEnabled(LOWORD(wParam)))
        return T_WindowContainer::OnCommand(wParam, lParam);
    OnMenuCommand(LOWORD(wParam));
    return TRUE;
}

void C_Feme_RTFEdit::OnEditorContextMenu(CPoint point)
{
    // Sends pending changes before asking for a menu, so the server decides on the current text.
    // No trigger goes with them.
    if (IsInsideEnabled() && (!IsInsideReadOnly() || mAttributeWord & kBreaksPages))
        SendContent(false, this);
    if (!SendMenuRequest(point))
        ShowOwnMenu(point);
}

void C_Feme_RTFEdit::AppendOwnMenu(C_Gui__BmpMenuBase& menu) const
{
    const HMENU source = BuildContextMenu();
    // The entries' states must be set before the conversion, which makes the new menu from them.
    // The source belongs to this method and is destroyed at the end.
    mEdit.UpdateMenuPopup(source);
    ConvertToBitmapMenu(nullptr, GetEditorGraphic, source, menu);
    DestroyMenu(source);
}

// --- The print preview ----------------------------------------------------------------------------------------------

void C_Feme_RTFEdit::ReadPreview(C_Buffer& reader)
{
    enum Flag { kOpen = 0x1, kMayPrint = 0x2, kMayClose = 0x4, kClose = 0x8 };
    const int32_t flags = reader.ReadInt8Or(0);
    // Closing wins if both bits are set, and with neither nothing happens. The value 3, for
    // example, opens a preview that may print but not be closed.
    if (flags & kClose) {
        mEdit.ShowPreview(false);
    } else if (flags & kOpen) {
        // Both are stored before ShowPreview, because OnPreviewChanged reads them to set up the
        // bar.
        mPreviewPrints = flags & kMayPrint;
        mPreviewCloses = flags & kMayClose;
        mEdit.ShowPreview(true);
        mEdit.SetPrintingAllowed(*mPreviewPrints);
        mPreviewBar.SetPreviewButtons(*mPreviewPrints, mPreviewCloses);
    }
}

// The preview shows a bar of its own in place of toolbar and ruler.
void C_Feme_RTFEdit::OnPreviewChanged()
{
    const bool isShown = mEdit.IsPreviewShown();
    // Asked before any bar is destroyed, since a window that is destroyed loses the keyboard.
    const bool hadFocus = IsOwnWindow(platform::GetFocus());
    if (!isShown) {
        // What the server allowed holds for one preview only. Without its word, printing follows
        // the element's attribute and closing is allowed.
        mPreviewPrints.reset();
        mPreviewCloses = true;
    }
    mEdit.SetPrintingAllowed(mPreviewPrints.value_or(!(mAttributeWord & kOffersNoPrinting)));
    if (isShown) {
        // Noted before the windows are destroyed; afterwards both would read as absent and never
        // return.
        mHadToolbar = HasToolbar();
        mHadRuler = HasRuler();
        mToolbar.DestroyWindow();
        mRuler.DestroyWindow();
        mPreviewBar.CreateBar(*this, kPreviewBarId);
        mPreviewBar.SetPreviewButtons(mPreviewPrints.value_or(!(mAttributeWord & kOffersNoPrinting)), mPreviewCloses);
    } else {
        mPreviewBar.DestroyWindow();
        // The preview counts as ended by now, so these calls create the bars instead of just
        // noting the wish.
        ShowToolbar(mHadToolbar);
        ShowRuler(mHadRuler);
    }
    // Needed even after the calls above: they return early if there was no bar to restore, and the
    // preview bar's space would stay empty.
    PlaceWindows();
    if (!isShown && hadFocus)
        mEdit.SetFocus();
}

} // namespace client
