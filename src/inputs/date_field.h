// The field for a date, a time, or both: what it edits follows from its display
// format. Dates can be chosen from a calendar.
#pragma once

#include "inputs/combo_box.h"

#include "gui/date_edit.h"
#include "gui/drop_calendar.h"
#include "services/element_drag.h"

namespace client {

// The element that contains the edit line of a date.
class I_Gui__DateTimePicker
{
public:
    virtual ~I_Gui__DateTimePicker() = default;

    virtual C_Client__Element& GetElement() = 0;
    virtual bool IsEditable() const = 0;
    // True: the edit line must not handle the key or character itself.
    virtual bool HandleKey(UINT key) = 0;
    virtual bool HandleCharacter(UINT character) = 0;
    virtual bool HandleClick() { return false; }
    // Owners whose date can be dragged away override these. TrackPress returns true while the move belongs to a drag.
    virtual void NotePress(const POINT& /*point*/) {}
    virtual bool TrackPress(UINT /*keys*/, const POINT& /*point*/) { return false; }
    virtual void ForgetPress() {}
    virtual void OnValueCommitted() = 0; // the user emptied the field with a key
    virtual void OnDateTyped() = 0;      // also called when a date is pasted, or changed with the arrows or the wheel
    virtual void OnEditFocus(bool gained, HWND other) = 0;
};

class C_Fe__DateEdit : public C_Gui__DateTimePickerEditline
{
public:
    explicit C_Fe__DateEdit(I_Gui__DateTimePicker& owner)
        : mOwner(owner)
    {
    }
    // Takes the format with this number from the format cache. The names "Short format" and "Long format" stand for the
    // country's own patterns.
    void TakeFormat(int32_t formatRef);
    // Does the work of C_Client__Element::SaveRestoreValue. What the user is typing may be no date yet, or taken back.
    // Then the date behind it counts, which is the server's unless the user has changed that, too.
    bool SaveRestoreValue(const C_DateTime& known, bool restore, S_UnsentValue& value);

protected:
    const C_LaenderCache_Eintrag& GetDateCountry() const override;
    bool IsEditable() const override { return mOwner.IsEditable(); }
    void OnEmptied() override { mOwner.OnValueCommitted(); }
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnSysKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnSetFocus(CWnd* former) override;
    void OnKillFocus(CWnd* next) override;
    void OnPaint() override;
    HBRUSH OnReflectedCtlColor(CDC* dc, UINT kind) override;
    BOOL OnReflectedNotify(NMHDR* header, LRESULT* result) override;

private:
    I_Gui__DateTimePicker& mOwner;
};

class C_Feme_Datum : public C_DropField,
                     public C_Fe_DelayedRenderDrag,
                     public I_Gui__DateTimePicker,
                     public I_Gui_DropCalendarOwner
{
public:
    C_Feme_Datum(C_Buffer& reader, C_Client__Form* form);

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool SendChangedValue(C_Client__Element* cause, ValueTime time) override;
    bool SaveRestoreValue(bool restore, S_UnsentValue& value) override;
    C_StringU GetText() const override { return mEdit.GetShownText(); }
    void WriteXmlContent(C_XmlString& xml) const override;
    void OnFormatIdChanged() override { ApplyFormat2(); }
    void ApplyFormat2() override;

    // --- I_Gui__DateTimePicker and the calendar's owner ---

    C_Client__Element& GetElement() override { return *this; }
    bool IsEditable() const override { return IsInsideEnabled() && !IsInsideReadOnly(); }
    bool HandleKey(UINT key) override;
    bool HandleCharacter(UINT character) override;
    void NotePress(const POINT& point) override
    {
        if (PrepareDrag(point))
            mEdit.SetCapture(); // the mouse soon leaves such a low field, and its moves must still arrive
    }
    bool TrackPress(UINT keys, const POINT& point) override { return TrackDrag(keys, point); }
    void ForgetPress() override
    {
        if (CWnd::GetCapture() == &mEdit)
            platform::ReleaseCapture();
        ForgetDrag();
    }
    bool GetDragText(C_StringU& text) const override;
    void OnValueCommitted() override
    {
        mCalendar.Close();
        CommitValue();
    }
    void OnDateTyped() override
    {
        StartHoverTimer();
        mCalendar.SelectDate(mEdit.GetValue());
    }
    void OnEditFocus(bool gained, HWND other) override { C_DropField::OnEditFocus(gained, other); }
    const C_LaenderCache_Eintrag& GetCalendarCountry() const override;
    bool BeginsWithSunday() const override { return GetController()->BeginsWeekWithSunday(GetFormatId()); }
    void OnDayChosen(const C_Date& date) override;

protected:
    CWnd* GetDragWindow() const override { return const_cast<C_Fe__DateEdit*>(&mEdit); }
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    CWnd& GetEditWindow() override { return mEdit; }
    bool CreateEdit() override;
    CRect PlaceEdit(const CRect& room) const override;
    int32_t GetArrowWidth() const override { return mEdit.GetArrowWidth(); }
    C_StringU GetTextToFit() override; // a long date, for which there must be room
    int32_t GetFrameHeight() const override { return kFieldFrame; }
    bool HasButton() const override { return mEdit.HasDateFields() && IsEditable(); }
    bool HasHoverLook() const override { return false; }
    void OpenDropDown(bool pressed) override;
    void CloseDropDown() override { mCalendar.Close(); }
    void ApplyStyles(uint32_t oldAttributes) override;
    void OnContextMenu(CWnd* window, CPoint point) override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override
    {
        // The form does not scroll under an open calendar.
        return mCalendar.IsOpen() || C_DropField::OnMouseWheel(flags, delta, point);
    }

private:
    // Both packed. If the pattern shows no time, the time is the one that the server knows.
    std::pair<int32_t, int32_t> GetValueFromControl() const;
    bool WriteChangedValue(C_Buffer& buffer); // false: the server knows the value already
    void CommitValue();                       // sends the value while the field keeps the focus

    C_Fe__DateEdit mEdit{*this};
    C_Gui__DateTimeKalenderControl mCalendar{*this};
    int32_t mLastDate = -1; // the packed date that the server knows
    int32_t mLastTime = 0;
    std::pair<int32_t, int32_t> mLeftValue{-1, 0}; // the value when the focus last left the field
    std::pair<int32_t, int32_t> mEnteredValue;     // the same, or what Enter has completed since: Ctrl+Z shows it
    int32_t mFormatRef = 0;
};

} // namespace client
