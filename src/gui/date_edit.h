// The edit line of dates and times. Its parts are changed one by one; which parts there are follows from the display
// pattern.
#pragma once

#include "gui/way_back.h"

#include "base/values/date.h"

#include "platform/controls/date_parts.h"
#include "platform/controls/date_picker.h"
#include "platform/framework/wnd.h"

namespace client {

class C_LaenderCache_Eintrag;

class C_Gui__DateTimePickerEditline : public CWnd, public C_Gui_TypedField
{
public:
    bool CreateLine(CWnd& parent, int id, bool withArrows);
    void ShowUpDown(bool show); // the arrows, if it has any
    void ForgetFocus() { mWayBack.Forget(); }
    int32_t GetArrowWidth() const;

    // Patterns as C_Date::Format takes them.
    void SetFormat(const C_StringU& pattern);
    const C_StringU& GetPattern() const { return mPattern; }
    bool HasDateFields() const { return platform::HasDate(mPattern.GetView()); }
    bool HasTimeFields() const { return platform::HasTime(mPattern.GetView()); }

    void SetValue(const C_DateTime& value);                     // an invalid one empties the line
    C_DateTime GetValue() const { return AskDate(false); }      // invalid while it is empty
    C_DateTime GetFormerValue() const { return AskDate(true); } // without what the user is typing
    void DropTyping() { SendMessage(DTM_TAKEKEYBACK, TRUE); } // the part where the user began to type is selected again
    C_StringU GetShownText() const { return C_StringU(std::u16string_view(GetWindowText())); }

protected:
    // --- Asked of the owner ---

    virtual const C_LaenderCache_Eintrag& GetDateCountry() const = 0;
    virtual bool IsEditable() const { return true; }
    virtual void OnEmptied() {} // with a key

    bool HandleClipboardCharacter(UINT character); // Ctrl with A, C, V or X

    C_Gui_WayBack::Way FindWayBack() override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnSetFocus(CWnd* former) override;
    void OnKillFocus(CWnd* next) override;
    BOOL OnReflectedNotify(NMHDR* header, LRESULT* result) override;

private:
    C_DateTime AskDate(bool former) const;
    void Empty();

    C_StringU mPattern;
};

} // namespace client
