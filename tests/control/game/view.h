// What has become of a form without words of its server: where it is scrolled, and how the rows and columns of its
// tables stand. A form that was made anew takes it over, so that both can be compared.
#pragma once

#include "control/controller.h"

#include "base/values/date.h"
#include "rich_text/document.h"
#include "table/columns.h"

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
            C_StringU filter; // below its caption
        };
        std::vector<S_Column> columns; // from left to right
        C_StringU widths;
        int32_t sortEntry, previousSortEntry;
        S_TabOrder order;
        std::vector<bool> openNodes; // of each row
        std::vector<int32_t> selected;
        int32_t column = -1, row = -1; // of the current cell
        int32_t firstColumn, columnOffset, topRow, topRowOffset;
    };
    struct S_Script
    {
        explicit S_Script(const C_SpellEditor& editor);
        void GiveTo(C_SpellEditor& editor) const;

        intptr_t anchor, caret, firstLine, across;
        intptr_t seenWidth;          // of the lines that were in sight so far
        std::vector<intptr_t> marks; // of each line
        bool isSpellChecking;
    };
    struct S_Letter
    {
        explicit S_Letter(C_BaseRteEditCtrl& editor);
        void GiveTo(C_BaseRteEditCtrl& editor) const;

        std::vector<bool> looks; // which bars and marks the person has chosen
        S_TextRange selection;
        S_CharacterFormat nextFormat; // of what would be typed
        bool hasEndSelected;          // also the end of the last line, or of each cell
        RECT begin;                   // of the text, in the window
    };
    struct S_Graph
    {
        explicit S_Graph(const C_Feme_PGV& graph);
        void GiveTo(C_Feme_PGV& graph) const;

        std::string selected; // in the order in which it came to the front, as recorded tests write it
    };
    void Note(const C_Client__PanelBase& container);

    std::map<int32_t, S_Table> mTables;
    std::map<int32_t, S_Script> mScripts;
    std::map<int32_t, S_Letter> mLetters;
    std::map<int32_t, S_Graph> mGraphs;
    std::map<int32_t, C_Date> mMonths;  // to which calendars were turned
    std::map<int32_t, int32_t> mSplits; // how long the first panels of splitters are
    std::map<int32_t, int32_t> mTabs;   // where the pages have theirs: it counts which of them came first
    std::vector<std::pair<int32_t, C_StringA>> mScrolled; // the outer ones come first
};

} // namespace game
