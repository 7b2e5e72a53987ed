// Internal: a date whose parts are changed one by one. `typed_date.cpp` reads what the user types, `date_picker.cpp`
// has the messages and the other input, `date_fields.cpp` the positions and appearance of the parts.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/date_picker.h"
#include "platform/controls/typed_date.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace platform {

// The date, and what the user is typing.
struct DateEntry
{
    SYSTEMTIME mDate; // without what he is typing
    bool mbNone = false;
    WORD mWantedDay = 0; // comes back when the user leads the month past a shorter one
    int mCurrent = 0;    // index of the current part; -1: none

    std::u16string mKeys;                     // what he has typed since he began
    int mBegin = 0;                           // the part where he began
    std::optional<TypedDate> mTyped;          // what the keys mean, read anew after each of them
    std::shared_ptr<const DateEntry> mFormer; // comes back with Backspace: the last digit may have been one too many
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
    void Type(char16_t key);
    bool TakeKeyBack(); // false: nothing was typed
    void ReadKeys();
    void Paste(std::u16string_view text);
    SYSTEMTIME GetBefore() const; // what the typed parts go into
    std::u16string WithoutNames(const std::u16string& text) const;
    std::optional<TypedDate> Read(const std::u16string& keys) const; // without a digit: nothing
    void EndEntry();
    void Choose(int part); // makes this part the current one, and ends what was typed
    void ChooseNext(int direction);
    void Step(int key);                         // the arrows up and down, Home and End change the current part
    std::optional<SYSTEMTIME> GetValue() const; // the date as the parent gets it
    std::optional<SYSTEMTIME> GetShown() const; // includes what is not complete yet
    void NotifyChange();

    void SetFormat(std::u16string_view format);
    void LayOut();
    int PartAt(int x) const; // the nearest part that can be changed
    std::u16string TextOf(const DatePart& part, const SYSTEMTIME& date) const;
    std::u16string TextOf(const std::optional<SYSTEMTIME>& date) const;
    void Draw(HDC dc, const RECT& client) override;

    std::u16string mFormat;
    std::vector<DatePart> mParts;
    HWND mArrows = 0;
};

} // namespace platform
