// How single cells and rows of a table look, as the server sends it: for each row entries by column, each with colours,
// font, borders, a tip, elements shown in the cell. Whatever an entry leaves open is inherited from its row.
#pragma once

#include "base/records/difference_arrays.h"

#include <array>
#include <map>
#include <memory>
#include <set>

namespace client {

class C_FLib__WSTI
{
public:
    static constexpr int32_t kInherits = -2;
    static constexpr int32_t kWholeRow = -1; // the key of the entry that holds for every cell of a row

    // What an entry brings. A switch has a value, says whether it is given, and whether it was changed by hand.
    enum Flag : uint32_t {
        kReadOnly = 0x1,
        kFixedRow = 0x2,
        kDisabled = 0x4,
        kContentHidden = 0x8,
        kWithoutContent = 0x10,
        kSwitch6 = 0x20, // servers send it beside kDisabled; nothing here depends on it
        kHasNodeImages = 0x40,
        kNodeImagesChanged = 0x80,
        kReadOnlyChanged = 0x100,
        kFixedRowChanged = 0x200,
        kTextFlag = 0x400,
        kReadOnlyDefined = 0x800,
        kFixedRowDefined = 0x1000,
        kTextColourChanged = 0x2000,
        kBackColourChanged = 0x4000,
        kWideTextChanged = 0x8000,
        kFormatChanged = 0x10000,
        kTextChanged = 0x20000,
        kBordersChanged = 0x40000,
        kDisabledDefined = 0x100000,
        kDisabledChanged = 0x200000,
        kHasTextColour = 0x400000,
        kHasBackColour = 0x800000,
        kHasFont = 0x1000000,
        kHasFormat = 0x2000000,
        kHasText = 0x4000000,
        kHasBorders = 0x8000000,
        kHasElements = 0x10000000,
        kContentHiddenDefined = 0x20000000, // also for kWithoutContent
        kContentHiddenChanged = 0x40000000, // also for kWithoutContent
    };

    // The box around a node and all below it.
    struct S_TreeNodeImages
    {
        int32_t background = static_cast<int32_t>(0xFC000000);
        int32_t frameColour = 0;
        int32_t frameWidth = 1;
        int32_t spacing = 0;
    };

    // A colour each, with the line's width in bits 24 to 27, or 16 to 19 of system colours.
    using Borders = std::array<int32_t, 4>;

    // One entry. The getters ask the entry of the whole row, if there is one, for what this one leaves open; -1:
    // neither of them says anything.
    class C_FLib__WSTIData
    {
    public:
        int32_t GetTextColor(const C_FLib__WSTIData* row) const { return Find(row, &C_FLib__WSTIData::textColour); }
        int32_t GetBackColor(const C_FLib__WSTIData* row) const { return Find(row, &C_FLib__WSTIData::backColour); }
        int32_t GetFontId(const C_FLib__WSTIData* row) const { return Find(row, &C_FLib__WSTIData::fontId); }
        int32_t GetFormatId(const C_FLib__WSTIData* row) const { return Find(row, &C_FLib__WSTIData::formatId); }
        int32_t GetElementId(size_t which, const C_FLib__WSTIData* row) const
        {
            if (elementIds[which] != kInherits)
                return elementIds[which];
            return row && row->elementIds[which] != kInherits ? row->elementIds[which] : -1;
        }
        const Borders* GetBorders(const C_FLib__WSTIData* row) const;
        C_StringU GetText(const C_FLib__WSTIData* row) const;
        bool Has(uint32_t bits) const { return flags & bits; }
        bool IsEmpty() const;

        int32_t textColour = kInherits;
        int32_t backColour = kInherits;
        uint32_t flags = 0;
        int16_t formatId = kInherits;
        int16_t fontId = kInherits;
        int32_t elementIds[2] = {kInherits, kInherits}; // while the node of the row is open, and closed
        C_MultiString text;
        C_StringU wideText; // set only in entries that were put together by hand
        std::unique_ptr<Borders> borders;
        std::unique_ptr<S_TreeNodeImages> nodeImages;

    private:
        template <class Value> int32_t Find(const C_FLib__WSTIData* row, Value C_FLib__WSTIData::*value) const
        {
            if (this->*value != kInherits)
                return this->*value;
            return row && row->*value != kInherits ? row->*value : -1;
        }
    };

    class C_FLib__WSTIRow
    {
    public:
        void Read(C_Buffer& reader, int32_t protocol);
        C_FLib__WSTIData& GetEntry(int32_t key) { return entries[key]; } // makes a new entry if there is none
        const C_FLib__WSTIData* FindEntry(int32_t key) const;
        bool IsEmpty() const;

        std::map<int32_t, C_FLib__WSTIData> entries; // the entries by column
        int32_t fixedHeight = -1;                    // -1: as high as its content
        bool isChanged = false;
    };

    using Rows = std::map<int32_t, C_FLib__WSTIRow>; // the rows by the server's row id

    // Returns true if there is something to apply.
    bool Read(C_Buffer& reader, int32_t protocol);

    const Rows& GetStyleRows() const { return mRows; }
    const C_FLib__WSTIRow* GetRow(int32_t row) const;
    // The entry of a cell, or else that of its row.
    const C_FLib__WSTIData* FindEntry(int32_t key, int32_t row) const;
    const C_LongDifferenceArray& GetRowFlags() const { return mRowFlags; } // flags by server row; bit 0: hidden

    // What the last record took away; each read forgets it.
    bool WasReset() const { return mbReset; }
    const std::set<int32_t>& GetDroppedRows() const { return mDroppedRows; }

    // --- Building styles by hand; columns by key, rows by id ---

    enum class Boolean { ReadOnly, FixedRow, Disabled, ContentHidden, WithoutContent, Switch6 };
    void SetTextColor(int32_t key, int32_t row, int32_t colour);
    void SetBackColor(int32_t key, int32_t row, int32_t colour);
    void SetFormatId(int32_t key, int32_t row, int16_t id);
    void SetWideText(int32_t key, int32_t row, const C_StringU& text);
    void SetBoolean(Boolean which, int32_t key, int32_t row, bool on);
    void SetRowValue(int32_t row, int32_t value);
    void SetText(int32_t key, int32_t row, const C_MultiString& text, bool flag);
    void SetBorder(int32_t key, int32_t row, size_t side, uint32_t colour, uint32_t width);
    void SetElementIds(int32_t key, int32_t row, int32_t ofOpen, int32_t ofClosed);
    void SetTreeNodeImages(int32_t key, int32_t row, const S_TreeNodeImages& images);
    bool GetEntryText(int32_t key, int32_t row, C_MultiString& text, bool& flag) const; // false: there is no entry

    void ClearTextColors();
    void ClearBackColors();
    void ClearFormatIds();
    void ClearWideTexts();
    void ClearTexts();
    void ClearEntryText(int32_t key, int32_t row);
    void ClearBorders();
    void ClearTreeNodeImages();
    void ClearAll();
    void DropRow(int32_t row);
    bool IsChanged() const { return mbChanged; }

private:
    C_FLib__WSTIData& Touch(int32_t key, int32_t row);
    template <class Clear> void ClearEntries(bool dropsEmptyRows, Clear clear);

    Rows mRows;
    std::set<int32_t> mDroppedRows;
    C_LongDifferenceArray mRowFlags;
    bool mbReset = false;
    bool mbChanged = false;
};

} // namespace client
