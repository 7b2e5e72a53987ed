// Inside of this folder: a date whose parts are changed one by one. `date_picker.cpp` has messages and input,
// `date_fields.cpp` the parts: what they are worth, where they stand and how they look.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/date_picker.h"

#include <functional>
#include <optional>
#include <vector>

namespace platform {

// The date, and how far somebody has come in typing it.
struct DateEntry
{
    int mCurrent = -1; // the part
    SYSTEMTIME mDate;
    int mWantedDay = 1; // 31 survives the way through a shorter month
    bool mbNone = false;
    int mTyped = 0;
    int mTypedDigits = 0;
    bool mbSeparates = false; // whoever types separators also types "2030" where two digits are shown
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
        std::u16string text; // the letters that the format had, or the text itself
        int left = 0;
        int right = 0;

        bool CanChange() const { return kind != Kind::Text && kind != Kind::OfParent; }
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL SetDate(DWORD flag, const SYSTEMTIME* date);
    std::function<void()> FindWayBack();
    void OnKey(int key);
    void OnCharacter(char16_t character);
    void OnSeparator();
    void Choose(int field); // makes it the current one
    void ChooseNext(int direction);
    int NextChangeable(int field) const;      // -1: this one is the last
    std::optional<int> GetTypedValue() const; // nothing: no such day, month or hour
    bool FinishTyping();                      // false: the same; what stood there stays
    SYSTEMTIME GetDateAsTyped();              // without an end of typing: the next digit still joins the last one
    SYSTEMTIME GetValue();                    // which the parent hears
    void Change(int value);                   // of the current field; tells the parent
    void Step(int direction);

    void SetFormat(std::u16string_view format);
    void LayOut();
    int FieldAt(int x) const; // the nearest one that can be changed
    int ValueOf(const Field& field) const;
    void SetValue(const Field& field, int value);
    std::pair<int, int> LimitsOf(const Field& field) const;
    static int Digits(const Field& field) { return field.kind == Kind::Year && field.repeats > 2 ? 4 : 2; }
    std::u16string TextOf(const Field& field, bool current) const;
    std::u16string ShownText();
    int DaysInMonth() const;

    void Draw(HDC dc, const RECT& client) override;

    std::u16string mFormat;
    std::vector<Field> mFields;
    HWND mArrows = 0;
};

} // namespace platform
