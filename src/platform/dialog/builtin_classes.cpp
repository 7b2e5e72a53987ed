// The table of all built-in window classes. It is in this folder because dialogs and menus use the controls, and not
// the other way round.
#include "platform/controls/button_control.h"
#include "platform/controls/combo_box_control.h"
#include "platform/controls/date_picker_control.h"
#include "platform/controls/edit_control.h"
#include "platform/controls/list_box_control.h"
#include "platform/controls/scroll_bar_control.h"
#include "platform/controls/static_control.h"
#include "platform/controls/tab_control.h"
#include "platform/controls/toolbar_control.h"
#include "platform/controls/up_down_control.h"
#include "platform/dialog/dialog.h"
#include "platform/draw/bitmap.h"
#include "platform/menu/menu_tracker.h"
#include "platform/window/tree.h"

#include <mutex>

namespace platform {

// Makes the built-in window classes known, so that windows can be created by class name. A table
// pairs each name with a procedure and a cursor, and a loop passes each row to
// RegisterBuiltinClass. The controls share the template Control::Procedure, while dialogs and
// menus have procedures of their own. The cancel-mode hook and the window menus are set up in the
// same step.
void RegisterControls()
{
    static std::once_flag once;
    // Later calls do nothing. A second thread that calls at the same time waits here, so it never
    // returns while the table is half registered.
    std::call_once(once, [] {
        const struct
        {
            const WCHAR* name;
            WNDPROC procedure;
            // For rows that name no cursor; only the edit class gives its own.
            UINT cursor = IDC_ARROW;
        } kinds[] = {
            {WC_STATIC, Control::Procedure<StaticControl>},
            {WC_BUTTON, Control::Procedure<ButtonControl>},
            {WC_EDIT, Control::Procedure<EditControl>, IDC_IBEAM},
            {WC_SCROLLBAR, Control::Procedure<ScrollBarControl>},
            {WC_LISTBOX, Control::Procedure<ListBoxControl>},
            {WC_COMBOBOX, Control::Procedure<ComboBoxControl>},
            {UPDOWN_CLASS, Control::Procedure<UpDownControl>},
            {WC_TABCONTROL, Control::Procedure<TabControl>},
            {DATETIMEPICK_CLASS, Control::Procedure<DatePickerControl>},
            {u"#32770", DefDlgProc},
            {u"#32768", MenuWindowProcedure},
            {TOOLBARCLASSNAME, Control::Procedure<ToolBarControl>},
        };
        for (const auto& kind : kinds) {
            WNDCLASS windowClass;
            // Without this style, Windows sends a second button-down message in place of a double
            // click.
            windowClass.style = CS_DBLCLKS;
            windowClass.lpfnWndProc = kind.procedure;
            windowClass.hCursor = LoadCursor(0, kind.cursor);
            windowClass.lpszClassName = kind.name;
            RegisterBuiltinClass(windowClass);
        }
        SetCancelModeHook(EndMenuOf);
        RegisterWindowMenus();
    });
}

} // namespace platform
