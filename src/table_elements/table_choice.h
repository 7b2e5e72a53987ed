// Which rows of a table are chosen. The server chooses some, the user others, and the server hears what the user has
// changed together with the click that did it.
#pragma once

#include "forms/unsent_choice.h"
#include "table_elements/user_place.h"

namespace client {

class C_Feme_Tabelle;

class C_TableChoice
{
public:
    // `known`: the chosen rows of the server, as both sides know them.
    C_TableChoice(C_Feme_Tabelle& table, C_IntDifferenceArray& known);
    virtual ~C_TableChoice() = default;

    bool isDirty = false;        // the choice, or the click on it, is still to be reported
    bool followsServer = false;  // it has changed only because the server has moved or removed rows
    int32_t columnAtPress = -2;  // of the current cell, before the user pressed another one
    bool isCaptionImage = false; // an image in a caption was clicked, which is being reported

    bool IsUnsent() const { return mUnsent.IsThere(); } // the server does not know yet what the user has chosen
    void ApplyServerSelection();
    std::vector<int32_t> TakeBack(); // forgets what the server has not heard of, and returns what it knows
    void ReportSoon();               // several changes at once are told once
    LRESULT ReportNow();
    // Reports the choice, and a click on that cell if there was one.
    virtual void FireSelectionEvents(int32_t column, int32_t row, const S_SelectionCause& cause = {});
    virtual bool SendSelectionChanged(int32_t column, int32_t row, const S_SelectionCause& cause);
    void SendTriggerOfSelection(int32_t column, int32_t row); // only to servers that want this event for the column
    void RecordSelection(C_Buffer& buffer, int32_t column, int32_t row, int32_t reason) const;

    static constexpr UINT kDue = WM_USER + 56; // the message after which ReportNow must be called

protected:
    C_Feme_Tabelle& mTable;
    C_UnsentChoice mUnsent;

private:
    void ShowServerSelection();
    std::vector<int32_t> GetKnown() const;
    std::vector<int32_t> GetChosen() const; // as the server counts them

    C_IntDifferenceArray& mKnown;
    bool mbReportsAll = false;
    // A key has led the user to another row, and what he entered in the former one is sent before ReportNow tells this.
    bool mbHasGoneOn = false;
};

} // namespace client
