// The cells of a table. A cell holds a value and how it looks; the stamp of its column makes the text that is shown,
// paints and edits it. What only few cells have lies in a record beside them, so that large tables stay small.
#pragma once

#include "base/text/string_u.h"

#include "platform/draw/text.h"

#include <array>
#include <memory>
#include <optional>

namespace client {

class C_Gui_Table;
class C_Gui_TabColumn;
class C_Gui_TabStamp;

inline constexpr COLORREF kUnsetColour = 0xFC000000;
inline constexpr COLORREF kDefaultColour = 0xFFFFFFFF;
constexpr bool IsPlainRgb(COLORREF colour)
{
    return colour < 0x1000000;
}

inline constexpr uint16_t kNoTableFont = 0xFFFF;

// How a cell, a row, or everything in a table looks. Whatever is not set comes from the next larger part.
struct S_TabCellStyle
{
    struct S_Border
    {
        COLORREF colour = kUnsetColour;
        int32_t width = 1;
    };
    using Borders = std::array<S_Border, 4>; // top, left, right, bottom

    // Colour words with the width in the top byte, or in bits 16 to 19 of system colours. Null: no borders.
    void SetBorders(const int32_t* words);

    COLORREF textColour = kDefaultColour;
    COLORREF backColour = kDefaultColour;
    COLORREF thirdColour = kDefaultColour; // this and the next two are only kept for the element
    COLORREF fourthColour = kDefaultColour;
    C_StringU text;
    int32_t hoverImageId = 0; // the image that an image cell shows under the mouse
    uint16_t fontId = kNoTableFont;
    uint16_t formatId = 0xFFFF; // the country whose formats the cell uses
    int32_t formatRef = 0;      // chooses a format; -1: a number that is not shown
    std::unique_ptr<Borders> borders;
};

class C_Gui_TabField
{
public:
    enum class Kind : uint8_t { Plain, Number, Currency, Date, Text, TreeNode };

    enum Flag : uint16_t {
        kReadOnly = 0x1,
        kButtonPressed = 0x2,
        kSunken = 0x4,
        kFixedRow = 0x8, // the row of the cell stays at the top
        kFramed = 0x10,
        kExplicitText = 0x20, // a text is shown in place of the number
        kGroupStart = 0x40,   // the first of equal values that are shown as one cell; always with kGrouped
        kGroupCollapsed = 0x80,
        kGrouped = 0x100,
        kDisabled = 0x400,
        kContentHidden = 0x800,
        kRequired = 0x1000, // the user cannot empty the cell
    };

    explicit C_Gui_TabField(C_Gui_Table& table)
        : C_Gui_TabField(table, Kind::Plain)
    {
    }
    virtual ~C_Gui_TabField();
    C_Gui_TabField(const C_Gui_TabField&) = delete;
    C_Gui_TabField& operator=(const C_Gui_TabField&) = delete;

    C_Gui_Table& GetTable() const { return mTable; }
    Kind GetKind() const { return mKind; }
    int32_t GetRow() const { return mRow; } // -1: in no table yet
    int32_t GetColumn() const { return mColumn; }
    void SetPlace(int32_t column, int32_t row)
    {
        mColumn = static_cast<int16_t>(column);
        mRow = row;
    }
    C_Gui_TabStamp* GetStamp() const;

    bool Has(int32_t flags) const { return mFlags & flags; }
    int32_t GetFlags() const { return mFlags; }
    void SetFlag(Flag flag, bool on);

    // --- Text ---

    const C_StringU& GetText(); // the text as it is shown; made at the first call
    bool HasText() const { return mbTextMade; }
    bool IsSecret() const;   // its format is that of passwords
    C_StringU GetSeenText(); // what others may read: of a secret only its length
    // `convert`: "^n" is a new line. `required`: see kRequired.
    virtual void SetText(const C_StringU& text, bool required = false, bool convert = false);
    void DiscardText();              // the text is made anew, and the cell is measured again
    virtual void InvalidateText() {} // called after a change of the format

    // --- Looks; setters answer whether a style of the cell holds the value now ---

    const S_TabCellStyle* GetStyle() const { return mExtras && mExtras->hasStyle ? &mExtras->style : nullptr; }
    S_TabCellStyle& EnsureStyle();
    bool SetFontId(uint16_t id);
    bool SetFormatId(uint16_t id);
    virtual bool SetFormatRef(int32_t reference); // returns true if the reference has changed
    void SetColours(COLORREF text, COLORREF back);
    uint16_t GetFormatId() const; // the cell's own id, or that of the column
    int32_t GetFormatRef() const { return GetStyle() ? GetStyle()->formatRef : 0; }

    int32_t GetExtraBottomSpace() const; // the extra space under the cell's row
    // What the cell is, in columns without a type of their own; 0: nothing.
    int32_t GetCellType() const { return mExtras ? mExtras->cellType : 0; }
    void SetCellType(int32_t type) { EnsureExtras().cellType = type; }

    // --- An element of the form in place of the content: one while the row is open, one while it is closed ---

    int32_t GetEmbeddedElementId(bool expanded) const { return mExtras ? mExtras->elementIds[expanded ? 0 : 1] : -1; }
    int32_t GetStateElementId() const;
    bool HasEmbeddedElements() const { return GetEmbeddedElementId(true) >= 0 || GetEmbeddedElementId(false) >= 0; }
    void SetExpandedElementId(int32_t id) { SetElementId(0, id); }
    void SetCollapsedElementId(int32_t id) { SetElementId(1, id); }
    void RememberElementWindow(HWND window) { EnsureExtras().elementWindow = window; }

