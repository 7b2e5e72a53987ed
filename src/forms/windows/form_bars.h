// The menu bar and the toolbar of a form whose window has no frame for them: they stand above the content.
#pragma once

#include "gui/menu_bar.h"

namespace client {

class C_Fe_FormBase;
class C_FormToolbar;

class C_FormBars : public I_Gui_StandaloneMenuListener
{
public:
    // Asks: the server may decide what is in a menu only when it is about to open, so it is asked then.
    enum class Completion { Complete, Asks };
    C_FormBars(C_Fe_FormBase& form, Completion completion)
        : mForm(form)
        , mCompletion(completion)
    {
    }

    C_Gui__MenuBar* GetMenuBar() const { return mMenuBar.get(); } // null without a menu
    void TakeMenu();                                              // after the form's menu has changed
    void OpenPending();                                           // the menu is complete now
    int32_t Place(int32_t width, C_FormToolbar& toolbar);         // returns the height of both

    void OnMenuCommand(int32_t command) override;
    bool RequestWholeMenu() override;
    void ShowMenuTip(const C_StringU& text) override;

private:
    C_Fe_FormBase& mForm;
    const Completion mCompletion;
    std::unique_ptr<C_Gui__MenuBar> mMenuBar;
};

} // namespace client
