// The field that a table lays over its dates. The arrow keys change the parts of the date; with Ctrl they lead to the
// next cell.
#pragma once

#include "table/grid.h"

namespace client {

class C_Gui_TabWgtDateEditline : public CWnd
{
public:
    explicit C_Gui_TabWgtDateEditline(C_Gui_Table& table)
        : mTable(table)
    {
    }

    void Prepare(C_Gui_TabStamp& stamp, const C_Gui_TabField& cell, const C_StringU& pattern);
    void Show(const CRect& rect, UINT key);
    void SetValue(double value); // NaN: no date
    double GetValue() const;
    void Choose(double value); // as if typed
    bool WasChanged() const { return mbChanged; }

protected:
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnKillFocus(CWnd* next) override;
    UINT OnGetDlgCode() override { return DLGC_WANTALLKEYS; }
    BOOL OnReflectedNotify(NMHDR* header, LRESULT* result) override;

private:
    bool End(bool apply);

    C_Gui_Table& mTable;
    C_Gui_TabStamp* mStamp = nullptr;
    bool mbChanged = false;
    bool mbKeyTaken = false;
};

} // namespace client
