// What a table asks the element that it belongs to, and what it reports to it. The answers here suit a table without an
// element.
#pragma once

#include "base/client.h"
#include "base/text/string_u.h"
#include "base/values/country_entry.h"
#include "base/values/currency_format.h"
#include "base/values/display_format.h"
#include "gui/lengths.h"
#include "platform/framework/wnd.h"

#include <functional>

namespace client {

class C_Gui_TabField;
class C_Gui_TabFieldTableTreeNode;
class C_Gui_ToolTip;
class C_ImageValueRepresentation;

// Elements of the form that stand in cells. Here, there are none.
class I_HostedElements
{
public:
    virtual ~I_HostedElements() = default;
    virtual HWND GetCellWindow(int32_t /*elementId*/) const { return 0; }
    // Their sizes; -1 if there is no such element.
    virtual int32_t MeasureEmbeddedElement(int32_t /*elementId*/) const { return -1; }
    virtual int32_t MeasureCellWidth(int32_t /*elementId*/, int32_t /*width*/, int32_t /*column*/) const { return -1; }
    virtual void PlaceCellWindow(int32_t /*elementId*/, int32_t /*width*/, int32_t /*height*/) {}
    virtual void OnHeaderCommand(const C_Gui_TabField& /*cell*/, int32_t /*idToShow*/, int32_t /*idToHide*/) {}
    virtual void OnPainted(bool /*layoutChanged*/) {}
};

class I_Gui_TabElement
{
public:
    virtual ~I_Gui_TabElement() = default;

    // The table needs this cell for the first time: give it its value, from the server's row
    // DisplayToRow(cell.GetRow()).
    virtual void FillCell(C_Gui_TabField& /*cell*/) {}
    virtual C_Gui_TabField* GetVirtualCell(int32_t /*column*/, int32_t /*row*/) { return nullptr; }

    // --- What the table asks ---

    virtual int32_t GetProtocolVersion() const { return 1021; }
    // Pictures in place of the check boxes of a column, enabled and disabled. Null: none for that value.
    virtual C_ImageValueRepresentation* GetStateImage0(int32_t /*column*/, int32_t /*value*/) const { return nullptr; }
    virtual C_ImageValueRepresentation* GetStateImage1(int32_t /*column*/, int32_t /*value*/) const { return nullptr; }
    virtual C_Gui_ToolTip* GetToolTip() const { return nullptr; }
    // The element's own tip, shown below the text of the cell.
    virtual C_StringU GetHeaderToolTipText() const { return {}; }

    virtual HFONT GetFont(uint16_t fontId) const;         // the connection's font, or the usual one
    static constexpr WidgetLength kAroundText{2};         // above and below the lines of a cell together
    virtual int32_t GetFontHeight(uint16_t fontId) const; // with that room
    virtual C_StringU GetFontDescription(uint16_t /*fontId*/) const { return {}; }
    C_ImageValueRepresentation* GetImage(int32_t id) const;
    C_StringA GetGraphicName(int32_t id) const; // a name that is the same on every machine

    virtual const C_LaenderCache_Eintrag& GetCountryEntry(uint16_t formatId) const;
    virtual C_Format MakeNumberFormat(int32_t formatRef, uint16_t formatId) const;
    C_StringU GetDatePattern(int32_t formatRef, uint16_t formatId) const;       // the country's own one if it is named
    virtual uint16_t GetColumnFormatId(int32_t /*column*/) const { return 49; } // for cells without a country
    virtual C_CurrencyFormat MakeCurrencyFormat(int32_t /*formatRef*/) const { return {}; }
    // Also makes masks.
    virtual C_StringU MakeDateFormat(int32_t /*formatRef*/, uint16_t /*formatId*/) const { return {}; }

    virtual bool IsBusy() const { return false; }
    virtual bool IsElementReadOnly() const { return false; }
    virtual bool IsColumnReadOnly(int32_t /*column*/) const { return false; }
    // A marked row becomes current without a change of the selection.
    virtual bool IsRowMarked(int32_t /*row*/) const { return false; }
    virtual bool HasMoreRows() const { return false; }               // true: there are more rows than are loaded
    virtual void AdjustVerticalScroll(SCROLLINFO& /*info*/) const {} // called if the element scrolls the rows itself
    // All messages for the table and for the editor over a cell go through here.
    virtual LRESULT HandleMessage(UINT /*message*/, const std::function<LRESULT()>& handle) { return handle(); }

