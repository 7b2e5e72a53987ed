// The state of a form that its server does not know: scroll positions, and the order of rows and columns in tables. A
// new form takes it over, so that both can be compared.
#pragma once

#include "control/controller.h"

#include "base/values/date.h"
#include "rich_text/document.h"
#include "table/columns.h"
#include "table/selection.h"

#include <map>
#include <string>
#include <vector>

namespace client {
class C_BaseRteEditCtrl;
class C_Feme_PGV;
class C_Gui_Table;
class C_SpellEditor;
} // namespace client

namespace game {

using namespace client;

class View
{
public:
    explicit View(C_DeskFrontController& controller);
    void GiveTo(C_DeskFrontController& controller) const;

private:
    struct S_Table
    {
        explicit S_Table(const C_Gui_Table& table);
        void GiveTo(C_Gui_Table& table) const;

        struct S_Column
        {
            int32_t tag, width, sortMarker;
            C_StringU filter; // the text below the caption
        };
        std::vector<S_Column> columns; // from left to right
        C_StringU widths;
        int32_t sortEntry, previousSortEntry;
        S_TabOrder order;
        std::vector<bool> openNodes; // for each row
        std::vector<int32_t> selected;
        S_GridPlace cell; // the current one
        int32_t firstColumn, columnOffset, topRow, topRowOffset;
    };
    struct S_Script
    {
        explicit S_Script(const C_SpellEditor& editor);
        void GiveTo(C_SpellEditor& editor) const;

        intptr_t anchor, caret, firstLine, across;
        intptr_t seenWidth;          // the width of all lines that were visible so far
        std::vector<intptr_t> marks; // for each line
        bool isSpellChecking;
    };
    struct S_Letter
    {
        explicit S_Letter(C_BaseRteEditCtrl& editor);
        void GiveTo(C_BaseRteEditCtrl& editor) const;

        std::vector<bool> looks; // the bars and marks that the user has switched on
        S_TextRange selection;
        S_CharacterFormat nextFormat; // the format of the next typed character
        bool hasEndSelected;          // the selection includes the end of the last line, or of each cell
        RECT begin;                   // the place of the text's beginning in the window
    };
    struct S_Graph
    {
        explicit S_Graph(const C_Feme_PGV& graph);
        void GiveTo(C_Feme_PGV& graph) const;

        std::string selected; // the selected nodes from back to front, as in recorded steps
    };
    void Note(const C_Client__PanelBase& container);

    std::map<int32_t, S_Table> mTables;
    std::map<int32_t, S_Script> mScripts;
    std::map<int32_t, S_Letter> mLetters;
    std::map<int32_t, S_Graph> mGraphs;
    std::map<int32_t, C_Date> mMonths;  // the months that calendars show
    std::map<int32_t, int32_t> mSplits; // the lengths of the first panels of splitters
    std::map<int32_t, int32_t> mTabs;   // the places of the tabs, which depend on the order in which pages were added
    std::map<int32_t, int32_t> mFirstTabs;                // of tab controls; those before them are scrolled away
    std::vector<std::pair<int32_t, C_StringA>> mScrolled; // the outer ones come first
};

} // namespace game