    virtual bool HasDatePart() const { return true; }
    virtual void GetExpanded(bool& /*expanded*/) const {} // only tree nodes set the value

    // Loads the text into the processor's cache before it is needed.
    void FetchText() const
    {
        const void* body; // the string consists of this pointer
        static_assert(sizeof mText == sizeof body);
        std::memcpy(&body, static_cast<const void*>(&mText), sizeof body);
        __builtin_prefetch(body);
    }

protected:
    C_Gui_TabField(C_Gui_Table& table, Kind kind)
        : mTable(table)
        , mKind(kind)
    {
    }

    // Keeps the text that is shown.
    void StoreText(const C_StringU& text);

private:
    struct S_Extras
    {
        S_TabCellStyle style;
        bool hasStyle = false;
        int32_t cellType = 0;
        int32_t elementIds[2] = {-1, -1};
        HWND elementWindow = 0;
    };
    S_Extras& EnsureExtras();
    void SetElementId(int32_t which, int32_t id);
    void MeasureRowAlone(); // its height may differ from that of the other rows now

    C_Gui_Table& mTable;
    C_StringU mText;
    std::unique_ptr<S_Extras> mExtras;
    int32_t mRow = -1;
    int16_t mColumn = -1;
    uint16_t mFlags = 0;
    const Kind mKind;
    bool mbTextMade = false;
};

// Texts, with or without a mask. The text that is shown is the value itself.
class C_Gui_TabFieldMask : public C_Gui_TabField
{
public:
    explicit C_Gui_TabFieldMask(C_Gui_Table& table)
        : C_Gui_TabField(table, Kind::Text)
    {
    }

    const C_StringU& GetRawText() const;
    void SetText(const C_StringU& text, bool required = false, bool convert = false) override;
};

// What is a number: numbers themselves, amounts of money, dates, images by their ids. NaN is the empty value.
class C_Gui_TabFieldValue : public C_Gui_TabField
{
public:
    double GetValue() const { return mValue; }
    void SetValue(double value);
    void InvalidateText() override { DiscardText(); }

protected:
    C_Gui_TabFieldValue(C_Gui_Table& table, Kind kind, double value = 0)
        : C_Gui_TabField(table, kind)
        , mValue(value)
    {
    }

private:
    double mValue;
};

class C_Gui_TabFieldNum : public C_Gui_TabFieldValue
{
public:
    explicit C_Gui_TabFieldNum(C_Gui_Table& table)
        : C_Gui_TabFieldValue(table, Kind::Number)
    {
    }

    // Shows the text in place of the number until the value changes. An empty text shows the number again. While a cell
    // has such a text, its column is sorted by texts.
    void SetText(const C_StringU& text, bool required = false, bool convert = false) override;
    void InvalidateText() override;
};

class C_Gui_TabFieldCurrency : public C_Gui_TabFieldValue
{
public:
    explicit C_Gui_TabFieldCurrency(C_Gui_Table& table)
        : C_Gui_TabFieldValue(table, Kind::Currency)
    {
    }
};

// The value is a packed date with the time behind the point, as C_DateTime has it.
class C_Gui_TabFieldDatum : public C_Gui_TabFieldValue
{
public:
    explicit C_Gui_TabFieldDatum(C_Gui_Table& table);

    double GetDate() const { return GetValue(); }
    void SetDate(double value) { SetValue(value); }
    double GetSortKey() const; // days, with the time behind the point; NaN for an empty date
    bool SetFormatRef(int32_t reference) override;
    bool HasDatePart() const override { return mbDatePart; }

private:
    bool mbDatePart = true;
};

std::unique_ptr<C_Gui_TabField> MakeCell(C_Gui_Table& table, C_Gui_TabField::Kind kind);

// The cell as that kind; null when it is another, or none.
inline C_Gui_TabFieldMask* AsTextCell(C_Gui_TabField* cell)
{
    return cell && cell->GetKind() == C_Gui_TabField::Kind::Text ? static_cast<C_Gui_TabFieldMask*>(cell) : nullptr;
}
inline C_Gui_TabFieldValue* AsValueCell(C_Gui_TabField* cell)
{
    using Kind = C_Gui_TabField::Kind;
    const Kind kind = cell ? cell->GetKind() : Kind::Plain;
    return kind == Kind::Number || kind == Kind::Currency || kind == Kind::Date
               ? static_cast<C_Gui_TabFieldValue*>(cell)
               : nullptr;
}
inline C_Gui_TabFieldNum* AsNumberCell(C_Gui_TabField* cell)
{
    return cell && cell->GetKind() == C_Gui_TabField::Kind::Number ? static_cast<C_Gui_TabFieldNum*>(cell) : nullptr;
}
inline C_Gui_TabFieldCurrency* AsCurrencyCell(C_Gui_TabField* cell)
{
    return cell && cell->GetKind() == C_Gui_TabField::Kind::Currency ? static_cast<C_Gui_TabFieldCurrency*>(cell)
                                                                     : nullptr;
}
inline C_Gui_TabFieldDatum* AsDateCell(C_Gui_TabField* cell)
{
    return cell && cell->GetKind() == C_Gui_TabField::Kind::Date ? static_cast<C_Gui_TabFieldDatum*>(cell) : nullptr;
}

} // namespace client
