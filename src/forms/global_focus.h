// Which element has the focus, over all forms of a connection.
#pragma once

#include <cstdint>

namespace client {

class C_Client__Element;

// A focus change that waits for the end of the exchange.
struct S_PendingFocus
{
    int32_t elementId = -1;
    int32_t start = -1; // of the selection
    int32_t end = -1;
    int32_t ownerId = -1; // element that has this selection
};

class C_Client__GlobalFocus
{
public:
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

    S_PendingFocus& GetPendingFocus() { return mPending; }

    // Off while the client itself moves the focus.
    bool AreFocusReportsOn() const { return mbReports; }
    bool SetFocusReports(bool on)
    {
        const bool former = mbReports;
        mbReports = on;
        return former;
    }

private:
    C_Client__Element* mFocused = nullptr;
    int32_t mActiveFormId = -1;
    S_PendingFocus mPending;
    bool mbReports = true;
};

} // namespace client