    virtual I_HostedElements& GetHostedElements()
    {
        static I_HostedElements none;
        return none;
    }

    // --- Notifications for the element: rows and cells ---

    virtual void ApplySort(int32_t /*column*/, int32_t /*direction*/) {} // sorts the rows again after they have changed
    virtual void OnCurrentCellChanged(int32_t /*oldColumn*/, int32_t /*oldRow*/, int32_t /*column*/, int32_t /*row*/,
                                      bool /*byUser*/)
    {
    }
    // Called once after all rows have changed; `send` false: a click changed nothing.
    virtual void OnSelectionChanged(bool /*send*/) {}
    virtual void OnRowSelectionChanged(int32_t /*row*/, bool /*selected*/, bool /*wasSelected*/, int32_t /*extra*/) {}
    virtual void OnSelectionCleared() {}
    // True: rows that are not loaded are selected, too.
    virtual bool HasUnloadedSelection() const { return false; }
    virtual void OnCellClick(int32_t /*column*/, int32_t /*row*/, const CPoint& /*point*/) {}
    // A row of -1 means beside the cells.
    virtual void OnDoubleClick(int32_t /*column*/, int32_t /*row*/, const CPoint& /*point*/) {}
    virtual void OnContextMenu(int32_t /*column*/, int32_t /*row*/, const CPoint& /*point*/) {}
    virtual void OnCellKeyDown(int32_t /*column*/, int32_t /*row*/, UINT /*key*/) {}
    virtual void OnCellKeyUp(int32_t /*column*/, int32_t /*row*/, UINT /*key*/) {}
    virtual void OnTreeSpaceKey(int32_t /*column*/, int32_t /*row*/) {}
    virtual void OnMergedGroupToggled(int32_t /*column*/, int32_t /*row*/, bool /*wasCollapsed*/) {}
    // False: the node stays as it is.
    virtual bool OnNodeExpandChanging(C_Gui_TabFieldTableTreeNode&, bool /*expand*/, bool /*recursive*/)
    {
        return true;
    }
    // Asked when a node above this one opens with all that lies below. False: this node stays as it is.
    virtual bool OpensWithAll(C_Gui_TabFieldTableTreeNode&) { return true; }
    virtual void OnNodeExpandChanged(C_Gui_TabFieldTableTreeNode& /*node*/, bool /*expand*/, bool /*recursive*/) {}

    // --- Editing ---

    virtual void OnEditStarted(int32_t /*column*/, int32_t /*row*/) {}
    virtual void OnCellValueChanging(int32_t /*column*/, int32_t /*row*/) {}
    virtual void OnCellValueChanged(int32_t /*column*/, int32_t /*row*/) {}
    virtual void OnCellEditEnded(int32_t /*column*/, int32_t /*row*/, bool /*applied*/, HWND /*focus*/) {}
    virtual void OnCellToggled(int32_t /*column*/, int32_t /*row*/) {}
    virtual void OnEditorValueChosen(int32_t /*column*/, int32_t /*row*/, int32_t /*index*/, const C_StringU& /*text*/)
    {
    }
    virtual bool OnEditorContextMenu(int32_t /*column*/, CWnd& /*editor*/, const CPoint& /*point*/) { return false; }
    virtual void OnEditorShortcut(int32_t /*column*/, UINT /*command*/) {}

    // --- Header, scrolling, painting ---

    // `part`: -1 and 1 the left end without and with an image, -2 and 2 the right end, 0 between.
    virtual void OnHeaderClick(int32_t /*column*/, int32_t /*line*/, const CPoint& /*point*/, int32_t /*part*/) {}
    virtual void OnColumnMoved(int32_t /*column*/) {}
    // The user has typed a caption. The first call asks whether the element accepts it, the second one reports it.
    virtual bool OnEditorCommand(int32_t /*column*/, int32_t /*line*/, const C_StringU& /*text*/) { return true; }
    virtual void OnEditorCommand2(int32_t /*column*/, int32_t /*line*/, const C_StringU& /*text*/) {}
    virtual void OnTopRowChanged(int32_t /*row*/) {}
    virtual void OnLeftColumnChanged(int32_t /*column*/) {}
    virtual void OnContentHeightChanged(int32_t /*height*/) {}
};

} // namespace client
