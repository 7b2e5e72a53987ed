// What tests do with a table from outside: recorded steps that are done again, and questions about what it shows.
#pragma once

#include "forms/table_queries.h"

#include <map>

namespace client {

class C_Client__Element;
class C_Feme_Tabelle;
struct S_ShortcutEntry;

class C_TableReplay : public I_TableQueries
{
public:
    explicit C_TableReplay(C_Feme_Tabelle& table)
        : mTable(table)
    {
    }

    bool Run(const S_ShortcutEntry& entry);                          // false: tables do not know such steps
    bool SelectCell(const S_ShortcutEntry& entry);                   // false: there is no such cell
    void RepeatSelection(int32_t reason);                            // reports the selection that has just been made
    void RepeatToggle(int32_t column, int32_t row);                  // for a check box that has its new value already
    int32_t FindRowOf(const S_ShortcutEntry& entry, int32_t column); // returns the place on the screen
    void TakeFocusFor(const C_Client__Element& column);
    void RepeatCaptionClick(const S_ShortcutEntry& entry);

    C_StringU QueryTableProperty(TableProperty property) const override;
    C_StringU QueryByAttributes(const C_StringPairList& attributes) const override;
    C_Client__Element* GetCellElement(int32_t columnId, int32_t row, const C_StringA& rowTexts) const override;

private:
    void RepeatColumnMove(const S_ShortcutEntry& entry);
    void RepeatEndOfEdit(const S_ShortcutEntry& entry);
    void RepeatGroupToggle(const S_ShortcutEntry& entry);

    C_Feme_Tabelle& mTable;
    std::map<int32_t, int32_t> mFoundRows; // row numbers of the recording, and the rows found for them
    int32_t mAssumedCellStep = -1;         // the step in which a click into the selected row was assumed
};

} // namespace client
