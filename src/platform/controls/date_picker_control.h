// Internal: a date whose parts are changed one by one. `typed_date.cpp` reads what the user types, `date_picker.cpp`
// has the messages and the other input, `date_fields.cpp` the positions and appearance of the parts.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/date_picker.h"
#include "platform/controls/typed_date.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace platform {

// What the user is typing.
struct DateEntry
{
    std::optional<SYSTEMTIME> mWrong; // is shown until he has corrected it, as the 31st of April
    WORD mWantedDay = 0;              // comes back when he leads the month past a shorter one
    int mCurrent = 0;                 // index of the current part; -1: none

    std::u16string mKeys;            // what he has typed since he began
    int mBegin = 0;                  // the part where he began
    SYSTEMTIME mBefore;              // what he saw when he began; the typed parts go into it
    std::optional<TypedDate> mTyped; // what the keys mean, read anew after each of them
};

class DatePickerControl : public Control, private DateEntry
{
public:
    explicit DatePickerControl(HWND window);

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL SetDate(DWORD flag, const SYSTEMTIME* date);
    std::function<void()> FindWayBack();
    void OnKey(int key);
    void SetKeys(const std::u16string& keys);
    void Paste(std::u16string_view text);
    void Take(const SYSTEMTIME& date); // counts only if it exists
    SYSTEMTIME GetBefore() const;
    SYSTEMTIME GetStart() const; // the same for arrows
    std::u16string WithoutNames(std::u16string_view text) const;
    void EndEntry();
    void Choose(int part); // makes this part the current one, and ends what was typed
    void ChooseNext(int direction);
    void Step(int key); // the arrows up and down, Home and End change the current part
    std::optional<SYSTEMTIME> GetFormer() const { return mbNone ? std::nullopt : std::optional(mDate); }
    std::optional<SYSTEMTIME> GetValue() const; // the date as the parent gets it
    std::optional<SYSTEMTIME> GetShown() const
    {
        if (mTyped)
            return mTyped->date;
        return mWrong ? mWrong : GetValue();
    }
    void NotifyChange();

    void SetFormat(std::u16string_view format);
    void LayOut();
    int PartAt(int x) const; // the nearest part that can be changed
    std::u16string TextOf(const DatePart& part, const SYSTEMTIME& date) const;
    std::u16string TextOf(const std::optional<SYSTEMTIME>& date) const;
    // Twelve months have all names of a part, also those of weekdays.
    std::u16string NameOf(const DatePart& part, WORD month) const
    {
        return TextOf(part, {2024, month, 0, 1, static_cast<WORD>(month * 2 - 1), 0, 0, 0});
    }
    // The keys are no date: the user sees them as they are.
    bool IsRefused() const { return !mTyped && !mKeys.empty(); }
    std::u16string GetText() const { return IsRefused() ? mKeys : TextOf(GetShown()); }
    void Draw(HDC dc, const RECT& client) override;

    SYSTEMTIME mDate; // counts, without what the user is typing
    bool mbNone = false;
    std::u16string mFormat;
    std::vector<DatePart> mParts;
    HWND mArrows = 0;
};

} // namespace platform
