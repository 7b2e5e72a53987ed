// Who has the keyboard, over all forms of a connection, and who gets it when the exchange ends.
#pragma once

#include "base/client.h"

#include "platform/window/messages.h"

#include <cstdint>

namespace client {

class C_Client__Element;
class C_Client__ElementFactory;
class C_Client__Form;

class C_Client__GlobalFocus
{
public:
    explicit C_Client__GlobalFocus(const C_Client__ElementFactory& elements)
        : mFactory(elements)
    {
    }

    C_Client__Element* GetFocusedElement() const { return mFocused; }
    void SetFocusedElement(C_Client__Element* element) { mFocused = element; }
    void ForgetFocusOf(const C_Client__Element* element)
    {
        if (mFocused == element)
            mFocused = nullptr;
    }

    // The form whose elements may take the focus; -1 for none.
    int32_t GetActiveFormId() const { return mActiveFormId; }
    void SetActiveFormId(int32_t id) { mActiveFormId = id; }

    // Off while the client itself moves the focus.
    bool AreFocusReportsOn() const { return mbReports; }
    bool SetFocusReports(bool on)
    {
        const bool former = mbReports;
        mbReports = on;
        return former;
    }

    // --- A table that the server wants to have the focus ---

    // At the end of the exchange, its current cell will be edited.
    void WantEditing(int32_t table) { mWanted.table = table; }
    // This part of the cell's text will be selected then.
    void WantSelection(int32_t table, int32_t start, int32_t end) { mWanted.selection = {table, start, end}; }
    void EditWanted();
    void ForgetWanted() { mWanted = {}; }
    // A click elsewhere and the Tab key are newer than what the server wanted.
    void OnInput(const MSG& message);

    // --- A place to which the server leads the user ---

    // The panels around the element scroll to it at the end of the exchange, when its place is known.
    void WantInSight(int32_t element) { mRevealed = element; }
    void RevealWanted();

    // --- Fields that are hidden or disabled ---

    // Takes the focus out of such a field. Meanwhile the container around the field has the focus, and Tab goes on from
    // the field. The field gets the focus back as soon as it can be used again. `current` is the form in which the user
    // is.
    static void MoveWithField(const C_Client__Form* current);

private:
    struct S_Wanted
    {
        int32_t table = -1;
        struct
        {
            int32_t table = -1;
            int32_t start = -1;
            int32_t end = -1;
        } selection;
    };

    const C_Client__ElementFactory& mFactory;
    C_Client__Element* mFocused = nullptr;
    S_Wanted mWanted;
    int32_t mRevealed = -1;
    int32_t mActiveFormId = -1;
    bool mbReports = true;
};

} // namespace client
