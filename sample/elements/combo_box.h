// Fields with a list that drops down: texts, numbers, amounts of money, dates.
#pragma once

#include "sample/element.h"
#include "sample/lists.h"
#include "sample/scale.h"

#include "base/values/date.h"

namespace sample {

// Kind is the derived class itself, so that Rows and the calls of ElementOf return it and can be
// chained in any order.
template <class Kind> class ComboBoxOf : public ElementOf<Kind>
{
public:
    static constexpr Look<Kind> kCentred{0x40}, kRight{0x80};
    static constexpr Look<Kind> kListOnly{0x1000}; // the user can only choose from the list, not type
    static constexpr Look<Kind> kServerMenu{0x2000};
    // All combo boxes are kVerticallyCentred by default.
    static constexpr Look<Kind> kVerticallyCentred{0x40000}, kAtBottom{0x80000};

    // Call it before the combo box is converted to an Element, which keeps a copy and does not see
    // later changes.
    Kind& Rows(int32_t count) // the number of rows that the open list shows without scrolling
    {
        mRows = count;
        return static_cast<Kind&>(*this);
    }

protected:
    ComboBoxOf(int32_t id, uint16_t type)
        : ElementOf<Kind>(id, type)
    {
        // Framed also sets the flag that GetFocusBack looks at. After With(kFramed), which removes
        // that flag, the combo box is written without a background colour for the focus.
        this->Framed().With(kVerticallyCentred);
    }
    // Rows are a count and stay as they are; only the 4 is a measure that follows the scale.
    void WriteSizes(C_Buffer& buffer) const { WriteInt32s(buffer, {mRows, Scaled(4), 0, 0, 0}); }

    int32_t mRows = 7;
};

class TextCombo : public ComboBoxOf<TextCombo>
{
public:
    // Element finds this table by its name, kEvents. Under another name it would still compile,
    // but the element would have no event fields.
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "t", Happening::Value},
                                                {client::COM_SelectTrigger, "i entry:i", Happening::Value}};

    TextCombo(int32_t id, std::vector<std::string> entries, std::string_view value = {}, int32_t formatId = kNone)
        : ComboBoxOf(id, client::COM_CreateMaskEditComboBox)
        , mEntries(std::move(entries))
        , mValue(value)
        , mFormatId(formatId)
    {
    }

    // Found by name in the constructor of Element, like kEvents, and stored in the element's news.
    S_Shared GetShared() const { return {mEntries}; }
    // Runs when the element is written, on the copy that Element holds. The order of the calls is
    // the format.
    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteSizes(buffer);
        buffer.WriteInt32(mFormatId);
        WriteText(buffer, mValue);
        // Colours while it has the focus, picture of the button.
        WriteInt32s(buffer, {kNone, this->GetFocusBack(), kNone});
        WriteNumbers(buffer, {});
        WriteTexts(buffer, mEntries);
    }

    static S_Change Value(std::string_view value)
    {
        // The text is copied because the function runs later, when the characters behind the view
        // may be gone.
        return {0x20000, [text = std::string(value)](C_Buffer& buffer) { WriteText(buffer, text); }, {.isValue = true}};
    }
    static S_Change Entries(std::vector<std::string> entries)
    {
        // The entries go in twice: one copy for the buffer, and one as the shared texts, to match
        // what GetShared gave for the first list.
        return {0x10000000, [entries](C_Buffer& buffer) { WriteTexts(buffer, entries); }, {entries}};
    }

private:
    std::vector<std::string> mEntries;
    std::string mValue;
    int32_t mFormatId;
};

// The base of combo boxes for numbers, amounts and dates, whose values all travel as doubles.
class NumberCombo : public ComboBoxOf<NumberCombo>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "d", Happening::Value},
                                                {client::COM_SelectTrigger, "i entry:i", Happening::Value}};

    NumberCombo(int32_t id, std::vector<double> entries, double value, int32_t formatId)
        : NumberCombo(id, client::COM_CreateNumEditComboBox, std::move(entries), value, formatId)
    {
    }
    static NumberCombo OfAmounts(int32_t id, std::vector<double> entries, double value, int32_t formatId)
    {
        // The braces call the private constructor, the only one that takes a type.
        return {id, client::COM_CreateCurrencyComboBox, std::move(entries), value, formatId};
    }
    static NumberCombo OfDates(int32_t id, const std::vector<client::C_Date>& entries, const client::C_Date& value,
                               int32_t formatId)
    {
        // Dates become doubles here, so the rest of the class handles them like numbers; only the
        // type still tells them apart.
        return {id, client::COM_CreateDateComboBox, Pack(entries), PackDate(client::C_DateTime(value)), formatId};
    }

    static S_Change Value(double value)
    {
        return {0x10000, [value](C_Buffer& buffer) { buffer.WriteDouble(value); }};
    }
    static S_Change Value(const client::C_Date& value) { return Value(PackDate(client::C_DateTime(value))); }
    static S_Change Entries(std::vector<double> entries)
    {
        // The shared texts are made from the same numbers that are written, so both lists have the
        // same length and order.
        return {0x10000000, [entries](C_Buffer& buffer) { WriteDoubles(buffer, entries); }, {TextsOf(entries)}};
    }
    static S_Change Entries(const std::vector<client::C_Date>& entries) { return Entries(Pack(entries)); }

    S_Shared GetShared() const { return {TextsOf(mEntries)}; }
    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteSizes(buffer);
        buffer.WriteInt32(mFormatId);
        buffer.WriteDouble(mValue);
        // Records of date combos do not have this field. Writing it for them would shift
        // everything that follows.
        if (GetType() != client::COM_CreateDateComboBox)
            WriteText(buffer, ""); // texts that replace the numbers
        // Colours while it has the focus, picture of the button.
        WriteInt32s(buffer, {kNone, this->GetFocusBack(), kNone});
        WriteNumbers(buffer, {});
        WriteDoubles(buffer, mEntries);
        WriteText(buffer, ""); // the text of an empty entry
    }

private:
    // Entry i of the result belongs to number i; equal numbers are kept, since dropping one would
    // shift the indexes behind it.
    static std::vector<std::string> TextsOf(const std::vector<double>& numbers)
    {
        std::vector<std::string> texts;
        for (const double number : numbers)
            texts.push_back(TextOf(number));
        return texts;
    }
    static std::vector<double> Pack(const std::vector<client::C_Date>& dates)
    {
        std::vector<double> numbers;
        for (const client::C_Date& date : dates)
            numbers.push_back(PackDate(client::C_DateTime(date)));
        return numbers;
    }
    // Private, so that a type can come only from the public constructor, OfAmounts or OfDates.
    // WriteOwnFields relies on it to choose the fields.
    NumberCombo(int32_t id, uint16_t type, std::vector<double> entries, double value, int32_t formatId)
        : ComboBoxOf(id, type)
        , mEntries(std::move(entries))
        , mValue(value)
        , mFormatId(formatId)
    {
    }

    std::vector<double> mEntries;
    double mValue;
    int32_t mFormatId;
};

} // namespace sample
