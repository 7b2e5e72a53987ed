/*
 * Stacks a menu bar and a toolbar above the content of a form and passes the chosen menu commands
 * on to the form. TakeMenu creates, refills or drops the bar according to the form's popup, and
 * Place then lays out both. A menu that may be incomplete is requested through RequestWholeMenu,
 * and OpenPending follows once it is complete.
 */
#include "forms/windows/form_bars.h"

#include "forms/windows/form_base.h"

#include "base/records/buffer.h"
#include "comm/commands.h"

namespace client {

void C_FormBars::TakeMenu()
{
    const C_Gui__BmpMenuBase* popup = mForm.CreatePopup();
    if (!popup) {
        mMenuBar.reset();
        return;
    }
    if (!mMenuBar) {
        mMenuBar = std::make_unique<C_Gui__MenuBar>(this);
        C_Client__Element::CheckCreated(mMenuBar->CreateBar(mForm.GetFormWindow()->m_hWnd, 0));
    }
    mMenuBar->SetMenu(*popup, mCompletion == Completion::Complete || mForm.HasMenuFlag());
}

void C_FormBars::OpenPending()
{
    if (!mMenuBar)
        return;
    mMenuBar->SetOpensLocally(mCompletion == Completion::Complete || mForm.HasMenuFlag());
    mMenuBar->OpenCompleted();
}

int32_t C_FormBars::Place(int32_t width, C_FormToolbar& toolbar)
{
    int32_t top = 0;
    if (mMenuBar) {
        // The menu bar knows how many rows it needs only when it has its width.
        const auto place = [&](int32_t rows) {
            // With rows of 20 pixels, two rows give 39, and the toolbar starts there.
            top = rows * C_Gui__MenuBar::GetRowHeight() - 1;
            mMenuBar->MoveWindow(0, 0, width, top);
        };
        // Starts with at least one row. If the new width wraps the entries into two, the second
        // call corrects the height.
        place(std::max(mMenuBar->GetRowCount(), 1));
        if (mMenuBar->GetRowCount() * C_Gui__MenuBar::GetRowHeight() - 1 != top)
            place(mMenuBar->GetRowCount());
    }
    if (const int32_t room = toolbar.GetRoom()) {
        toolbar.MoveWindow(0, top, width, room);
        top += room;
    }
    return top;
}

void C_FormBars::OnMenuCommand(int32_t command)
{
    mForm.SendMenuCommand(command, mForm);
}

bool C_FormBars::RequestWholeMenu()
{
    return mForm.BeginEvent(COM_FullEvaluateFormMenu) != nullptr;
}

void C_FormBars::ShowMenuTip(const C_StringU& text)
{
    if (I_FormToolTip* tooltip = mForm.GetToolTip())
        tooltip->ShowMenuTip(text);
}

} // namespace client
