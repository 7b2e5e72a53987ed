// While a table scrolls by pixels, elements of the form in its cells would slide over the header and over the columns
// that stay. These windows lie above them and show what the table has there; the mouse passes through.
#pragma once

#include "base/client.h"

#include "platform/framework/wnd.h"

#include <memory>

namespace client {

class C_Gui_Table;

// The window stands at the upper left corner of the table, so that both have the same coordinates.
class C_Gui_TableWnd : public CWnd
{
public:
    explicit C_Gui_TableWnd(C_Gui_Table& table)
        : mTable(table)
    {
    }

protected:
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    C_Gui_Table& mTable;
};

class S_TabFixedWindows
{
public:
    explicit S_TabFixedWindows(C_Gui_Table& table)
        : mTable(table)
    {
    }

    // Makes, places and removes the windows as the table needs them now.
    void Update(bool needed);
    void RedrawAll();
    // The parent of the windows that elements have in the cells of that column.
    HWND GetParentFor(int32_t column) const;

private:
    // A size of 0 removes the window.
    void Place(std::unique_ptr<C_Gui_TableWnd>& window, int32_t width, int32_t height);
    void DistributeChildren(); // moves windows that stand over the captions into the header strip
    void ReturnChildren(C_Gui_TableWnd& window);

    C_Gui_Table& mTable;
    std::unique_ptr<C_Gui_TableWnd> mHeaderStrip;
    std::unique_ptr<C_Gui_TableWnd> mFixedColumns;
};

} // namespace client
