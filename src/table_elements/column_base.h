// What columns of all kinds of tables have in common: their record, and the values of their cells by server row. Those
// travel as arrays of which only the changed entries come; the cells of the table are a view of them.
#pragma once

#include "table/column_kinds.h"

#include "base/records/archived_values.h"
#include "base/records/received_texts.h"

namespace client {

struct S_CellLook // -1 in a field: as in the column
{
    int32_t textColour;
    int32_t backColour;
    int32_t fontId;
    int32_t formatId;
};

class C_Feme_SpalteBase
{
public:
    // The fields of the record behind those of the element.
    struct S_CreationFields
    {
        int32_t position = -1; // the place among the columns; -1: the last
        int32_t type = 0;
        int32_t textFormat = 0;
        int32_t lineColours[2] = {-1, -1};
        int32_t lookColour = -1;
        int32_t options = 7;
        int32_t margins[4] = {0, 0, 0, 0};
        uint32_t groups = 0;
    };

    enum ColumnGroup : uint32_t {
        kCaptionGroup = 0x10000,
        kCaptionImageGroup = 0x20000,
        kTwoCaptionsGroup = 0x40000,
        kItemsGroup = 0x80000,
        kExtraValueGroup = 0x100000,
        kFlagByteGroup = 0x200000,
        kNumberGroup = 0x400000,
        kTextGroup = 0x800000,
        kLongGroup = 0x1000000,
        kCellStyleGroup = 0x8000000,
        kRefreshGroup = 0x10000000, // the cells make their texts again
        kStyleSheetGroup = 0x20000000,
        kCellTypeGroup = 0x40000000,
        kValueGroups = kFlagByteGroup | kNumberGroup | kTextGroup | kLongGroup,
    };

    const S_ColumnKind& GetColumnKind() const { return *mKind; }
    int32_t GetRowCount() const { return mFlagBytes.GetCount(); }
    const C_FLib__StyleSheet& GetStyleSheet() const { return mStyleSheet; }
    const C_DoubleDifferenceArray& GetNumbers() const { return mNumbers; }
    C_StringU GetServerText(int32_t row) const { return mTexts.GetAt(row); }

protected:
    // `optionsInRect`: older servers send the options as the height of the element's rectangle.
    S_CreationFields ReadCreationFields(C_Buffer& reader, int32_t protocol, int32_t optionsInRect);
    void ReadColumnGroups(C_Buffer& reader, uint32_t groups, int32_t protocol);

    int32_t mColumnType = 0; // the number of the kind, as the server gave it
    const S_ColumnKind* mKind = &FindColumnKind(0);
    int32_t mOptions = 7;
    C_StringU mCaption;
    C_StringU mUpperCaption;
    C_StringU mLowerCaption;
    int32_t mCaptionImages[3] = {-1, -1, -1};
    C_StringU mItems; // the entries of a list, one on each line

    C_UCharDifferenceArray mFlagBytes; // bit 0: read-only; 6 and 7: what a check box shows
    C_IntDifferenceArray mExtraValues;
    C_DoubleDifferenceArray mNumbers;
    C_ReceivedTexts mTexts;
    C_LongDifferenceArray mLongs; // images, or levels and flags of tree nodes
    C_IntDifferenceArray mCellTypes;
    C_LongDifferenceArrayDME mTextColours;
    C_LongDifferenceArrayDME mBackColours;
    C_UShortDifferenceArray mFontIds;
    C_UShortDifferenceArray mFormatIds;
    C_FLib__StyleSheet mStyleSheet;
};

} // namespace client
