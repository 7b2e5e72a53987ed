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

class C_Gui__DateTimePickerEditline : public CWnd
{
public:
    static const WCHAR* GetWindowClass();
    bool CreateLine(CWnd& parent, int id, bool withArrows);
    void ShowUpDown(bool show); // the arrows, if it has any
    void ForgetFocus() { mWayBack.Forget(); }
    int32_t GetArrowWidth() const;

    // Patterns as C_Date::Format takes them.
    void SetFormat(const C_StringU& pattern);
    const C_StringU& GetPattern() const { return mPattern; }
    bool HasDateFields() const { return platform::HasDate(mPattern.GetView()); }
    bool HasTimeFields() const { return platform::HasTime(mPattern.GetView()); }

    void SetValue(const C_DateTime& value); // an invalid one empties the line
    C_DateTime GetValue() const;            // invalid while it is empty
    void DropTyping();                      // the part where the user began to type is selected again
    C_StringU GetShownText() const;
    // Callers enclose the showing of another date in these two, so that the user goes on typing where they were.
    void NoteTyping() { mWayBack.Note(FindWayBack()); }
    void GoOnTyping() { mWayBack.Go(); }
    bool IsTyped() const { return mbTyped; } // as C_Gui_EditLineBase
    void ForgetTyping() { mbTyped = false; }

protected:
    // --- Asked of the owner ---

    virtual const C_LaenderCache_Eintrag& GetDateCountry() const = 0;
    virtual bool IsEditable() const { return true; }
    virtual void OnEmptied() {} // with a key

    void Cut();
    void Copy() const;                             // as it is shown
    void Paste();                                  // the date that the clipboard's text names
    bool HandleClipboardCharacter(UINT character); // Ctrl with C, V or X

    C_Gui_WayBack::Way FindWayBack() const; // to what is typed now
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnSetFocus(CWnd* former) override;
    void OnKillFocus(CWnd* next) override;
    BOOL OnReflectedNotify(NMHDR* header, LRESULT* result) override;

private:
    void Empty();

    C_Gui_WayBack mWayBack;
    bool mbTyped = false;
    C_StringU mPattern;
};

} // namespace client
