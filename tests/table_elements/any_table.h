// A server with a table or a tree that has any of the looks, columns, cells and styles that a server can ask for, and
// that changes all of them. The same number always gives the same table and the same changes.
#pragma once

#include "sample/box_picture.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/panel.h"
#include "sample/elements/tree.h"
#include "sample/formats.h"
#include "sample/server.h"
#include "tests/dice.h"

#include <map>

namespace sample {

class AnyTable
{
public:
    static constexpr int32_t kForm = 100, kTable = 200;

    explicit AnyTable(uint32_t seed)
        : mDice(seed)
        , mIsLevels(seed % 4 == 1)
        , mIsTree(seed % 4 == 2)
    {
        constexpr int32_t kCounts[] = {0, 1, 3, 7, 12, 40};
        mRows = mDice.Pick(kCounts);
    }

    bool hasElements = true; // in some cells
    bool reportsAll = false; // the server hears of any event, also of those that the client waits for

    Commands Start();
    Update ChangeSomething();

private:
    enum : int32_t { kField = 201, kFirstPanel = 210, kFirstColumn = 220 };
    static constexpr int32_t kPanels = 6, kColumns = 9, kPicture = 900, kWidePicture = 901;
    struct S_Kind;
    static const S_Kind kKinds[];

    void WriteTable(C_Buffer& buffer, Dice dice, int32_t rows, const std::vector<int32_t>& selected) const;
    Element MakeTable();
    Element MakePanel(int32_t number);
    Update ChangeWholeTable(int what);
    Update ChangeColumns(int32_t id, int what);
    Look<Element> AnyTableLook();
    Look<Element> AnyColumnLook(bool fitsContent);
    Element MakeColumn(int32_t id);
    S_Change ChangeTable();
    S_Change ChangeColumn(int32_t id);
    void WriteAllNodes(C_Buffer& buffer, Dice& dice) const;

    Dice mDice;
    const bool mIsLevels;
    const bool mIsTree;
    int32_t mRows = 0;
    std::map<int32_t, const S_Kind*> mShown; // the columns that are there
};

} // namespace sample
