// The nodes of a tree as the server sends them: one record for the whole tree, in which each node says what changed of
// it and names its children by their keys. A node that is named again stays the same, wherever it moves.
#pragma once

#include "base/records/buffer.h"
#include "base/records/containers.h"
#include "base/records/rare_list.h"

#include <cmath>
#include <limits>
#include <memory>
#include <vector>

namespace client {

// What a record says about the look of a node or a cell; kUnchanged leaves it alone.
struct S_NodeLook
{
    static constexpr int32_t kUnchanged = -2;

    void Read(C_Buffer& reader, int32_t protocol);

    int32_t fontId = -1;
    int32_t formatId = -1;
    int32_t textColour = -1;
    int32_t backColour = -1;
};

// A cell beside the node, in one of the other columns.
struct S_NodeCell
{
    enum Kind : uint8_t {
        kNothing = 0,
        kText = 1,
        kInteger = 2,
        kNumber = 3,
        kDate = 4,
        kCurrency = 5,
        kInteger2 = 7,
        kShownNumber = 8, // a number with the text that shows it
        kImage = 9,
    };

    void Read(C_Buffer& reader, int32_t protocol); // a value that the record lacks stays as it is

    S_NodeLook look;
    uint8_t kind = kNothing;
    bool isReadOnly = false;
    int32_t extraValue = -1;
    int32_t tag = 0;      // the type of the cell, in columns without one
    int32_t imageId = -1; // the image under the mouse, in cells with images
    double value = std::numeric_limits<double>::quiet_NaN();
    C_StringU text;
};

class C_Fe__TreeNode : public C_LibID
{
public:
    enum State : uint32_t { kExpanded = 0x4000000, kChildrenOnServer = 0x8000000, kTextEditable = 0x80000000 };

    // What a record is read with.
    struct S_Reading
    {
        C_Buffer& reader;
        int32_t protocol;
        int32_t cellCount;
        int32_t lastNumber = -2; // the root becomes -1, the nodes below it 0, 1, 2 ... as they come
        int32_t depth = 0;
    };

    explicit C_Fe__TreeNode(int32_t key, C_Fe__TreeNode* parent = nullptr)
        : C_LibID(key)
        , mParent(parent)
    {
    }

    // False if the record ends too early, or if nodes lie too deep in each other.
    bool ReadFromServer(S_Reading& reading);

    C_Fe__TreeNode* GetParent() const { return mParent; }
    int32_t GetChildCount() const { return static_cast<int32_t>(mChildren.Get().size()); }
    C_Fe__TreeNode& GetChild(int32_t index) const { return *mChildren.Get()[static_cast<size_t>(index)]; }
    C_Fe__TreeNode* FindBelow(int32_t key) const;

    // What few nodes have.
    struct S_Extras
    {
        S_NodeLook look;
        std::vector<S_NodeCell> cells;
    };
    const S_Extras& GetExtras() const;
    S_Extras& EnsureExtras();

    uint32_t state = 0;
    C_StringU text;
    int32_t images[2] = {-1, -1}; // the picture beside the text, and the mark in front of it in trees that have marks
    int32_t number = -1;          // counted in reading order; events use it as id
    int32_t lookupId = -1;        // style data use it as id

private:
    bool ReadOwnFields(S_Reading& reading, uint32_t flags);
    bool ReadChildren(S_Reading& reading);
    bool ReadNamedChildren(S_Reading& reading);

    C_Fe__TreeNode* mParent;
    T_RareList<std::unique_ptr<C_Fe__TreeNode>> mChildren;
    std::unique_ptr<S_Extras> mExtras;
};

} // namespace client
