// Internal: a date whose parts are changed one by one. `date_picker.cpp` has the messages and the input,
// `date_fields.cpp` the values, positions and appearance of the parts.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/date_picker.h"

#include <functional>
#include <optional>
#include <vector>

namespace platform {

// The date, and what the user has typed of its current part.
struct DateEntry
{
    int mCurrent = -1; // index of the current part; -1: none
    SYSTEMTIME mDate;
    int mWantedDay = 1; // the chosen day, which is kept while a shorter month is selected
    bool mbNone = false;
    int mTyped = 0;
    int mTypedDigits = 0;
    bool mbSeparates = false; // the user types separators; then "2030" can be typed where two digits are shown
    bool mbMovedOn = false;   // the last digit completed its part, and the next part became the current one
    // Digits behind the date are a time or a remark that the field has no place for. They change nothing, as those
    // behind a number that made the text no date.
    enum class End { Open, LastPartComplete, Behind, NoDate } mEnd = End::Open;

    // The digits since the last separator, which may have filled several parts, and the part where they began.
    int mNumber = 0;
    int mNumberDigits = 0;
    int mNumberField = 0;
    int mFirst = -1;                   // the part where the user began to type a date; -1: he does not type
    std::optional<SYSTEMTIME> mBefore; // the date when he began, if there was one
    std::u16string mKeys;              // what he has typed since
};

class DatePickerControl : public Control, private DateEntry
{
public:
    explicit DatePickerControl(HWND window);

private:
    enum class Kind { Text, Day, Month, Year, Hour12, Hour24, Minute, Second, OfParent };
    struct Field
    {
        Kind kind = Kind::Text;
        int repeats = 1;
        std::u16string text; // the letters of the format, or the literal text
        int left = 0;
        int right = 0;

        bool CanChange() const { return kind != Kind::Text && kind != Kind::OfParent; }
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL SetDate(DWORD flag, const SYSTEMTIME* date);
    std::function<void()> FindWayBack();
    void OnKey(int key);
    void OnCharacter(char16_t character);
    void OnSeparator(char16_t character);
    void Choose(int field); // makes this part the current one
    void ChooseNext(int direction);
    int NextChangeable(int field) const; // -1: there is no further part
    int FirstOfWhole(int field) const;   // the first part of the date, or of the time
    int FindOtherBegin(char16_t separator) const;
    bool IsWholeDate(std::u16string_view digits) const;
    void TypeAnew(int begin); // takes the typed keys as those of this part and the next ones
    void GoBack(int field);   // to the former date, to type this part of it
    // Nothing when there is no such day, month or hour.
    std::optional<int> ToValue(int field, int number, int digits) const;
    bool IsNumberPossible() const;
    bool EndNumber(); // false: it can't be part of the date, and the former date is back
    int EndDate();    // what the user types next is another date; returns the part where this one began, or -1
    // Takes the typed value; false: it does not exist, and the old value stays.
    bool FinishTyping();
    SYSTEMTIME GetDateAsTyped();          // includes the typed digits without ending the typing
    std::optional<SYSTEMTIME> GetValue(); // the date as the parent gets it
    void Change(int value);               // changes the current part and notifies the parent
    void NotifyChange();
    void Step(int direction);

    void SetFormat(std::u16string_view format);
    void LayOut();
    int FieldAt(int x) const; // the nearest part that can be changed
    int ValueOf(const Field& field) const;
    void SetValue(const Field& field, int value);
    std::pair<int, int> LimitsOf(const Field& field) const;
    static int Digits(const Field& field) { return field.kind == Kind::Year && field.repeats > 2 ? 4 : 2; }
    std::u16string TextOf(const Field& field, bool current) const;
    std::u16string ShownText();
    std::u16string TextOf(const SYSTEMTIME& date);
    int DaysInMonth() const;

    void Draw(HDC dc, const RECT& client) override;

    std::u16string mFormat;
    std::vector<Field> mFields;
    HWND mArrows = 0;
};

} // namespace platform
