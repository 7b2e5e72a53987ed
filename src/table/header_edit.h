// The edit line over a caption of the header. Keys lead on to the next caption, or back to the cells.
#pragma once

#include "forms/tab_handling.h"
#include "gui/in_place_editor.h"
#include "table/header.h"

#include "platform/framework/controls.h"

namespace client {

class C_Gui_TabHeaderEditline : public CEdit, public C_Fe__GetHandleTab, public I_Gui_InPlaceEditor
{
public:
    C_Gui_TabHeaderEditline(C_Gui_Table& table, int32_t entry, int32_t line)
        : mTable(table)
        , mEntry(entry)
        , mLine(line)
    {
    }

    int32_t GetEntry() const { return mEntry; }
    int32_t GetLine() const { return mLine; }
    void SetPlace(int32_t entry, int32_t line) { mEntry = entry, mLine = line; }
    void Begin(const C_StringU& caption);
    bool LeavesWithTab() const override { return false; } // it takes what was typed, and goes to the next caption

protected:
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnKillFocus(CWnd* next) override;
    void OnContextMenu(CWnd*, CPoint) override {}
    UINT OnGetDlgCode() override { return DLGC_WANTALLKEYS; }

private:
    bool Commit();    // false: the element does not want this text, and the line stays
    void GoToCells(); // the current cell moves to this column

    C_Gui_Table& mTable;
    int32_t mEntry;
    int32_t mLine;
    bool mbHasNews = false; // the user has typed a text that is neither accepted nor dropped yet
};

} // namespace client
